/*
 * Checks what happens by itself as game time passes: growth and pay, changes of form, standing
 * orders, waves, machines and patrols, and also the upgrade of all buildings at once. xUnit
 * creates the class anew for each case, so the match is never shared between tests. The
 * constructor adds red and blue as allies in group 1; tests that need an enemy add side 3 in group
 * 2. Tests place buildings, join them by roads, call Ready where neighbours matter, and Run to an
 * absolute time, often with a callback on each frame to catch passing states such as marching
 * units.
 */
namespace Hexmarch.Tests;

using global::Game.Basics;
using global::Game.Defines;
using Kiv;

public class UpkeepTests
{
    private readonly Match _match = new(content: true, map: map => map.MapConfig = new() { GoldMultiplier = 1.5f });
    private readonly GamePlayer _red;
    private readonly GamePlayer _blue;
    private readonly List<string> _heard;

    public UpkeepTests()
    {
        _red = _match.Side(1, group: 1);
        _blue = _match.Side(2, group: 1);
        _heard = Listener.On(_match);
    }

    /// <summary>A building for 100 troops that does nothing but what these attributes make it do.</summary>
    private GameBuild Build(int x, int y, GamePlayer? owner, int troops = 0, params (string, int)[] attributes)
    {
        var build = _match.Build(x, y, "jt", owner, troops);
        build.MaxHealth = 100;
        // A fresh Effect holds only the attributes given here. UpdateBuild comes after them, so
        // that the building is worked out with them.
        build.Effect = new(_match.Tables.DefineModule);
        foreach (var (name, value) in attributes)
            build.Effect.Attrs.Set(name, value);
        _match.Logic.UpdateBuild(build, null);
        return build;
    }

    /// <summary>
    /// Growth adds 10 every 1000: 75, 85, 95, and then the step to 105 is cut to the maximum of
    /// 100.
    /// </summary>
    [Fact]
    public void BuildingsGrowUntilTheyAreFullAndPayTheirSide()
    {
        var build = Build(2, 2, _red, 75, ("recoverySpeed", 1000), ("recoveryValue", 10), ("coinValue", 3));
        // Runs on before it reads, so the times asked for must rise from call to call.
        int At(int time) => _match.Run(time).Logic.BuildList[0].BattleProp.Health;
        Assert.Equal([75, 85, 95, 100], new[] { 800, 1000, 2000, 3000 }.Select(At));
        Assert.Contains("3000 2,2 Text 兵力已达上限 立即出击", _heard);
        // A full building checks its growth only every second interval.
        At(4000);
        // Set at 4000, right after a check of the full building; the next comes at 6000, so 5800
        // still shows 50.
        build.BattleProp.Health = 50;
        Assert.Equal([50, 60], new[] { 5800, 6000 }.Select(At));
        // A negative difficulty can cancel the growth, but cannot make the garrison negative.
        _red.account.Difficulty = -200;
        Assert.Equal(0, At(7000));
        At(20000);
        Assert.Equal(8, _red.gold);
    }

    /// <summary>
    /// The outpost changes form with time alone, here even in red's hands. The house loses its
    /// custom form and gets back the kept values: strengthenId 2 for 4, and toolId 5 for 3.
    /// </summary>
    [Fact]
    public void RebelCampsLevelUpAndTemporaryFormsRevert()
    {
        var camp = _match.Build(2, 2, "outpost", _red);
        var changed = _match.Build(9, 9, "house", _red);
        changed.ParentKey = "custom";
        changed.strengthenId = 4;
        changed.customOriginStrengthenId = 2;
        // The badge installed in the temporary form returns to its owner.
        changed.toolId = 3;
        changed.customOriginToolId = 5;
        var forms = new List<string>();
        _match.Run(400 * 1000, _ => forms.Add(camp.MapProp.Key));
        // Distinct keeps the order of first appearance, so the sequence is checked too.
        Assert.Equal(["outpost", "stronghold", "fortress"], forms.Distinct());
        Assert.Equal(
            ("house", "train", 1, 2),
            (changed.MapProp.Key, changed.ParentKey, changed.ParentLevel, changed.strengthenId)
        );
        Assert.Equal((5, 3), (changed.toolId, _red.account.installList[0]));
    }

    /// <summary>
    /// The ally passes the tower first and must keep all 1000 troops. Then an enemy takes the same
    /// road, and each loss is noted with his distance from the tower at that frame.
    /// </summary>
    [Fact]
    public void ATowerHurtsOnlyEnemiesInItsSight()
    {
        var foe = _match.Side(3, group: 2);
        var a = Build(2, 2, null);
        var b = Build(22, 2, null);
        _match.Road(a, b);
        var tower = _match.Build(12, 3, "guard", _red, 20);
        GameUnit March(GamePlayer player)
        {
            var unit = _match.Logic.MakeUnit(player.account, a.GetPosition(), 1, 1, 1, 1000)!;
            unit.status = GameUnitStatus.Moving;
            _match.Logic.CreateUnit(unit);
            _match.Logic.MoveUnit(unit, [a.GetPosition(), b.GetPosition()]);
            return unit;
        }
        var friend = March(_blue);
        _match.Run(20000);
        Assert.Equal(1000, friend.BattleProp.Health);
        var enemy = March(foe);
        var hurtAt = new List<float>();
        // Must equal the troops March gives a unit, or the first frame would count a false hit or
        // miss a real one.
        var before = 1000;
        _match.Run(
            45000,
            _ =>
            {
                if (enemy.BattleProp.Health < before)
                    hurtAt.Add(Kiv.HexCube.Distance(enemy.GetPosition(), tower.GetPosition()));
                before = enemy.BattleProp.Health;
            }
        );
        // Assert.All passes on an empty list, so hits are required first.
        Assert.True(hurtAt.Count > 1);
        // The last arrow may still fly when he is out of sight.
        Assert.All(hurtAt, distance => Assert.InRange(distance, 0, tower.AbilityProp.View + 1));
    }

    /// <summary>
    /// Timer sends a percentage of the side's own troops: 50 gives 30 of 60, or 20 of 40. Number
    /// sends full groups only: 25 twice leaves 10, too few for a third. Retain sends what exceeds
    /// the value: 60 - 45 = 15. Side 3 has no troops there, so nobody leaves.
    /// </summary>
    [Theory]
    // The owner has 60 troops, a partner 40. Given: the side and its order. Expected: the groups that depart in the
    // first 15 seconds.
    [InlineData(1, AutoMoveType.Timer, 50, "30")]
    [InlineData(2, AutoMoveType.Timer, 50, "20")]
    [InlineData(1, AutoMoveType.Number, 25, "25 25")]
    [InlineData(1, AutoMoveType.Number, 1000, "")]
    [InlineData(2, AutoMoveType.Number, 1000, "")]
    [InlineData(2, AutoMoveType.Number, 40, "40")]
    [InlineData(1, AutoMoveType.Retain, 45, "15")]
    [InlineData(1, AutoMoveType.Retain, 60, "")]
    [InlineData(2, AutoMoveType.Retain, 30, "10")]
    [InlineData(3, AutoMoveType.Timer, 100, "")]
    public void BuildingsFollowTheStandingOrdersOfEachSide(int side, AutoMoveType kind, int value, string sent)
    {
        _match.Side(3, group: 2);
        var from = Build(2, 2, _red, 60);
        var to = Build(12, 2, _blue);
        from.BattleProp.GroupHealth.Append(new(2, 40));
        _match.Road(from, to);
        _match.Logic.AutoGoTo(side, "2,2", "12,2", kind.ToString().ToLowerInvariant(), value, null);
        _match.Run(2000);
        Assert.Equal(sent, string.Join(' ', _match.Logic.UnitList.Select(unit => unit.BattleProp.Health)));
    }

    /// <summary>
    /// With 0 to stay, all 60 leave at once, then the 15 grown in each 15 seconds. With 90 to stay
    /// there is room for only 10 more, filled before 15 seconds are over, so a batch leaves every
    /// 10 seconds: 1 + 10 = 11, then 21 and 31.
    /// </summary>
    [Theory]
    // Given: how many troops stay. With 90 of 100 the building would soon be full, and produce nothing.
    [InlineData(0, "0: 60, 15: 15, 30: 15")]
    [InlineData(90, "1: 1, 11: 10, 21: 10, 31: 10")]
    public void SurplusTroopsMarchInBatches(int stay, string sent)
    {
        var from = Build(2, 2, _red, stay > 0 ? stay : 60, ("recoverySpeed", 1000), ("recoveryValue", 1));
        var to = Build(32, 2, _match.Side(3, group: 2), 200);
        _match.Road(from, to).Logic.AutoGoTo(1, "2,2", "32,2", "retain", stay, null);
        var groups = new List<string>();
        var known = 0;
        _match.Run(
            32_000,
            _ =>
            {
                // Skip finds the newcomers only while new units are appended and none leaves the
                // list, so the run must end before that.
                foreach (var unit in _match.Logic.UnitList.Skip(known))
                    groups.Add($"{_match.Logic.GameTime / 1000}: {unit.BattleProp.Health}");
                known = _match.Logic.UnitList.Count;
            }
        );
        Assert.Equal(sent, string.Join(", ", groups));
    }

    /// <summary>
    /// Without routes the altar attacks a neighbour; with routes it sends waves along them. Route
    /// waves begin at the plain DispatchValue and then grow by addValue, and the garrison of 5 is
    /// not spent on them.
    /// </summary>
    [Fact]
    public void BuildingsDispatchWavesAlongRoutesAndAgainstNeighbours()
    {
        var foe = _match.Side(3, group: 2);
        var altar = Build(2, 2, _red, 5, ("addValue", 5));
        var a = Build(12, 2, null);
        var b = Build(2, 12, foe);
        _match.Road(altar, a).Road(altar, b).Logic.Ready();
        altar.characterId = 5;
        altar.ActionType = 6;
        var every = altar.AbilityProp.Attr.DispatchSpeed;
        var troops = altar.AbilityProp.Attr.DispatchValue;
        // The neutral neighbour comes first on the roads, but rebels leave it alone.
        _match.Run(every);
        Assert.Equal(
            [(b.GetPosition(), troops)],
            _match.Logic.UnitList.Select(unit => (unit.MoveProp.Plan[^1], unit.BattleProp.Health))
        );

        // The middle route does not start at the altar and has no road, so only the other two
        // yield waves.
        altar.allPositions.AddRange([
            [new(2, 2), new(12, 2)],
            [new(9, 9), new(8, 8)],
            [new(2, 2), new(2, 12)],
        ]);
        var waves = new Dictionary<string, int>();
        // One frame of 200 beyond the third dispatch, so that its units are seen too.
        _match.Run(
            3 * every + 200,
            _ =>
            {
                foreach (var unit in _match.Logic.UnitList)
                    waves.TryAdd(unit.IdProp.Id, unit.BattleProp.Health);
            }
        );
        // The skipped entry is the wave against the neighbour. Two routes at two dispatches leave
        // four, the second pair 5 stronger.
        Assert.Equal([troops, troops, troops + 5, troops + 5], waves.Values.Skip(1));
        Assert.Equal(5, altar.BattleProp.Health);
    }

    /// <summary>
    /// The enemy stands one cell away, so an attack would show in his 50 troops.
    /// </summary>
    [Fact]
    public void AMachineMadeInABuildingStaysThereAndAttacksNobody()
    {
        var home = Build(2, 2, _red);
        var enemy = Build(3, 2, _match.Side(3, group: 2), troops: 50);
        var machine = _match.Logic.MakeMachine(_red.account, home);
        _match.Run(10_000);
        Assert.Same(machine, Assert.Single(_red.unitList));
        Assert.Equal(("catapult", GameUnitStatus.Free, home), (machine.MapProp.Key, machine.status, machine.inBuild));
        Assert.Equal(home.GetPosition(), machine.GetPosition());
        Assert.Equal(50, enemy.BattleProp.Health);
    }

    /// <summary>
    /// The inland enemy is 6 cells away and the harbour 10, but only the harbour's road is of kind
    /// 2. The kind of road must outweigh distance.
    /// </summary>
    [Fact]
    public void AWarshipSetsOutForAHarbourThoughAnEnemyInlandIsNearer()
    {
        var foe = _match.Side(3, group: 2);
        var yard = _match.Build(2, 2, "shipyard", _red);
        var inland = _match.Build(8, 2, "house", foe);
        var harbour = _match.Build(2, 12, "shipyard", foe);
        _match.Road(yard, inland).Road(yard, harbour, kind: 2).Logic.Ready();
        yard.build = true;
        _match.Run(400);
        Assert.Equal(harbour.GetPosition(), Assert.Single(_red.unitList).MoveProp.Plan[^1]);
    }

    [Fact]
    public void AMachineFindsItsTargetWithoutEndlessDraws()
    {
        var foe = _match.Side(3, group: 2);
        // Three rows of 40, alternating between the allies red and blue, so at first there is no
        // enemy to find.
        var builds = Enumerable
            .Range(0, 120)
            .Select(i => Build(i % 40, i / 40 * 3, i % 2 == 0 ? _red : _blue))
            .ToArray();
        GameBuild? Random() => _match.Logic.FindRandomEnemy(builds[0]);
        int Draw() => _match.Logic.GameRandom.Next(0, 1000);
        // Counts the random numbers a search uses: after it, the next number from seed 3 must be
        // the one that follows exactly the given number of draws. With 0, the search must leave
        // the generator alone.
        void Draws(int draws, GameBuild? enemy)
        {
            _match.Logic.GameRandom.Reseed(3);
            Assert.Same(enemy, Random());
            var after = Draw();
            _match.Logic.GameRandom.Reseed(3);
            for (var i = 0; i < draws; i++)
                Draw();
            Assert.Equal(Draw(), after);
        }
        // The owner is held in the account, the group and the id, so a capture by hand sets all
        // three.
        void Take(GameBuild build)
        {
            build.Account = foe.account;
            build.MapProp.Group = 2;
            build.IdProp.Account = 3;
        }
        Draws(0, null);
        // A percent roll never reaches the last of so many buildings.
        Take(builds[119]);
        Draws(0, builds[119]);

        // The search for the nearest enemy follows roads and passes through neutral buildings.
        foreach (var build in builds[1..3])
        {
            build.Account = null;
            build.MapProp.Group = 0;
        }
        Take(builds[3]);
        for (var i = 0; i < 3; i++)
            _match.Road(builds[i], builds[i + 1]);
        _match.Road(builds[0], builds[40]).Road(builds[40], builds[80]).Logic.Ready();
        // Building 3 lies three roads away, behind the neutral 1 and 2. The other branch holds
        // only red buildings, and the enemy building 119 has no road.
        Assert.Same(builds[3], _match.Logic.FindNearestEnemy(builds[0]));
    }

    /// <summary>
    /// Each side loses as many as the other has: 30 troops against 50 rocks leave 0 and 20. An item
    /// with nothing left disappears from the list.
    /// </summary>
    [Theory]
    [InlineData(30, 50, 0, 20)]
    [InlineData(50, 30, 20, 0)]
    [InlineData(40, 40, 0, 0)]
    public void TroopsAndItemsWearEachOtherDown(int troops, int rocks, int troopsLeft, int rocksLeft)
    {
        _match.Road(Build(2, 2, _red, troops), Build(7, 2, _red));
        var item = _match.Logic.MakeItem().Set(new(4, 2));
        item.BattleProp.Health = rocks;
        _match.Logic.CreateItem(item);
        _match.Logic.GoTo(1, "2,2", "7,2", 1, null);
        _match.Run(10000);
        Assert.Equal(
            (troopsLeft, rocksLeft, rocksLeft > 0),
            (_match.Logic.BuildList[1].BattleProp.Health, item.BattleProp.Health, _match.Logic.ItemList.Count > 0)
        );
    }

    [Fact]
    public void APatrolWalksItsWholeWayAgainAndAgain()
    {
        Vector2Int[] stops = [new(2, 2), new(5, 2), new(5, 6)];
        _match.Road(2, 2, 5, 2).Road(5, 2, 5, 6).Road(5, 6, 2, 2);
        var storm = _match.Logic.MakeArea();
        storm.FormatAreaTemplate(_match.Tables.GetAreaTemplate("storm")!);
        storm.MapProp = new(stops[0]);
        storm.ActionType = MapAction.Patrol;
        // The plan ends at its first stop, which closes the round. Positions holds only the first
        // leg; the later ones must be found on the way.
        storm.MoveProp.Plan = [.. stops, stops[0]];
        storm.MoveProp.Positions = _match.Roads.GetRoad(stops[0], stops[1])!;
        storm.MoveProp.Moving = true;
        _match.Logic.CreateArea(storm);

        List<Vector2Int> way = [stops[0]];
        _match.Run(
            until: 200_000,
            _ =>
            {
                // Noted only on a change, so a stop where the area lingers counts once.
                if (storm.GetPosition() != way[^1])
                    way.Add(storm.GetPosition());
            }
        );
        // Entries one cell apart show that no cell is jumped, even where one leg turns into the
        // next.
        Assert.All(way.Zip(way.Skip(1)), step => Assert.Equal(1, HexCube.Distance(step.First, step.Second)));
        var seen = way.FindAll(stops.Contains).Select(cell => Array.IndexOf(stops, cell));
        Assert.StartsWith("0120120", string.Concat(seen));
    }

    /// <summary>
    /// The waves start at DefaultValue 100 and grow by AddValue to 120. No 140 follows, though
    /// 200000 leaves time for more intervals of 30000: MaxNumber is 2.
    /// </summary>
    [Fact]
    public void ASpawningAreaSendsGrowingWaves()
    {
        var a = Build(2, 2, null);
        var b = Build(12, 2, null);
        _match.Road(a, b);
        var gate = _match.Logic.MakeArea();
        gate.FormatAreaTemplate(_match.Tables.GetAreaTemplate("portal")!);
        gate.MapProp = new(new Vector2Int(2, 2));
        gate.MoveProp.Plan = [new(2, 2), new(12, 2)];
        gate.Account = _match.Logic.MakeNpc(98, 0, false).account;
        gate.DefaultValue = 100;
        gate.AddValue = 20;
        gate.MaxNumber = 2;
        gate.DelayTime = 5000;
        gate.IntervalTime = 30000;
        _match.Logic.CreateArea(gate);
        var calls = new List<string>();
        _match.Run(
            200000,
            _ =>
            {
                foreach (var unit in _match.Logic.UnitList)
                {
                    // A unit is noted on each frame that finds it at progress 0, so an entry
                    // stands for a sighting, not for a unit.
                    if (unit.MoveProp.progress == 0)
                        calls.Add($"{unit.BattleProp.Health} for {unit.score}");
                }
            }
        );
        Assert.Equal(["100 for 2", "100 for 2", "120 for 2", "120 for 2"], calls);
    }

    /// <summary>
    /// No building takes more than one step: the guard becomes a watch and stops there. The house
    /// cannot pay with 1 troop and keeps it. The mansion keeps its form but gets the strengthening
    /// that the account holds for its key.
    /// </summary>
    [Fact]
    public void UpgradingAllTakesEveryBuildingAStepFurtherButNoRuin()
    {
        string[] keys = ["house", "camp", "guard", "watch", "train", "mansion", "castle"];
        var builds = keys.Select((key, i) => _match.Build(3 * i, 2, key, _red, 60)).ToArray();
        builds[0].BattleProp.Health = 1;
        _red.baseBuild = builds[1];
        var strengthen = _match.Tables.GetStrengthenList()[0];
        _red.account.strengthenMap = new Dictionary<string, int> { ["mansion"] = strengthen.Id };
        // Asked before the upgrade, while red still has steps to take; blue owns no building.
        Assert.Equal([true, false], new[] { 1, 2 }.Select(_match.Logic.CanAutoUpgradeBuilds));
        Assert.Equal("", _match.Logic.AutoUpgradeBuildsAction(1));
        Assert.Equal(
            ["house", "fort", "watch", "watch", "train", "mansion", "castle"],
            builds.Select(build => build.MapProp.Key)
        );
        Assert.Equal([0, 0, 0, 0, 0, strengthen.Id, 0], builds.Select(build => build.strengthenId));
        // The price is the Need of the new form's first level, paid from the garrison of 60.
        int Paid(string key) => _match.Tables.GetBuild(key)!.Levels[0].Attr.Need;
        Assert.Equal(
            [
                1,
                60 - Paid("fort"),
                60 - Paid("watch"),
                60,
                60,
                60 - _match.Tables.GetStrengthenConsume(strengthen.Id),
                60,
            ],
            builds.Select(build => build.BattleProp.Health)
        );
        Assert.Equal(2, _red.account.baseLevel);
    }
}
