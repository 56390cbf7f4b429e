namespace Hexmarch.Tests;

using global::Game;
using global::Game.Basics;
using global::Game.Defines;

public class FightTests
{
    private readonly Match _match = new(content: true);
    private readonly GamePlayer _red;
    private readonly GamePlayer _blue;

    public FightTests()
    {
        _red = _match.Side(1);
        _blue = _match.Side(2);
    }

    /// <summary>Spawns a troop group and starts it on a plan.</summary>
    private GameUnit March(GamePlayer player, int troops, params Vector2Int[] plan)
    {
        var unit = _match.Logic.MakeUnit(player.account, plan[0], player.account.characterId, 1, 1, troops)!;
        unit.status = GameUnitStatus.Moving;
        _match.Logic.CreateUnit(unit);
        _match.Logic.MoveUnit(unit, plan);
        return unit;
    }

    /// <summary>A hero of red who rests at home.</summary>
    private GameUnit Knight(GameBuild home)
    {
        var row = _match.Tables.GetUnit("knight")!;
        var hero = _match.Logic.MakeUnit(_red.account, home.GetPosition(), row, 0);
        hero.AbilityProp.Level = 1;
        hero.RoadProp.Set("road", row.Key, 1, 0);
        hero.BattleProp.Health = hero.BattleProp.AllHealth = 40;
        hero.bindBuild = hero.inBuild = home;
        home.Units.Add(hero);
        _match.Logic.CreateUnit(hero);
        _red.heroUnit.Add(hero);
        return hero;
    }

    [Fact]
    public void EnemiesFightOnARoadButAtABuildingOnlyIfTheyShareARoad()
    {
        Vector2Int west = new(2, 2);
        Vector2Int crossing = new(7, 2);
        Vector2Int south = new(7, 7);
        Vector2Int east = new(12, 2);
        _match.Road(7, 2, 2, 2).Road(7, 2, 7, 7).Road(7, 2, 12, 2);
        _match.Build(7, 2, "wharf", _red, 1000);
        foreach (var (from, meet) in new[] { (west, true), (south, false) })
        {
            var time = _match.Logic.GameTime;
            var coming = March(_blue, 20, from, crossing);
            var insideCrossing = time + 9 * coming.MoveProp.Speed / 2 + 200;
            _match.Run(insideCrossing);
            Assert.Equal((crossing, 2), (coming.GetPosition(), coming.MoveProp.progress));
            var leaving = March(_red, 30, crossing, west);
            _match.Run(insideCrossing + 200);
            Assert.Equal((!meet, true), (coming.live, leaving.live));
            Assert.Equal(meet, leaving.BattleProp.Health < 30);
            _match.Run(time + 20000);
        }

        // Away from buildings, enemies fight both head-on and when one overtakes the other.
        var wins = _blue.totalBattleWins;
        March(_red, 10, crossing, east);
        March(_blue, 20, east, crossing);
        _match.Run(_match.Logic.GameTime + 5000);
        Assert.Equal(wins + 1, _blue.totalBattleWins);
        var slow = March(_red, 10, east, crossing);
        _match.Run(_match.Logic.GameTime + 600);
        _blue.account.characterId = 9;
        March(_blue, 20, east, crossing);
        _match.Run(_match.Logic.GameTime + 5000);
        Assert.Equal((false, 0), (slow.live, slow.BattleProp.Health));
        Assert.Equal(wins + 2, _blue.totalBattleWins);
    }

    [Theory]
    // Given: the building's kind, a flag, its owner and its captor. Expected: its kind, level and owner, and the view's
    // messages.
    [InlineData("fort", "", 2, 1, "house", 1, 1, "Upgrade Occupy")]
    [InlineData("mansion", "", 2, 1, "flat", 2, 1, "Upgrade Occupy")]
    [InlineData("mansion", "fixedLevel", 2, 1, "mansion", 3, 1, "Upgrade Occupy")]
    [InlineData("mansion", "notUpgradable", 2, 1, "mansion", 3, 1, "Occupy")]
    [InlineData("mansion", "", 0, 1, "mansion", 3, 1, "Occupy")]
    [InlineData("flat", "", 2, 99, "outpost", 1, 99, "Upgrade Occupy")]
    [InlineData("flat", "fixedLevel", 2, 99, "stronghold", 2, 99, "Upgrade Occupy")]
    [InlineData("stronghold", "", 99, 1, "house", 1, 1, "Upgrade Occupy")]
    [InlineData("flat", "", 2, 98, "flat", 2, 98, "Destroy Occupy")]
    [InlineData("flat", "notOccupy", 2, 1, "flat", 2, 0, "Close Occupy")]
    [InlineData("flat", "groupOccupy", 2, 3, "flat", 2, 14, "Close Occupy")]
    [InlineData("gate", "", 2, 1, "gate", 1, 1, "Build Occupy")]
    public void ABuildingChangesHands(
        string key,
        string attribute,
        int owner,
        int taker,
        string becomes,
        int level,
        int whose,
        string told
    )
    {
        var sides = new Dictionary<int, GamePlayer?>
        {
            [0] = null,
            [1] = _red,
            [2] = _blue,
            [3] = _match.Side(3, group: 4),
            [98] = _match.Logic.MakeNpc(98, 0, false),
            [99] = _match.Logic.MakeNpc(99, 0, false),
        };
        sides[98]!.account.characterId = 5;
        sides[99]!.account.characterId = 6;
        _match.Build(20, 20, "house", _blue);
        var build = _match.Build(7, 2, key, sides[owner], 5);
        if (attribute.Length > 0)
        {
            build.Effect = new(_match.Tables.DefineModule);
            build.Effect.Attrs.Set(attribute, 1);
            _match.Logic.UpdateBuild(build, null);
        }
        build.strengthenId = 1;
        build.toolId = 0;
        build.LastRecoveryTime = 100;
        build.autoMaps.Add(2, new());
        _match.Road(7, 2, 2, 2).Logic.Ready();
        var heard = Listener.On(_match);

        // Who comes later takes nothing more.
        foreach (var time in new[] { 10_000, 20_000 })
        {
            March(sides[taker]!, 1000, new(2, 2), new(7, 2));
            _match.Run(time);
        }
        Assert.Equal(
            (becomes, level, whose, 0, 0),
            (build.MapProp.Key, build.ParentLevel, build.GetIdentity(), build.strengthenId, build.autoMaps.Count)
        );
        var messages = heard
            .Select(line => line.Split(' '))
            .Where(line => line[1] == "7,2" && line[2] is "Upgrade" or "Occupy" or "Close" or "Destroy" or "Build");
        Assert.Equal(told, string.Join(' ', messages.Select(line => line[2])));
    }

    [Theory]
    [InlineData("house", 20, 60)]
    [InlineData("mansion", 20, 100)]
    [InlineData("camp", 20, 140)]
    public void TheForecastOfACaptureCountsWhatTheBuildingMakesMeanwhile(string kind, int garrison, int attackers)
    {
        var goal = _match.Build(17, 2, kind, _blue, garrison);
        _match.Road(2, 2, 17, 2).Logic.Ready();
        var forecast = _match.Logic.SurvivorsOfCapture(goal, attackers, cells: 16);

        March(_red, attackers, new(2, 2), new(17, 2));
        for (var time = 200; goal.Account != _red.account && time < 60000; time += 200)
            _match.Run(until: time);
        Assert.InRange(goal.BattleProp.Health, forecast - 5, forecast + 5);
    }

    [Fact]
    public void TroopsTakeTheGiftsOfTheirBuildingOnTheirWay()
    {
        const int medics = 11;
        const int sharpBlades = 6;
        const int siegecraft = 15;
        var home = _match.Build(2, 2, "camp", _red, 1000);
        var goal = _match.Build(40, 2, "house", _red, 10);
        _match.Road(home, goal).Logic.Ready();
        _match.Run(200);
        var plain = Sent().AbilityProp.Attr;
        _red.gold = 100;
        _red.level = 2;
        Order(GameAction.BuyItemToBuild, sharpBlades, "2,2");
        Assert.Equal(plain.Attack + 35, Sent().AbilityProp.Attr.Attack);
        Order(GameAction.BuyItemToBuild, siegecraft, "2,2");
        Assert.Equal(
            (plain.Attack, plain.BreakAttack + 50),
            (Sent().AbilityProp.Attr.Attack, Sent().AbilityProp.Attr.BreakAttack)
        );

        Order(GameAction.SelectCard, medics);
        Order(GameAction.SelectCard, medics);
        var wounded = Sent();
        wounded.BattleProp.Health = 50;
        _match.Run(_match.Logic.GameTime + 9000);
        Assert.Equal(50 + 3 * 2, wounded.BattleProp.Health);
        wounded.BattleProp.Health = 99;
        _match.Run(_match.Logic.GameTime + 9000);
        Assert.Equal(100, wounded.BattleProp.Health);

        void Order(GameAction action, params object?[] data) =>
            Assert.Equal("", _match.Logic.HandleGameAction(new(_red.id, action, data)));

        GameUnit Sent()
        {
            _match.Logic.GoToMove(_red.account, home, goal, 100, null);
            return _match.Logic.UnitList[^1];
        }
    }

    /// <summary>The only way for a side that has no troops left: its capital's alarm says so.</summary>
    [Fact]
    public void AHeroPutsABeatenBuildingBackToWork()
    {
        _match.Road(2, 2, 7, 2);
        var home = _match.Build(2, 2, "house", _red, 10);
        var beaten = _match.Build(7, 2, "camp", _red, 0);
        beaten.status = GameBuildStatus.Damage;
        _match.Run(10000);
        Assert.Equal(0, beaten.BattleProp.Health);

        var hero = Knight(home);
        hero.status = GameUnitStatus.Moving;
        _match.Logic.MoveUnit(hero, _match.Logic.FindWay(hero, home.GetPosition(), beaten)!);
        _match.Run(40000);

        Assert.Equal((GameBuildStatus.Open, beaten), (beaten.status, hero.inBuild));
        Assert.True(beaten.BattleProp.Health > 0);
    }

    /// <summary>Nobody can hold a great tower. He does not flee from it: towers and machines shoot at him as on any march.</summary>
    [Fact]
    public void AHeroWhoHasTakenAGreatTowerMarchesHome()
    {
        var home = _match.Build(2, 2, "camp", _red, 30);
        var tower = _match.Build(12, 2, "bigTower", _blue, 0);
        tower.status = GameBuildStatus.Damage;
        _match.Road(home, tower).Logic.Ready();
        var hero = Knight(home);
        hero.status = GameUnitStatus.Moving;
        _match.Logic.MoveUnit(hero, _match.Logic.FindWay(hero, home.GetPosition(), tower)!);
        while (tower.GetIdentity() != 0 && _match.Logic.GameTime < 60_000)
            _match.Run(_match.Logic.GameTime + 200);
        Assert.Equal((0, GameUnitStatus.Moving), (tower.GetIdentity(), hero.status));

        _match.Run(_match.Logic.GameTime + 60_000);
        Assert.Equal((GameUnitStatus.Free, home), (hero.status, hero.inBuild));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AHeroAttacksDiesAndRevives(bool fallsDuringAHalt)
    {
        var home = _match.Build(2, 2, "camp", _red, 30);
        var foe = _match.Build(12, 2, "wharf", _blue, 400);
        _match.Road(home, foe).Logic.Ready();
        var hero = Knight(home);
        var heard = Listener.On(_match);

        // Inside his own building he neither moves nor attacks.
        _match.Run(5000);
        Assert.DoesNotContain(heard, line => line.Split(' ')[1] == "1");

        hero.status = GameUnitStatus.Moving;
        _match.Logic.MoveUnit(hero, _match.Logic.FindWay(hero, home.GetPosition(), foe)!);
        _match.Run(40000);
        Assert.Contains(heard, line => line.EndsWith(" 1 Skill"));
        Assert.True(foe.BattleProp.Health < 400);
        if (fallsDuringAHalt)
        {
            Assert.False(hero.MoveProp.Moving);
            _match.Logic.DestroyUnit(hero);
        }
        // Nobody stops him from outside: he goes on into the assault that kills him.
        foe.status = GameBuildStatus.Damage;
        _match.Run(60000);
        Assert.Equal((GameUnitStatus.Die, false, 0), (hero.status, hero.live, _red.unitList.Count));

        foe.status = GameBuildStatus.Open;
        heard.Clear();
        hero.status = GameUnitStatus.Reviving;
        hero.LastReviveTime = _match.Logic.GameTime;
        _match.Run(60000 + _match.Tables.GetUnit("knight")!.Levels[1].ReviveTime - 200);
        Assert.False(hero.live);
        _match.Run(_match.Logic.GameTime + 200);
        Assert.Equal(
            (GameUnitStatus.Free, true, 40, home),
            (hero.status, hero.live, hero.BattleProp.Health, hero.inBuild)
        );
        Assert.All(
            [_match.Logic.UnitList, _red.unitList, home.Units, _match.Logic.Get(home.GetPosition())!.units],
            list => Assert.Same(hero, Assert.Single(list))
        );

        hero.BattleProp.Health = 10;
        _match.Run(_match.Logic.GameTime + 2200);
        Assert.Equal(10 + hero.AbilityProp.Attr.RecoveryValue, hero.BattleProp.Health);
        Assert.Equal((home.GetPosition(), false), (hero.GetPosition(), hero.MoveProp.Moving));
        // The building that he attacked before his death is out of his reach now.
        Assert.DoesNotContain(heard, line => line.EndsWith(" 1 Skill"));
    }

    /// <summary>A quick player can give such orders by hand.</summary>
    [Fact]
    public void NoOrdersLeadAHeroPastABuildingThatHeHasNotBeaten()
    {
        var home = _match.Build(2, 2, "camp", _red, 30);
        var foe = _match.Build(6, 2, "wharf", _blue, 5000);
        var behind = _match.Build(9, 2, "camp", _red, 30);
        _match.Road(home, foe).Road(foe, behind).Logic.Ready();
        var hero = Knight(home);
        var random = new SeededRandom(1);
        for (var frame = 1; frame <= 10000; frame++)
        {
            var count = random.Next(4) == 0 ? random.Next(4) : 0;
            _match.Frames.AdvanceFrameDirectly(frame, [.. Enumerable.Range(0, count).Select(_ => Order())]);
            Assert.True(hero.live);
            Assert.InRange(hero.GetPosition().X, 2, 5);
        }
        Assert.True(foe.BattleProp.Health < 5000);

        object?[] Order()
        {
            var goal = new[] { home, foe, behind }[random.Next(3)].GetPosition();
            var order = random.Next(2) == 0 ? GameAction.UnitRetreat : GameAction.UnitMove;
            return new PlayerAction(_red.id, order, [hero.IdProp.Id, $"{goal.X},{goal.Y}"]).ToObject();
        }
    }

    [Theory]
    [InlineData("2,2", GameUnitStatus.Free)]
    [InlineData(null, GameUnitStatus.Die)]
    public void AHeroGoesHomeFromABuildingThatTheEnemyTakes(string? refuge, GameUnitStatus ends)
    {
        var home = _match.Build(2, 2, "camp", _red, 30);
        var house = _match.Build(12, 2, "house", _red, 5);
        var foe = _match.Build(17, 2, "camp", _blue, 400);
        _match.Road(foe, house);
        if (refuge is not null)
            _match.Road(home, house);
        _match.Logic.Ready();
        var hero = Knight(home);
        home.Units.Remove(hero);
        house.Units.Add(hero);
        hero.inBuild = house;
        hero.MapProp.Position = house.GetPosition();

        March(_blue, 200, foe.GetPosition(), house.GetPosition());
        // He never rests and recovers among enemies.
        _match.Run(40000, _ => Assert.NotEqual((house, 2), (RestsIn(hero), house.GetIdentity())));
        Assert.Equal((2, 0), (house.GetIdentity(), house.Units.Count));
        Assert.Equal((ends, _match.Logic.FindBuild(refuge)), (hero.status, RestsIn(hero)));

        static GameBuild? RestsIn(GameUnit hero) => hero.status == GameUnitStatus.Free ? hero.inBuild : null;
    }
}
