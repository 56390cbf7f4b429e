/*
 * Checks the rules of the world one operation at a time, on small matches built by hand: finding
 * and destroying objects, map data, cards, directs, badges and battle cover. Each test makes its
 * own Match, places a few buildings or troops, calls the logic directly and compares the state on
 * all the objects involved. Time advances only where the end of a step matters, so nearly
 * everything checked here takes effect within the call.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Basics;
using global::Core.Defines;
using global::Game.Basics;

public class WorldTests
{
    [Fact]
    public void ObjectsAreFoundByIdAndByEveryCellThatTheyCover()
    {
        var match = new Match();
        var logic = match.Logic;
        var player = logic.MakePlayer(1, 0);
        var small = match.Build(4, 4, "house", player, range: 1);
        var large = match.Build(20, 20, "house", player, range: 2);
        // The same building answers to its own cell as text, vector and packed bytes, and to two
        // neighbouring cells that it covers.
        object[] ids = ["4,4", new Vector2Int(4, 4), SerializeByte.Int2Byte(4, 4), "4,3", new Vector2Int(5, 4)];
        Assert.All(ids, id => Assert.Same(small, logic.FindBuild(id)));
        // Malformed text, a plain number and null are answers of "nothing found", not errors.
        Assert.Equal([null, null, null, null], new object?[] { "4", "4,x", 5, null }.Select(id => logic.FindBuild(id)));
        // A full hexagon has 7 cells at radius one and 19 at radius two, so the 13 cells of a
        // large building form neither.
        Assert.Equal(13, Kiv.HexCube.DistanceRange(new(20, 20), 3).Count(cell => logic.FindBuild(cell) == large));
        logic.DestroyBuild(small);
        Assert.All(ids, id => Assert.Null(logic.FindBuild(id)));
        // The expression is null only if both cells beyond the edge give null.
        Assert.Null(logic.Get(new(40, 0)) ?? logic.Get(new(0, -41)));

        var first = match.Troops(1, 1, player);
        var second = match.Troops(1, 1, player);
        var area = logic.MakeArea();
        // Units and areas count their ids separately, so the first area is "1" as well.
        Assert.Equal(("1", "2", "1"), (first.IdProp.Id, second.IdProp.Id, area.IdProp.Id));
        Assert.Same(second, logic.FindUnit("2"));
        Assert.Equal((1500, 4), (first.MoveProp.Speed, first.AbilityProp.View));
    }

    [Fact]
    public void DestroyedObjectsStayInTheListsUntilTheStepEnds()
    {
        var match = new Match(map: map =>
        {
            map.EndType = "score";
            map.Boss = 2;
        });
        var killer = match.Logic.MakePlayer(1, 0);
        var victim = match.Logic.MakePlayer(2, 0);
        var unit = match.Troops(3, 3, victim);
        unit.score = 5;
        // DestroyUnit is not told who did it. The credit comes from the damage reported here,
        // which also brings the 10 experience.
        match.Logic.OnHealthChange(match.Build(2, 2, "house", killer), unit, 10, isDamage: true);
        unit.BattleProp.Health = 0;
        match.Logic.DestroyUnit(unit);
        // The second call must change nothing: the score stays 5 and is not counted twice.
        match.Logic.DestroyUnit(unit);
        Assert.Equal((5, 10, false), (killer.score, killer.exp, unit.live));
        Assert.Empty(match.Logic.Get(new(3, 3))!.units);
        Assert.Empty(victim.unitList);
        // The unit has left its cell and its player at once, but the global list drops it only
        // when the step of 200 ms has run.
        Assert.Single(match.Logic.UnitList);
        match.Run(200);
        Assert.Empty(match.Logic.UnitList);
    }

    [Fact]
    public void AMatchLeavesTheDescriptionOfItsMapAsItWas()
    {
        var row = new Match.Map { Data = Json.Object().With("playerList", Json.List([Json.Object()])) };
        // PlayerList points into Data, so a seat changed through one is also seen through the
        // other.
        row.PlayerList = row.Data["playerList"];
        var own = row.ForMatch();
        own.CommandMap.Add("Siege");
        // The local player takes his seat before the world is built.
        row.PlayerList[0]["isUser"] = true;
        // Takes over the seat as it is now, but as a copy: the later change to false reaches the
        // match's own Data and not the row.
        own.TakeData(row);
        Assert.True(own.PlayerList[0]["isUser"].Flag);
        own.PlayerList[0]["isUser"] = false;
        Assert.Equal(
            (true, false, 0),
            (row.PlayerList[0]["isUser"].Flag, own.Data["playerList"][0]["isUser"].Flag, row.CommandMap.Count)
        );
    }

    [Fact]
    public void ACardRaisesTheCapacityOfEveryBuildingOfItsSide()
    {
        var match = new Match();
        var player = match.Logic.MakePlayer(1, 0);
        var other = match.Logic.MakePlayer(2, 0);
        GameBuild[] own = [match.Build(1, 1, "house", player), match.Build(3, 1, "hall", player)];
        var foreign = match.Build(9, 1, "house", other);
        // Reads the capacities anew on each call, with the other side's house last as the control.
        int[] Room() => [.. own.Append(foreign).Select(build => build.BattleProp.AllHealth)];
        Assert.Equal([100, 200, 100], Room());
        player.level = 5;
        player.AddCard(1);
        match.Logic.RefreshPlayer(player);
        // The card adds a flat 10 and no percentage, as both 100 and 200 grow by the same amount.
        // A second card of the same kind adds another 10.
        Assert.Equal([110, 210, 100], Room());
        player.AddCard(1);
        match.Logic.RefreshPlayer(player);
        Assert.Equal([120, 220, 100], Room());
    }

    [Fact]
    public void DirectsChangeTheWorldItself()
    {
        var match = new Match();
        var logic = match.Logic;
        var one = logic.MakePlayer(1, 1);
        var two = logic.MakePlayer(2, 2);
        var hall = match.Build(1, 1, "hall", one, troops: 40);
        var house = match.Build(5, 1, "house", one);
        var foreign = match.Build(9, 1, "barracks", two);
        match.Build(12, 1, "house", two);
        void Use(string what, string value, GameBuild on) => logic.ExecuteCustomDirect(what, value, new(), hall, on);

        Use("changeBase", "", house);
        Assert.Same(house, one.baseBuild);
        Assert.Equal([new MatchNotice.CapitalMoved(one)], match.Notices);
        // The two buildings swap form and garrison while the objects stay where they are: the old
        // hall is now a house with 10 troops, and the house is a hall with the 40.
        Assert.Equal(
            [("house", "house", 10), ("hall", "base", 40)],
            new[] { hall, house }.Select(build => (build.MapProp.Key, build.ParentKey, build.BattleProp.Health))
        );

        foreign.toolId = 6;
        foreign.BattleProp.GroupHealth.Append(new(3, 15));
        // The lower level loses the tool, and number 6 goes back to the account of the owner.
        Use("reduceLevel", "", foreign);
        Assert.Equal(
            ("camp", 1, 0, 6),
            (foreign.MapProp.Key, foreign.ParentLevel, foreign.toolId, two.account.installList[0])
        );
        // The building changes sides with everyone in it: its own 10 troops and the 15 appended
        // for a partner make 25.
        Use("changeIdentity", "", foreign);
        Assert.Equal(
            (1, 1, 25, 3, 1),
            (
                foreign.GetAccountId(),
                foreign.GetGroup(),
                foreign.BattleProp.Health,
                one.buildList.Count,
                two.buildList.Count
            )
        );

        // The original form survives several temporary changes.
        Use("changeBuild", "stone", foreign);
        Use("changeBuild", "yard", foreign);
        // An unknown form is logged and leaves the yard in place. The origin was noted at the
        // first change, so it is still the camp and not the stone.
        Use("changeBuild", "nowhere", foreign);
        Assert.Equal(
            ("yard", "camp", "train", 1),
            (
                foreign.MapProp.Key,
                foreign.customOriginKey,
                foreign.customOriginParentKey,
                foreign.customOriginParentLevel
            )
        );

        // The second item on the same cell must not stand beside the first, so one item with its
        // cell as id remains.
        for (var i = 0; i < 2; i++)
            logic.ExecuteCreateDirect(DefineType.ItemByte, 1, new(7, 7), new(), hall, new Node());
        Assert.Equal((60, "7,7"), (logic.FindItem("7,7")!.BattleProp.Health, Assert.Single(logic.ItemList).IdProp.Id));
        Errors.Expect("key=\"nowhere\" NOT FOUND");
    }

    [Fact]
    public void ASideThatLosesABuildingGetsItsBadgeBack()
    {
        var match = new Match();
        var one = match.Logic.MakePlayer(1, 0);
        var two = match.Logic.MakePlayer(2, 0);
        GameBuild[] builds = [.. Enumerable.Range(0, 4).Select(i => match.Build(3 * i, 1, "camp", one))];
        foreach (var (i, build) in builds.Index())
            one.account.itemMap[build.IdProp.Id] = build.toolId = i + 1;

        // Three ways to lose a building follow: destruction, an action that hands it to side 2,
        // and capture by a unit. Each must free the tool, while the fourth building keeps its own
        // as the control.
        match.Logic.DestroyBuild(builds[0]);
        match.Logic.ExecuteAction(new() { Define = new(), TargetEntity = builds[1] }, new(), ["Bindling", "2"]);
        match.Logic.ChangeBuild(match.Troops(9, 9, two), builds[2]);
        Assert.Equal([1, 2, 3, 0], one.account.installList[..4]);
        Assert.Equal([0, 0, 0, 4], builds.Select(build => build.toolId));
        Assert.Equal((builds[3].IdProp.Id, 2), (Assert.Single(one.account.itemMap).Key, two.buildList.Count));
    }

    [Theory]
    // damage or healing, amount, what arrives, then shield, partners and own troops
    [InlineData(true, 50, 50, 0, 0, 5)]
    [InlineData(true, 100, 55, 0, 0, 0)]
    [InlineData(true, 9, 9, 6, 10, 30)]
    [InlineData(false, 90, 70, 15, 10, 100)]
    public void ABuildingIsCoveredByItsShieldAndItsPartners(
        bool damage,
        int amount,
        int arrives,
        int shield,
        int partners,
        int own
    )
    {
        var match = new Match();
        var build = match.Build(1, 1, "house", troops: 30);
        // Damage uses up the shield first, then the partners, then the own troops: 50 takes 15, 10
        // and 25 and leaves 5. Of 100 only 55 arrive, as there is no more to lose. Healing raises
        // only the own troops, from 30 to the capacity of 100, so 70 of 90 arrive.
        build.BattleProp.ShieldHealth = 15;
        build.BattleProp.GroupHealth = new([new(2, 3), new(3, 7)]);
        build.BattleBefore();
        Assert.Equal(arrives, build.ApplyHealthChange(amount, damage));
        build.ChangeHealth(arrives, damage);
        var attrs = build.AbilityProp.AttrAbility;
        Assert.Equal((shield, partners, own), (attrs["shieldHealth"], attrs["groupHealth"], attrs["health"]));
        // The values used in battle and the stored ones must agree after the change, so both are
        // compared with the same numbers.
        Assert.Equal(
            (shield, partners, own),
            (build.BattleProp.ShieldHealth, build.BattleProp.GroupHealth.Total(), build.BattleProp.Health)
        );
    }
}
