namespace Hexmarch.Tests;

using System.Text;
using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.AiScript;
using global::Game.Basics;
using global::Game.Defines;
using Hexmarch;

/// <summary>Items, cards and skills that are aimed at every kind of place: they do something, or cost nothing and say why.</summary>
public class AimingTests
{
    private const int Gold = 100;

    /// <summary>They lie too far apart for one item to reach two of them.</summary>
    private static readonly (string Name, int X, int Y, string? Building, int Owner, int Troops)[] Places =
    [
        ("own capital", 2, 2, "camp", 1, 20),
        ("own house", 10, 2, "house", 1, 20),
        ("own full house", 18, 2, "house", 1, 40),
        ("own gate", 26, 2, "gate", 1, 20),
        ("own house without troops", 34, 2, "house", 1, 0),
        ("enemy capital", 2, 12, "camp", 2, 20),
        ("enemy house", 10, 12, "house", 2, 20),
        ("enemy mansion without troops", 18, 12, "mansion", 2, 0),
        ("enemy gate", 26, 12, "gate", 2, 20),
        ("neutral house", 34, 12, "house", 0, 20),
        ("road", 6, 2, null, 0, 0),
        ("road with enemy troops", 6, 12, null, 0, 0),
        ("meadow", 34, 30, null, 0, 0),
    ];

    private Match _match = null!;
    private GamePlayer _player = null!;

    private void Begin(int commander)
    {
        _match = new Match(content: true);
        _player = _match.Side(1, character: commander);
        var enemy = _match.Side(2);
        GamePlayer?[] sides = [null, _player, enemy];
        foreach (var (_, x, y, building, owner, troops) in Places)
        {
            if (building is not null)
                _match.Build(x, y, building, sides[owner], troops);
        }
        _match.Road(2, 2, 10, 2).Road(2, 12, 10, 12).Logic.Ready();
        _match.Logic.GoTo(enemy.id, "2,12", "10,12", 1, null);
        // Now the troops are half way.
        _match.Run(6000);
        foreach (var (_, x, y, building, _, troops) in Places)
        {
            if (building is not null)
                _match.Logic.FindBuild(new Vector2Int(x, y))!.BattleProp.Health = troops;
        }
        _player.gold = Gold;
    }

    /// <summary>What the match holds after the command, when every hit has landed. A cool-down is no effect.</summary>
    private string Later()
    {
        _match.Run(_match.Logic.GameTime + 4000);
        var state = new MatchState();
        state.Take(0, _match.Logic);
        var text = new StringBuilder();
        state.WriteTo(text);
        return text.ToString();
    }

    private int ToolOf(int direct) => _match.Tables.GetAll<Tool>().First(tool => tool.DirectId == direct).Id;

    private string Aim(GameAction action, int argument, int x, int y)
    {
        var build = _match.Logic.FindBuild(new Vector2Int(x, y));
        var direct = action == GameAction.UseSkill ? argument : _match.Tables.GetTool(argument)!.DirectId;
        var takesBuilding = _match.Tables.GetDirect(direct)!.TargetMode == TargetModeDefine.Single && build is not null;
        object?[] data = takesBuilding
            ? [argument, DefineType.BuildByte, build!.GetId()]
            : [argument, DefineType.NodeByte, SerializeByte.Vector2Byte(new Vector2Int(x, y))];
        return _match.Logic.HandleGameAction(new(1, action, data));
    }

    [Fact]
    public void TheCommandersSkillStaysInCoolDownWhenTheCapitalMoves()
    {
        const int Rally = 31;
        Begin(1);
        var moveCity = ToolOf(direct: 51);
        Assert.Equal("", Aim(GameAction.UseSkill, Rally, 2, 2));
        Assert.Equal("", Aim(GameAction.UseCard, moveCity, 10, 2));
        Assert.Equal(_match.Logic.FindBuild("10,2"), _player.baseBuild);
        Assert.Equal("技能还在冷却", Aim(GameAction.UseSkill, Rally, 2, 2));
    }

    [Fact]
    public void ABoulderIsPutOnARoadOfTheOwnLandOnly()
    {
        Begin(1);
        var rockfall = ToolOf(direct: 58);
        // A road from an own house to an enemy's: half of it is foreign.
        _match.Road(10, 2, 10, 12);
        _match.Roads.SetLand([new[] { 10, 2, 10, 3, 10, 4 }, new[] { 10, 12, 10, 10, 10, 11 }]);
        (int Y, bool IsTaken)[] cells = [(2, false), (3, true), (4, true), (7, false), (10, false), (12, false)];
        foreach (var (y, isTaken) in cells)
        {
            var place = SerializeByte.Vector2Byte(new Vector2Int(10, y));
            Assert.Equal(
                (y, isTaken ? "" : "请拖到己方领地内的道路上"),
                (y, _match.Logic.HandleGameAction(new(1, GameAction.UseCard, [rockfall, DefineType.NodeByte, place])))
            );
        }
        // Not where the own troops are, either.
        var abroad = _match.Logic.MakeUnit(_player.account, new(10, 10), characterId: 1, level: 1, score: 1, num: 10)!;
        _match.Logic.CreateUnit(abroad);
        object?[] atTroops = [rockfall, DefineType.UnitByte, abroad.IdProp.Id];
        Assert.NotEqual("", _match.Logic.HandleGameAction(new(1, GameAction.UseCard, atTroops)));
        Assert.Equal(2, _match.Logic.ItemList.Count);
    }

    [Fact]
    public void ABadgeDoesNotMakeABuildingOneLevelHigher()
    {
        Begin(1);
        var tearDown = ToolOf(direct: 53);
        _match.Logic.FindBuild("10,12")!.toolId = 1;
        Assert.Equal("它已是最低等级", Aim(GameAction.UseCard, tearDown, 10, 12));
        Assert.Equal("", Aim(GameAction.UseCard, tearDown, 18, 12));
    }

    /// <summary>Nothing would come, and the skill would cool down just when men are needed.</summary>
    [Fact]
    public void NoMenAreHiredIntoABuildingWithoutAny()
    {
        const int Merchant = 10;
        const int Hire = 40;
        Begin(Merchant);
        Assert.Equal("那里没有驻军", Aim(GameAction.UseSkill, Hire, 34, 2));
        Assert.Equal("", Aim(GameAction.UseSkill, Hire, 10, 2));
    }

    [Fact]
    public void ComputersDropBouldersOnlyInFrontOfEnemies()
    {
        var match = new Match(content: true);
        var own = match.Side(1);
        var enemy = match.Side(2);
        var capital = match.Build(2, 2, "camp", own, 60);
        var house = match.Build(10, 2, "house", own, 20);
        match.Road(capital, house).Road(house, match.Build(20, 2, "camp", enemy, 60)).Logic.Ready();
        match.Roads.SetLand([Land(2, 1, 5), Land(10, 6, 14), Land(20, 15, 20)]);
        var rockfall = match.Tables.GetDirect(58)!;
        (byte, object)? Aimed() => DirectAim.At(match.Core, own, rockfall, house);

        Assert.Null(Aimed());
        match.Logic.GoTo(enemy.id, "20,2", "10,2", 1, null);
        match.Run(2000);
        var (_, place) = Assert.NotNull(Aimed());
        Assert.Equal(new(14, 2), SerializeByte.Byte2Vector((byte[])place));
        // Now the own troops would be the first to pass.
        match.Logic.GoTo(own.id, "10,2", "20,2", 1, null);
        Assert.Null(Aimed());

        static int[] Land(int centre, int from, int to) =>
            [centre, 2, .. Enumerable.Range(from, to - from + 1).SelectMany(x => new[] { x, 2 })];
    }

    [Fact]
    public void WhatWouldDoNothingIsRefusedBeforeAnythingIsSpent()
    {
        Begin(1);
        var tables = _match.Tables;
        (GameAction, int, int)[] uses =
        [
            .. tables.GetAll<Tool>().Where(tool => tool.Type == "use").Select(tool => (GameAction.UseCard, tool.Id, 1)),
            .. tables
                .GetCharacterList()
                .Where(commander => commander.DirectId > 0)
                .Select(commander => (GameAction.UseSkill, commander.DirectId, commander.Id)),
        ];
        var wrong = new List<string>();
        foreach (var (action, id, commander) in uses)
        {
            Begin(commander);
            var untouched = Later();
            var works = 0;
            foreach (var (place, x, y, _, _, _) in Places)
            {
                Begin(commander);
                var answer = Aim(action, id, x, y);
                var isRefused = answer.Length > 0;
                works += isRefused ? 0 : 1;
                var hasPaid = _player.gold < Gold;
                _player.gold = Gold;
                if (hasPaid && isRefused || isRefused != (Later() == untouched))
                    wrong.Add($"{action} {id} at {place}: answer \"{answer}\", paid {hasPaid}");
            }
            if (works == 0)
                wrong.Add($"{action} {id} works nowhere");
        }
        Assert.True(wrong.Count == 0, string.Join("\n", wrong));
    }
}
