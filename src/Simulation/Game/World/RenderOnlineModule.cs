/*
 * Turns a map's configuration records into buildings, items and areas. MapInitConfig first reads
 * the hard-mode features and restarts the machine letters, then hands each record to PlaceBuild,
 * PlaceItem or PlaceArea by its data type. Each of these resolves a template and then its row,
 * logs and skips the record if either is missing, fills the new element and registers it with the
 * game logic last. Sides must already exist, since owners are only looked up here.
 */
namespace Game;

using System.Globalization;
using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;

/// <summary>Builds the world of a map that is given as a list of configuration records.</summary>
public sealed partial class RenderOnlineModule : WorldBuilder
{
    private static readonly string[] HardRebels = ["outpost", "stronghold", "fortress"];
    /// <summary>
    /// The order matters: PlaceBuild adds a building's routes in this order.
    /// </summary>
    private static readonly string[] RouteKeys = ["position", "position1", "position2", "position3"];

    public override string Key => "RenderOnline";

    /// <summary>Creates the buildings, items and areas.</summary>
    public void MapInitConfig(BaseMap map)
    {
        StrengthenRebels(HardFeature(map, "hardRebel"));
        // The cast drops the fraction, so a feature of "2.9" adds 2 troops.
        var extraTroops = (int)HardFeature(map, "hardMore");
        var extraShare = HardFeature(map, "hardAdd");
        // Letters are counted per map, so the first machine of each kind is A again.
        ResetMarks();
        foreach (var config in map.InitConfigList)
        {
            switch (config.DataType)
            {
                case DefineType.BuildByte:
                    PlaceBuild(config, extraTroops);
                    break;
                case DefineType.ItemByte:
                    PlaceItem(config);
                    break;
                case DefineType.AreaByte when config.Template != 0:
                    PlaceArea(config, extraShare);
                    break;
            }
        }
    }

    /// <summary>Copies a building row, so that a match can change it without affecting the shared one.</summary>
    public static BuildDefine CloneBuild(BuildDefine src)
    {
        // The copy is read from originData, not from the current fields of src, so later changes
        // to those fields are not carried over.
        var copy = new BuildDefine { Module = src.Module, AttrProvider = src.AttrProvider };
        copy.FromData(src.originData);
        return copy;
    }

    /// <summary>
    /// Gives 0 when the map is not hard or the text is not a number, and callers treat 0 as no
    /// change. The invariant culture makes "1.5" parse alike on systems that write a decimal comma.
    /// </summary>
    private static float HardFeature(BaseMap map, string key) =>
        map.AiMode == AiMode.Hard
        && float.TryParse(map.GetFeature(key), NumberStyles.Float, CultureInfo.InvariantCulture, out var value)
            ? value
            : 0;

    /// <summary>On hard maps the rebels' camps send more troops.</summary>
    private void StrengthenRebels(float factor)
    {
        if (factor <= 0)
            return;
        foreach (var key in HardRebels)
        {
            // The value to raise is in the second level, so rows with fewer than two levels are
            // passed over.
            if (_gameDefineModule.GetBuild(key) is not { Levels.Length: > 1 } row)
                continue;
            var copy = CloneBuild(row);
            var attrs = copy.Levels[1].Effect.Attrs;
            // The product is cut to a whole number: 5 with a factor of 1.5 gives 7. The change
            // goes to the copy, which is filed under the row's key in CustomBuilds, so the shared
            // row keeps 5.
            attrs["dispatchValue"] = (int)(attrs["dispatchValue"] * factor);
            _gameLogicModule.CustomBuilds[key] = copy;
        }
    }

    private void PlaceBuild(MapInitConfig config, int extraTroops)
    {
        if (RowsOf(config) is not var (template, row))
        {
            LogMissingRow("building template", config.Template);
            return;
        }
        var build = _gameLogicModule.MakeBuild().Set(config.Position);
        build.ActionType = config.Type;
        ApplyRowName(build, row);
        ApplyRow(build, row);
        build.Range = row.Range;
        // These values stand for a building without a side; GiveTo replaces them with the owner's
        // identity and group.
        build.MapProp.Identity = config.Identity;
        build.MapProp.Group = config.Group;
        if (template.Effect.Attrs["notControl"] == 1)
            build.FixParentKey = row.ParentKey;
        build.BattleProp.Health = template.Health;
        build.AbilityProp.Level = template.Level;
        build.Template = template;

        var owner = _gameLogicModule.GetPlayer(config.Identity);
        _gameLogicModule.TryApplyAiInfinite(build, owner);
        if (owner is not null)
        {
            // Has to precede the checks below, which read the building's own identity and account.
            GiveTo(build, owner);
            // Only the AI identities 2 to 9 get the hard-mode bonus: a template health of 20 with
            // 5 extra troops starts at 25.
            if (owner.GetIdentity() is >= 2 and <= 9)
                build.BattleProp.Health += extraTroops;
        }
        var isTeam = config.Identity is >= 11 and <= 19;
        var isNpc = build.GetIdentity() is (int)Identity.Rebel or (int)Identity.Npc;
        // The template's character goes on the building itself only for teams, for rebels and
        // NPCs, or when no account is attached. For other owners, MakeSide can put a base's
        // character on the account.
        var hasNoCommander = isTeam || isNpc || build.Account is null;
        if (template.CharacterId >= 1 && hasNoCommander)
        {
            build.characterId = template.CharacterId;
            build.characterLevel = template.CharacterLevel;
        }

        // Identities 1 to 9 also get their base level set and the player refreshed through
        // MakeBase; a team only has its base recorded. If a side has several bases, the last
        // record wins.
        if (owner is not null && row.ParentKey == BuildFamily.Base && config.Identity is >= 1 and <= 9)
            MakeBase(owner, build);
        if (owner is not null && row.ParentKey == BuildFamily.TeamBase && isTeam)
            owner.baseBuild = build;
        // Absent keys are skipped without leaving a gap: with only "position" and "position2", the
        // routes land next to each other.
        if (config.Type == MapAction.SendAlongWay)
            build.allPositions.AddRange(RouteKeys.Where(config.Params.ContainsKey).Select(key => Cells(config, key)));

        // Attr is read after level, template, owner and character have been set.
        build.BattleProp.ShieldHealth = build.AbilityProp.Attr.ShieldHealth;
        if (row.ParentKey == BuildFamily.Gate)
            build.LastRecoveryTime = 1;
        if (row.ParentKey == BuildFamily.Machine)
            build.LastBuildTime = 1;
        // Registered last, when all the fields above are filled.
        _gameLogicModule.CreateBuild(build);
    }

    private void PlaceItem(MapInitConfig config)
    {
        // The template leads to the item row. If either is missing, the log names the template's
        // id, which is the one the map holds.
        if (
            _gameDefineModule.GetItemTemplate(config.Template) is not { } template
            || _gameDefineModule.GetItem(template.ItemId) is not { } row
        )
        {
            LogMissingRow("item template", config.Template);
            return;
        }
        var item = _gameLogicModule.MakeItem().Set(config.Position);
        item.Range = row.Range;
        item.MapProp.Key = row.Key;
        item.BattleProp.Health = template.Health;
        _gameLogicModule.CreateItem(item);
    }

    private void PlaceArea(MapInitConfig config, float extraShare)
    {
        if (
            _gameDefineModule.GetAreaTemplate(config.Template) is not { } template
            || _gameDefineModule.GetArea(template.AreaId) is not { } row
        )
        {
            LogMissingRow("area template", config.Template);
            return;
        }
        var area = _gameLogicModule.MakeArea();
        area.FormatAreaTemplate(template);
        area.MapProp = new(config.Position) { Key = row.Key, Identity = config.Identity };
        area.ActionType = config.Type;
        // An area of a lower identity gets no account from here, and one whose side does not exist
        // gets null.
        if (config.Identity >= 1)
            area.Account = _gameLogicModule.GetPlayer(config.Identity)?.account;

        var route = Cells(config, "position");
        // A patrol's plan returns to its first cell.
        if (IsPatrol(area))
            PlaceOnPatrol(area, route is [var first, ..] ? [.. route, first] : [], out _);
        if (area.ActionType == MapAction.SendAlongWay)
        {
            // Unlike a patrol, this plan is not closed into a loop.
            area.MoveProp = new() { Plan = route };
            // A "time" of 3 becomes 3000. The long factor keeps large values from overflowing an
            // int.
            area.DelayTime = TableValue.Int(config.Params.GetValueOrDefault("time")) * 1000L;
            area.DefaultValue = WithExtra(Setting("defaultValue"), extraShare);
            area.AddValue = WithExtra(Setting("addValue"), extraShare);
            area.MaxNumber = Setting("maxNumber");
        }
        _gameLogicModule.CreateArea(area);

        // A template without data gives 0.
        int Setting(string key) => template.Data?.Get(_gameDefineModule.GetRelationGroupId("area", key)) ?? 0;
        // The extra part is cut to a whole number before it is added: 10 troops with a share of
        // 0.25 become 12. Outside hard mode the share is 0 and the value stays as it is.
        static int WithExtra(int troops, float extraShare) => troops + (int)(extraShare * troops);
    }

    /// <summary>
    /// Gives both rows or null, so callers need only one check. MakeSide and PlaceBuild share it
    /// and therefore agree on which records are usable.
    /// </summary>
    private (DefineBuildTemplate Template, BuildDefine Row)? RowsOf(MapInitConfig config) =>
        _gameDefineModule.GetBuildTemplate(config.Template) is { } template
        && _gameDefineModule.GetBuild(template.BuildId) is { } row
            ? (template, row)
            : null;

    private static Vector2Int[] Cells(MapInitConfig config, string key) =>
        SerializeByte.String2Vector(TableValue.TextList(config.Params.GetValueOrDefault(key)));
}
