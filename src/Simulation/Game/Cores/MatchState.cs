namespace Game;

using System.Text;
using Core.Basics;
using Game.Basics;

/// <summary>
/// A copy of all that peers must agree on, kept as named values. Taking it is cheap enough for a running match; it
/// becomes text only when a desync is reported.
/// </summary>
public sealed class MatchState
{
    /// <summary>A new object, or one value of the last one. Text is null for numbers.</summary>
    private readonly record struct Entry(bool IsObject, string Name, string? Text, long Number);

    private readonly List<Entry> _entries = [];

    public int Frame { get; private set; } = -1;

    public void Take(int frame, GameLogicModule logic)
    {
        Frame = frame;
        _entries.Clear();
        foreach (var side in logic.PlayerList)
            Add(side);
        foreach (var build in logic.BuildList)
            Add(build);
        foreach (var unit in logic.UnitList)
            Add(unit);
        foreach (var area in logic.AreaList)
            Add(area);
        foreach (var item in logic.ItemList)
            Add(item);
    }

    /// <summary>One object a line: "building 20,20 key=house owner=2 troops=40".</summary>
    public void WriteTo(StringBuilder text)
    {
        foreach (var (isObject, name, value, number) in _entries)
        {
            text.Append(isObject ? '\n' : ' ').Append(name).Append(isObject ? ' ' : '=');
            if (value is null)
                text.Append(number);
            else
                text.Append(value.Replace(' ', '_'));
        }
    }

    private void Add(GamePlayer side)
    {
        _entries.Add(new(true, "side", null, side.id));
        Add("lives", side.live ? 1 : 0);
        Add("gold", side.gold);
        Add("level", side.level);
        Add("experience", side.exp);
        Add("score", side.score);
        Add("shop", side.shopLevel);
        foreach (var card in side.account.cardList)
            Add("card", card);
        foreach (var item in side.account.itemList)
            Add("item", item);
        foreach (var badge in side.account.installList)
            Add("badge", badge);
        Add(side.account.AbilityProp);
    }

    private void Add(GameBuild build)
    {
        Start("building", build, build.Account);
        Add("status", (int)build.status);
        Add("troops", build.BattleProp.Health);
        Add("shield", build.BattleProp.ShieldHealth);
        Add("strengthening", build.strengthenId);
        Add("badge", build.toolId);
        Add("grew", build.LastRecoveryTime);
        Add("shot", build.LastAttackTime);
        foreach (var (side, order) in build.autoMaps)
        {
            Add("orderOf", side);
            Add("to", order.autoTarget?.IdProp.Id ?? "");
            Add("when", (int)order.autoType);
            Add("value", order.autoValue);
        }
        Add(build.AbilityProp);
    }

    private void Add(GameUnit unit)
    {
        Start("troop", unit, unit.Account);
        Add("status", (int)unit.status);
        Add("troops", unit.BattleProp.Health);
        Add("x", unit.MapProp.Position.X);
        Add("y", unit.MapProp.Position.Y);
        Add("half", unit.MoveProp.progress);
        Add("stepStart", unit.MoveProp.moveStartTime);
        Add("stepTime", unit.MoveProp.moveTime);
        Add("targetX", unit.MoveProp.Target.X);
        Add("targetY", unit.MoveProp.Target.Y);
        Add("surplus", unit.isSurplus ? 1 : 0);
        Add("attack", unit.isAttack ? 1 : 0);
        Add(unit.AbilityProp);
    }

    private void Add(GameArea area)
    {
        Start("area", area, area.Account);
        Add("open", area.Open ? 1 : 0);
        Add("x", area.MapProp.Position.X);
        Add("y", area.MapProp.Position.Y);
        Add("stepStart", area.MoveProp.moveStartTime);
        Add(area.AbilityProp);
    }

    private void Add(GameItem item)
    {
        Start("obstacle", item, null);
        Add("troops", item.BattleProp.Health);
    }

    private void Start(string kind, OwnedObject thing, Account? owner)
    {
        _entries.Add(new(true, kind, thing.IdProp.Id, 0));
        Add("key", thing.MapProp.Key);
        Add("owner", owner?.GetAccountId() ?? thing.IdProp.Account);
    }

    private void Add(AbilityProp abilities)
    {
        var attributes = abilities.AttrAbility;
        for (var i = 0; i < attributes.Length; i++)
        {
            if (attributes[i] is not 0 and var value)
                Add(attributes.Provider?.GetAttr(i)?.refInfo.key ?? "attribute", value);
        }
        foreach (var buff in abilities.BuffAbilityExtend.List)
        {
            Add("buff", buff.BuffId);
            Add("since", buff.StartTime);
            Add("ticks", buff.Number);
        }
    }

    private void Add(string name, long value) => _entries.Add(new(false, name, null, value));

    private void Add(string name, string value) => _entries.Add(new(false, name, value, 0));
}
