/*
 * Takes the arrays that live match objects produce and reads them with the HUD's schema, so a
 * change in the layout on either side breaks a test. Each test sets up a side, building or unit in
 * a small match, parses its info and compares the derived fields. Content is loaded for each test,
 * because cards and units are resolved to their table rows.
 */
namespace Hexmarch.Tests;

using global::Game.Defines;
using Kiv;
using project.game.define;

/// <summary>The arrays that a real match hands to the HUD.</summary>
public class BattleTests : RecordTest
{
    private readonly Match _match = new(content: true);

    public BattleTests() => LoadContent();

    [Fact]
    public void ASideIsReadWithItsCardsAndItsBase()
    {
        var player = _match.Side(identity: 2, group: 1);
        _match.Build(3, 4, "camp", player);
        // The same card twice is shown as one entry with number 2.
        player.account.cardList.AddRange([1, 1]);

        var side = Define.Parse(MapPlayerInfo.fields, player.ToObject());
        // The same player in two layouts, the full object and the shorter info; both must lead to
        // the same base at 3,4.
        var self = Define.Parse(SelfInfo.fields, player.GetInfo());

        AssertHas("{'identity': 2, 'isSelf': null}", side);
        AssertHas("{'build': 1, 'position': '3,4', 'rank': null}", side["detail"]);
        AssertHas("{'id': 1, 'number': 2}", side["detail"]["talentList"][0]);
        Assert.Same(Define.GetRefererData(CardData.type, "1"), side["detail"]["talentList"][0]["info"]);
        AssertHas("{'build': 1, 'position': '3,4'}", self);
    }

    /// <summary>
    /// Only the shipyard has the extra machine data, and its level is 0.
    /// </summary>
    [Theory]
    [InlineData("camp", 1)]
    [InlineData("castle", 3)]
    [InlineData("shipyard", 0)]
    public void ABuildingShowsItsLevelAndHowFullItIs(string key, int level)
    {
        var build = _match.Build(3, 4, key, _match.Side(1), troops: 10);

        var shown = Define.Parse(BuildInfoSimple.fields, build.GetInfo());

        AssertHas($"{{'key': '{key}', 'health': 10, 'level': {level}, 'ok': true}}", shown);
        Assert.Equal(key == "shipyard", shown.Has("extend"));
        Assert.Equal(10.0 / build.BattleProp.AllHealth, shown["healthScale"].Number);
    }

    /// <summary>
    /// A tip is what makes the machine not ok. Refresh derives the fields again into a new record,
    /// so the first one keeps its old ok, and the new end is the start 100 plus the count 30.
    /// </summary>
    [Fact]
    public void AMachineThatCannotReachItsTargetIsNotOk()
    {
        var shipyard = _match.Build(3, 4, "shipyard", _match.Side(1));
        var machine = Define.Parse(BuildInfoSimple.fields, shipyard.GetMachineInfo());
        machine["extend"].With("start", 100).With("count", 30);

        var refused = Define.Refresh(BuildInfoSimple.fields, machine.With("tip", "too far"));

        Assert.True(machine["ok"].Flag);
        Assert.False(refused["ok"].Flag);
        Assert.Equal(130, refused["extend"]["end"].Int);
    }

    [Fact]
    public void ATroopFindsItsRow()
    {
        var troop = _match.Logic.MakeUnit(_match.Side(1).account, new(3, 4), _match.Tables.GetUnit("footman")!, 0);
        // Half of the health gives the scale 0.5 below.
        troop.BattleProp.Health = 5;
        troop.BattleProp.AllHealth = 10;

        var shown = Define.Parse(UnitInfoSimple.fields, troop.GetInfo());

        AssertHas("{'endTime': 0, 'healthScale': 0.5}", shown);
        Assert.Equal("footman", shown["unitInfo"]["key"].Text);
    }

    /// <summary>
    /// Health 5 over a limit of 0 gives infinity, which JSON can't express, so the text holds null
    /// instead. The end time of 3.7 and 15 is cut to the whole number 18.
    /// </summary>
    [Fact]
    public void ATroopWithoutALimitCanStillBeWrittenAsJson()
    {
        var shown = Parse(UnitInfoSimple.fields, "['1', 'footman', 5, 0, '', true, 3.7, 15]");

        Assert.Equal(double.PositiveInfinity, shown["healthScale"].Number);
        AssertHas("{'endTime': 18, 'healthScale': null}", Json.Parse(shown.ToString()));
    }
}
