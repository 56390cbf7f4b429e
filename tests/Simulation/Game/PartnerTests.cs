namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.Basics;

/// <summary>
/// Ann, Ben and Cleo are partners, Dan is their enemy. Each has a capital and a house, and the partners may stand in Ben's
/// house.
/// </summary>
public class PartnerTests
{
    private const int Ann = 1,
        Ben = 2,
        Cleo = 3,
        Dan = 4;

    private const int Burning = 10,
        Plague = 15;

    private readonly Match _match = new(content: true);

    public PartnerTests()
    {
        foreach (var side in new[] { Ann, Ben, Cleo, Dan })
        {
            var player = _match.Side(side, group: side == Dan ? 2 : 1);
            _match.Road(_match.Build(2, 5 * side, "camp", player, 20), _match.Build(12, 5 * side, "house", player, 10));
        }
        for (var side = Ann; side < Dan; side++)
            _match.Road(House(side), House(side + 1));
        _match.Logic.Ready();
    }

    private GameLogicModule Logic => _match.Logic;

    private GameBuild House(int side) => Logic.FindBuild($"12,{5 * side}")!;

    private int MenOf(int side) => Logic.GetPlayer(side)!.GetNumber();

    private void Do(int side, GameAction action, params object?[] data) =>
        Assert.Equal("", Logic.HandleGameAction(new(side, action, data)));

    private static DynamicList Guests(string troops) =>
        new(
            troops
                .Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(guest => guest.Split(':'))
                .Select(guest => new ExtendItem(int.Parse(guest[0]), int.Parse(guest[1])))
        );

    [Fact]
    public void GuestsGoHomeFromTheHouseOfAFallenPartner()
    {
        var house = House(Ben);
        house.BattleProp.GroupHealth = Guests("1:20 3:30");
        var before = (MenOf(Ann), MenOf(Cleo));
        Do(Ben, GameAction.GiveUp);
        Assert.Equal((0, 10, 0), (house.GetAccountId(), house.BattleProp.Health, house.BattleProp.GroupHealth.Total()));
        Assert.Equal((before.Item1 + 20, before.Item2 + 30), (MenOf(Ann), MenOf(Cleo)));
    }

    [Fact]
    public void WhoHasFallenHasNoOrdersAndNoMenAtHisPartners()
    {
        var house = House(Ben);
        house.BattleProp.GroupHealth = Guests("1:20 3:5");
        foreach (var side in new[] { Ann, Cleo })
            Do(side, GameAction.AutoMove, "12,10", "12,20", "timer", 100);
        var team = Logic.GetGroupPlayer(1).account;
        Assert.Equal(Ann, team.Leader);
        house.Units.Add(Logic.MakeUnit(Logic.GetPlayer(Ann)!.account, new(12, 10), 1, 1, 1, 1)!);
        Do(Ann, GameAction.GiveUp);
        Assert.Empty(house.Units);
        Assert.Equal(Ben, team.Leader);
        Assert.Equal([Cleo], house.autoMaps.Keys);
        Assert.Equal((5, Ben), (house.BattleProp.GroupHealth.Total(), house.GetAccountId()));
        Assert.Equal("操作被拒绝", Logic.HandleGameAction(new(Ann, GameAction.Move, ["12,10", "12,20", 1f])));
        _match.Run(60_000);
        Assert.DoesNotContain(Logic.UnitList, unit => unit.GetAccountId() == Ann);
    }

    [Theory]
    [InlineData("Rebellion", "small")]
    [InlineData("Sacrifice", "small")]
    [InlineData("Bindling", "4")]
    [InlineData("Bindling", "3")]
    public void WhenAnEventTakesAHouseItsGuestsGoHome(string action, string detail)
    {
        var house = House(Ben);
        house.BattleProp.GroupHealth = Guests("1:20");
        Do(Ann, GameAction.AutoMove, "12,10", "12,20", "timer", 100);
        var (home, before) = (House(Ann), MenOf(Ann));
        Logic.ExecuteAction(new() { Define = new(), TargetEntity = house }, new(), [action, detail]);
        // Cleo is a partner too: with her they may stay.
        var stays = detail == "3";
        Assert.Equal((stays ? 20 : 0, 0), (house.BattleProp.GroupHealth.Total(), house.autoMaps.Count));
        Assert.Equal(stays ? before : before + 20, MenOf(Ann));
        _match.Run(10_000);
        Assert.Equal(stays, home.BattleProp.Health < 30);
    }

    [Theory]
    [InlineData("Rebellion", "small")]
    [InlineData("Sacrifice", "medium")]
    [InlineData("TypeChange", "tower")]
    [InlineData("Bindling", "4")]
    public void ATemporaryFormKeepsAnEventAway(string action, string detail)
    {
        var tree = House(Ann);
        const int sacredTree = 34;
        Logic.ExecuteDirect(Ann, sacredTree, DefineType.BuildByte, tree.GetId());
        Assert.True(Logic.ExecuteAction(new() { Define = new(), TargetEntity = tree }, new(), [action, detail]));
        Assert.Equal(("hyTree", Ann), (tree.MapProp.Key, tree.GetAccountId()));
    }

    [Theory]
    // who has Dan's house when the arrows come down
    [InlineData(Dan, true)]
    [InlineData(Ann, false)]
    [InlineData(Ben, false)]
    [InlineData(0, true)]
    public void ArrowsInTheAirSpareFriendsWhoHaveTakenTheHouse(int owner, bool areHit)
    {
        const int volley = 32;
        var house = House(Dan);
        Logic.ExecuteDirect(Ann, volley, DefineType.BuildByte, house.GetId());
        if (owner == 0)
            Do(Dan, GameAction.GiveUp);
        else if (owner != Dan)
            Logic.ChangeBuild(_match.Logic.MakeUnit(Logic.GetPlayer(owner)!.account, new(12, 20), 1, 1, 1, 9)!, house);
        house.BattleProp.Health = 30;
        _match.Run(4000);
        Assert.Equal(areHit, house.BattleProp.Health < 25);
    }

    /// <summary>Those who burn are worth as much as those who are shot. Own men are worth nothing.</summary>
    [Theory]
    [InlineData(Burning, Ann, 1, 2)]
    [InlineData(Plague, Ann, 1, 2)]
    [InlineData(Burning, Dan, 0, 0)]
    public void LossesByFireAndPlagueCountForWhoeverCausedThem(int buff, int giver, int score, int experience)
    {
        _match.Board.EndType = "score";
        _match.Run(1000);
        Do(Dan, GameAction.Move, "12,20", "2,20", 0.2f);
        var troops = Assert.Single(Logic.UnitList);
        _match.Core.GetModule<global::Core.CenterModule>()!.AddBuff(buff, House(giver), [troops]);
        _match.Run(5000);
        Assert.False(troops.live);
        var (ann, dan) = (Logic.GetPlayer(Ann)!, Logic.GetPlayer(Dan)!);
        Assert.Equal((score, experience, 0, 0), (ann.score, ann.exp, dan.score, dan.exp));
    }
}
