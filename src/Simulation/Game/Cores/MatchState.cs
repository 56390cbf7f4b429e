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
    private enum Kind
    {
        /// <summary>A new object, with its id. The others are values of the last one.</summary>
        Object,
        Text,
        Number,
    }

    /// <summary>
    /// Each is its kind, the index of its name, and a text or a number. They are packed, since a troop has twenty and a room host keeps
    /// some of each match.
    /// </summary>
    private readonly BinaryWriter _entries = new(new MemoryStream());
    private readonly OrderedDictionary<string, bool> _names = [];

    public int Frame { get; private set; } = -1;

    public void Take(int frame, GameLogicModule logic)
    {
        Frame = frame;
        _entries.BaseStream.SetLength(0);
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
        var stream = _entries.BaseStream;
        stream.Position = 0;
        var entries = new BinaryReader(stream);
        while (stream.Position < stream.Length)
        {
            var kind = (Kind)entries.ReadByte();
            var name = _names.GetAt(entries.Read7BitEncodedInt()).Key;
            text.Append(kind == Kind.Object ? '\n' : ' ').Append(name).Append(kind == Kind.Object ? ' ' : '=');
            if (kind == Kind.Number)
                text.Append(entries.Read7BitEncodedInt64());
            else
                text.Append(entries.ReadString().Replace(' ', '_'));
        }
    }

    private void Add(GamePlayer side)
    {
        Add(Kind.Object, "side", $"{side.id}");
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
        Add("home", unit.bindBuild?.IdProp.Id ?? "");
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
        Add(Kind.Object, kind, thing.IdProp.Id);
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
            Add("giver", buff.Giver);
        }
    }

    private void Add(string name, long value)
    {
        Begin(Kind.Number, name);
        _entries.Write7BitEncodedInt64(value);
    }

    private void Add(string name, string value) => Add(Kind.Text, name, value);

    private void Add(Kind kind, string name, string text)
    {
        Begin(kind, name);
        _entries.Write(text);
    }

    private void Begin(Kind kind, string name)
    {
        _names.TryAdd(name, true, out var index);
        _entries.Write((byte)kind);
        _entries.Write7BitEncodedInt(index);
    }
}
