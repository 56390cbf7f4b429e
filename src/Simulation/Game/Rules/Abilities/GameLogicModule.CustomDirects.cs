/*
 * Applies directs that rewrite a building in place or put an item on a cell. ExecuteCustomDirect
 * picks a building handler by its text key; the handler edits the existing object, collects
 * changed values in a report and passes it to ReportUpgrade. The order matters, because a report
 * often has to capture a value, or a former owner be looked up, before the fields are overwritten.
 * ExecuteCreateDirect is the separate entry for items and works on a position instead of a
 * building.
 */
namespace Game;

using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>
/// Directs that change the world itself: they transform buildings, move a base, change an owner or place items.
/// </summary>
public partial class GameLogicModule
{
    public void ExecuteCustomDirect(string key, string value, DirectDefine direct, CoreData source, CoreData? target)
    {
        // Only buildings can be changed here. A key that is unknown, or whose source fails the
        // case's condition, falls through the switch without effect.
        if (target is not GameBuild build)
            return;
        switch (key)
        {
            case "changeBuild":
                ChangeTemporarily(build, value);
                break;
            case "changeBase" when source is GameBuild from:
                SwapBase(from, build);
                break;
            case "changeIdentity" when source is GameBuild { Account: GameAccount owner }:
                ChangeIdentity(build, owner);
                break;
            case "reduceLevel":
                LowerLevel(build);
                break;
        }
    }

    /// <summary>
    /// Changes a building temporarily. Its original form is saved until the buff that holds the change ends.
    /// </summary>
    private void ChangeTemporarily(GameBuild build, string key)
    {
        // An empty key or one without a table row leaves the building as it is, before anything is
        // saved or reset.
        if (key.Length == 0 || _gameDefineModule.GetBuild(key) is not { } row)
            return;
        // The original is saved only when the building is not yet in the Custom family. If a
        // building is changed to one Custom form and then to another, the second change skips this
        // block, so the first, real form stays saved.
        if (build.ParentKey != BuildFamily.Custom)
        {
            build.customOriginKey = build.MapProp.Key;
            build.customOriginParentKey = build.ParentKey;
            build.customOriginParentLevel = build.ParentLevel;
            build.customOriginStrengthenId = build.strengthenId;
            build.customOriginToolId = build.toolId;
            // The recovery value is kept for this one form and is 0 for the others. It has to be
            // read before ChangeKind replaces the form.
            build.customOriginRecoveryValue = key == "hyTree" ? build.AbilityProp.Attr.RecoveryValue : 0;
        }
        // The report takes the old key, strengthening and badge, so it must be filled before they
        // are reset below.
        var report = Changed(DefineType.Key, build.MapProp.Key);
        report.AddField(DefineType.StrengthenId, build.strengthenId);
        report.AddField(DefineType.ToolId, build.toolId);
        build.strengthenId = 0;
        // The badge is not handed back to the side, because its id was saved with the original
        // form.
        build.toolId = 0;
        ChangeKind(build, row);
        ReportUpgrade(build, report);
    }

    /// <summary>Gives the building the form of a table row. For the capital, this also sets the side's level.</summary>
    internal void ChangeKind(GameBuild build, BuildDefine row)
    {
        SetKind(build, row);
        // An ownerless building, or one that is not its owner's capital, only changes its form;
        // the side's level stays.
        if (GetPlayer(build.GetAccountId()) is not { } player || player.baseBuild != build)
            return;
        player.account.baseLevel = row.ParentLevel;
        RefreshPlayer(player);
    }

    /// <summary>
    /// These three values belong together: LowerForm finds the next row by ParentKey and
    /// ParentLevel, so a partial change would lead it to the wrong row.
    /// </summary>
    private static void SetKind(GameBuild build, BuildDefine row)
    {
        build.MapProp.Key = row.Key;
        build.ParentKey = row.ParentKey;
        build.ParentLevel = row.ParentLevel;
    }

    /// <summary>
    /// Neither building moves. They trade form, level, strengthening, badge, effect, garrison and
    /// cooldowns, while positions and owners stay. If a capital with 50 men swaps with a building
    /// with 8, the target becomes the capital with 50 and the source keeps 8.
    /// </summary>
    private void SwapBase(GameBuild source, GameBuild target)
    {
        if (GetPlayer(source.GetIdentity()) is not { } player)
            return;
        player.baseBuild = target;
        // Heroes are bound to the capital, so their binding must follow it.
        foreach (var hero in player.heroUnit)
            hero.bindBuild = target;
        (source.MapProp.Key, target.MapProp.Key) = (target.MapProp.Key, source.MapProp.Key);
        (source.ParentKey, target.ParentKey) = (target.ParentKey, source.ParentKey);
        (source.ParentLevel, target.ParentLevel) = (target.ParentLevel, source.ParentLevel);
        (source.strengthenId, target.strengthenId) = (target.strengthenId, source.strengthenId);
        (source.toolId, target.toolId) = (target.toolId, source.toolId);
        (source.Effect, target.Effect) = (target.Effect, source.Effect);
        (source.FixParentKey, target.FixParentKey) = (target.FixParentKey, source.FixParentKey);
        (source.BattleProp.Health, target.BattleProp.Health) = (target.BattleProp.Health, source.BattleProp.Health);
        // The side's skills are cast by its capital, and are not ready again because it has moved.
        var (former, present) = (source.AbilityProp, target.AbilityProp);
        (former.DirectCoolMap, present.DirectCoolMap) = (present.DirectCoolMap, former.DirectCoolMap);
        foreach (var build in (ReadOnlySpan<GameBuild>)[target, source])
        {
            // The report carries the values after the swap; the view redraws both buildings.
            var report = Changed(DefineType.Key, build.MapProp.Key);
            report.AddField(DefineType.Health, build.BattleProp.Health);
            report.AddField(DefineType.StrengthenId, build.strengthenId);
            report.AddField(DefineType.ToolId, build.toolId);
            ReportUpgrade(build, report);
        }
        notice?.Invoke(new MatchNotice.CapitalMoved(player));
    }

    private void ChangeIdentity(GameBuild build, GameAccount owner)
    {
        // The former side must be looked up before SetOwner overwrites the identity; the badge and
        // the building list still need it.
        var former = GetPlayer(build.GetIdentity());
        var report = Changed(DefineType.Identity, build.GetIdentity());
        if (build.BattleProp.GroupHealth.Length > 0)
        {
            // Men held in groups are merged into the main garrison, so none are lost with the
            // change of owner: 20 men and groups of 5 and 10 become 35.
            build.BattleProp.Health += build.BattleProp.GroupHealth.Total();
            build.BattleProp.GroupHealth.Clear();
            report.AddField(DefineType.Health, 0);
            report.AddField(DefineType.GroupHealth, 0);
        }
        SetOwner(build, owner);
        // The new owner is already set, so the former side is passed explicitly to get its badge
        // back.
        RemoveEnhancements(build, former, report);
        CancelOrders(build, report);
        ReportUpgrade(build, report);
        // A building that belonged to nobody has no list to leave and is only added to the new
        // owner's.
        if (former is not null)
            RemoveBuild(former.id, build);
        AddBuild(owner.GetAccountId(), build);
    }

    private void LowerLevel(GameBuild build)
    {
        var report = Changed(DefineType.Key, build.MapProp.Key);
        // Without a lower form the building keeps its level and key, but it still loses its
        // strengthening and badge below.
        if (LowerForm(build) is { } row)
        {
            build.ParentLevel--;
            build.MapProp.Key = row.Key;
        }
        RemoveEnhancements(build, GetPlayer(build.GetIdentity()), report);
        ReportUpgrade(build, report);
    }

    /// <summary>
    /// Only looks up the row and changes nothing. A building at level 3 gets its family's row for
    /// level 2; at level 1, or if the table has no such row, the result is null.
    /// </summary>
    internal BuildDefine? LowerForm(GameBuild build) =>
        build.ParentLevel > 1 ? _gameDefineModule.GetBuild(build.ParentKey, build.ParentLevel - 1) : null;

    /// <summary>
    /// The account's id, identity and group are copied into the building, so all four fields must
    /// change together or lookups would disagree about the owner.
    /// </summary>
    private static void SetOwner(GameBuild build, GameAccount owner)
    {
        build.Account = owner;
        build.IdProp.Account = owner.GetAccountId();
        build.MapProp.Identity = owner.GetIdentity();
        build.MapProp.Group = owner.GetGroup();
    }

    /// <summary>
    /// Removes the strengthening and the badge. The badge returns to the given side. Unlike other reports, this one holds
    /// the new values, 0.
    /// </summary>
    private void RemoveEnhancements(GameBuild build, GamePlayer? owner, UpdateResult report)
    {
        if (build.strengthenId > 0)
        {
            build.strengthenId = 0;
            report.AddField(DefineType.StrengthenId, 0);
        }
        if (build.toolId > 0)
        {
            // No report is passed, because GiveBackBadge would record the old id, whereas this
            // report holds 0.
            GiveBackBadge(build, owner);
            report.AddField(DefineType.ToolId, 0);
        }
    }

    /// <summary>A side without a free slot loses the badge.</summary>
    private void GiveBackBadge(GameBuild build, GamePlayer? owner, UpdateResult? report = null)
    {
        // Without a badge nothing happens, so a second call cannot return the same badge twice.
        if (build.toolId < 1)
            return;
        report?.AddField(DefineType.ToolId, build.toolId);
        // RemoveItem receives the building and not the badge's id, so toolId is cleared only
        // afterwards.
        RemoveItem(owner, build);
        build.toolId = 0;
    }

    /// <summary>
    /// Callers fill the report first, since the values go out here, followed by the Upgrade
    /// message.
    /// </summary>
    internal void ReportUpgrade(GameBuild build, UpdateResult report)
    {
        UpdateBuild(build, report);
        MessageBuild(build, NewMessage(MessageEvent.Upgrade));
    }

    /// <summary>
    /// Places an item on a cell. A rock on a rock adds its health; any other item replaces the old one.
    /// </summary>
    public void ExecuteCreateDirect(
        int createType,
        int createValue,
        Vector2Int position,
        DirectDefine direct,
        CoreData source,
        CoreData target
    )
    {
        if (createType != DefineType.ItemByte || Get(position) is not { } cell)
            return;
        // Both rows are looked up before the cell is touched, so an unknown number leaves an
        // existing item in place.
        if (
            _gameDefineModule.GetItemTemplate(createValue) is not { } template
            || _gameDefineModule.GetItem(template.ItemId) is not { } row
        )
        {
            return;
        }

        if (cell.item is { } existing)
        {
            if (existing.MapProp.Key == "bigRock" && row.Key == "bigRock")
            {
                // The rock stays the same object and the report carries the new sum: 300 health
                // and a template of 200 give 500.
                existing.BattleProp.Health += template.Health;
                UpdateItem(existing, Changed(DefineType.Health, existing.BattleProp.Health));
                return;
            }
            // The old item is destroyed before the new one is created on the same cell.
            DestroyItem(existing);
        }
        var item = MakeItem().Set(position);
        item.MapProp.Key = row.Key;
        item.BattleProp.Health = template.Health;
        CreateItem(item);
    }
}
