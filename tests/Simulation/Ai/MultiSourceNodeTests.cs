/*
 * Tests nodes that look beyond a single building: joint attacks, rescue, supply of the front, the
 * risk of upgrades, shopping, skills and heroes. The constructor lays out four houses in a row,
 * three of _side with 30 men each and the foe's with 15, and the tests change troops, roads or
 * owners from there. Ask puts a graph to the rear house, though other buildings may be the ones
 * that act. Orders given by GoTo make armies that the nodes have to notice, and Run moves the
 * match on where time matters.
 */
namespace Hexmarch.Tests;

using global::Game.Basics;
using global::Game.Defines;

/// <summary>Nodes that coordinate several buildings, and nodes that buy and use items.</summary>
public class MultiSourceNodeTests
{
    private readonly Match _match = new(
        content: true,
        map: map =>
        {
            // What this map's shop offers: item 33 and the badges 1 and 19. The test of buying
            // expects 33 and 1 by number.
            map.UseList = [33];
            map.InstallList = [1, 19];
        }
    );
    private readonly GamePlayer _side;
    private readonly GamePlayer _foe;

    /// <summary>In a row along one road, with the foe's house at the end: rear, middle, front, foe.</summary>
    private readonly GameBuild _rear,
        _middle,
        _front,
        _enemy;

    public MultiSourceNodeTests()
    {
        _side = _match.Side(1);
        _foe = _match.Side(2);
        _rear = _match.Build(3, 3, "house", _side, 30);
        _middle = _match.Build(6, 3, "house", _side, 30);
        _front = _match.Build(9, 3, "house", _side, 30);
        _enemy = _match.Build(12, 3, "house", _foe, 15);
        _match.Road(_rear, _middle).Road(_middle, _front).Road(_front, _enemy).Logic.Ready();
    }

    /// <summary>
    /// Makes a new runner for every question, so nothing that a node remembers is carried over.
    /// Tests that depend on a cooldown keep a runner of their own.
    /// </summary>
    private string Ask(string steps, int time = 0) => new NodeRunner(_match, _side, steps).Ask(_rear, time);

    [Fact]
    public void OnlyAsManyNearbyBuildingsAttackAsAreNeeded()
    {
        Assert.StartsWith("Find (12, 3)", Ask("FindAttackTarget roads=1 share=100"));
        Assert.StartsWith("UnFind", Ask("FindAttackTarget roads=1 share=100 margin=200"));
        // Against 15 men a margin of 200 percent asks for 45. The front house alone has 30, which
        // is why roads=1 found nothing, while two houses have 60. The rear is within three roads
        // but not needed.
        Ask("FindAttackTarget roads=3 share=100 margin=200\n    Find: March");
        // No time has passed, so each unit still stands at the house it came from: 9 is the front
        // and 6 the middle.
        Assert.Equal(
            [(9, 30), (6, 30)],
            _match.Logic.UnitList.Select(unit => (unit.GetPosition().X, unit.BattleProp.Health))
        );
        // They are on their way already.
        Assert.StartsWith("UnFind", Ask("FindAttackTarget roads=3 share=100 margin=200"));
    }

    [Fact]
    public void WhoLivesBehindPartnersAttacksAcrossTheirLand()
    {
        var side = _match.Side(3, group: 5);
        var partner = _match.Side(4, group: 5);
        var home = _match.Build(3, 9, "house", side, 30);
        var near = _match.Build(6, 9, "house", partner, 30);
        var far = _match.Build(9, 9, "house", partner, 30);
        var enemy = _match.Build(12, 9, "house", _foe, 15);
        _match.Road(home, near).Road(near, far).Road(far, enemy).Logic.Ready();
        // The enemy is three roads away and still found with roads=1, so the way through the
        // partner's houses does not use up the limit.
        var runner = new NodeRunner(_match, side, "FindAttackTarget roads=1 share=100");
        Assert.StartsWith("Find (12, 9)", runner.Ask(home));

        // With an enemy beside the own land, the others are too far away.
        var other = _match.Build(3, 12, "house", _foe, 60);
        _match.Road(home, other).Logic.Ready();
        Assert.StartsWith("UnFind", runner.Ask(home));
    }

    [Fact]
    public void ComputersJoinAPartnersAttackAlsoWithTheMenInHisBuildings()
    {
        var side = _match.Side(3, group: 5);
        var partner = _match.Side(4, group: 5);
        var home = _match.Build(3, 9, "house", side, 30);
        var front = _match.Build(6, 9, "house", partner, 30);
        var enemy = _match.Build(9, 9, "house", _foe, 45);
        _match.Road(home, front).Road(front, enemy).Logic.Ready();
        var runner = new NodeRunner(_match, side, "FindAttackTarget joint=1 share=100 margin=100\n    Find: March");
        // The 30 men at home cannot take 45 alone, and the partner has not moved yet.
        Assert.StartsWith("UnFind", runner.Ask(home));
        // The partner's own 30 men set off. Together with them the attack is worth joining, and
        // share=100 then empties the home.
        _match.Logic.GoTo(4, "6,9", "9,9", 1, null);
        Assert.StartsWith("Find (9, 9)", runner.Ask(home));
        Assert.Equal(0, home.BattleProp.Health);

        // Troops that came to help wait in the partner's building until they are sent on.
        foreach (var unit in _match.Logic.UnitList)
            unit.live = false;
        // The home is empty by now, so these 20 men of the side in the partner's house are all it
        // has against the 10 defenders. The last check shows that they were sent.
        front.BattleProp.GroupHealth.Append(new(side.id, 20));
        enemy.BattleProp.Health = 10;
        var alone = new NodeRunner(_match, side, "FindAttackTarget share=100\n    Find: March");
        Assert.StartsWith("Find (9, 9)", alone.Ask(home));
        Assert.Equal(0, front.BattleProp.GroupHealth.Total());
    }

    [Fact]
    public void AnEmptyBuildingIsWorthASkirmish()
    {
        // A margin in percent adds nothing to zero defenders, and the empty house must still be a
        // target.
        _enemy.BattleProp.Health = 0;
        Assert.StartsWith("Find (12, 3)", Ask("FindAttackTarget roads=1 margin=20 share=50"));
    }

    /// <summary>The first building on an army's way is attacked first, wherever the army goes.</summary>
    [Theory]
    [InlineData(25, "9,3", "")]
    [InlineData(40, "9,3", "middle")]
    [InlineData(40, "3,3", "middle")]
    [InlineData(60, "9,3", "middle rear")]
    [InlineData(90, "9,3", "")]
    public void AsManyNeighboursReinforceAnAttackedBuildingAsCanSaveIt(int attackers, string goal, string helpers)
    {
        // With 30 men in each house, 25 attackers are beaten by the front alone, 40 need the
        // middle too (60), and 60 need all three (90), as a tie does not save the house. Against
        // 90 even all are too few, so nobody is wasted.
        _enemy.BattleProp.Health = attackers;
        _match.Logic.GoTo(2, "12,3", goal, 1, null);
        Ask("FindThreat\n    Find: March");
        // No time passes after the order, so a house below its 30 men must have sent some.
        var sent = new[] { (_middle, "middle"), (_rear, "rear") }.Where(build => build.Item1.BattleProp.Health < 30);
        Assert.Equal(helpers, string.Join(' ', sent.Select(build => build.Item2)));
    }

    [Fact]
    public void NobodyPaysForAnUpgradeWhoseBuildingWouldThenFall()
    {
        Assert.Equal("Safe", Ask("UpgradeRisk"));
        // The first answer was Safe because the enemy was three roads away. With a road of its own
        // to the rear, 60 men stand next to a house that would have paid for an upgrade.
        _match.Road(_rear, _enemy).Logic.Ready();
        _enemy.BattleProp.Health = 60;
        Assert.Equal("Danger", Ask("UpgradeRisk"));
    }

    /// <summary>Not even far from the army, unless the building is full and would stop producing.</summary>
    [Fact]
    public void NobodyPaysForAnUpgradeWhileAnArmyIsComingThatTheCapitalCannotStand()
    {
        _side.baseBuild = _match.Build(6, 6, "camp", _side, 30);
        _match.Road(_side.baseBuild, _middle).Logic.Ready();
        // Half full, the rear would go on producing if it waited, so the exception for full
        // buildings does not apply yet.
        _rear.BattleProp.Health = _rear.Capacity / 2;
        _enemy.BattleProp.Health = 30;
        _match.Logic.GoTo(2, "12,3", "9,3", 1, null);
        Assert.Equal("Safe", Ask("UpgradeRisk"));
        // The boundary: 30 men in the capital stand against an army of 30, 29 do not.
        _side.baseBuild.BattleProp.Health = 29;
        Assert.Equal("Danger", Ask("UpgradeRisk"));
        _rear.BattleProp.Health = _rear.Capacity;
        Assert.Equal("Safe", Ask("UpgradeRisk"));
    }

    [Fact]
    public void ACapitalHelpsItsVillagesWhileTheRestCanHoldIt()
    {
        var capital = _match.Build(9, 6, "fort", _side, 60);
        _match.Road(capital, _front).Logic.Ready();
        // The other houses are emptied so that help can come from the capital alone, although the
        // question is put to the rear.
        _middle.BattleProp.Health = _rear.BattleProp.Health = 0;
        _enemy.BattleProp.Health = 45;
        _match.Logic.GoTo(2, "12,3", "9,3", 1, null);
        Assert.StartsWith("Find (9, 3)", Ask("FindThreat"));
        // The 45 are on their way and the enemy's house is filled anew. Against 100 more men the
        // capital must not give away its troops.
        _enemy.BattleProp.Health = 100;
        Assert.StartsWith("UnFind", Ask("FindThreat"));
    }

    [Fact]
    public void TheRearSuppliesTheFrontUntilItIsFull()
    {
        Assert.Equal("Find (9, 3)", Ask("FindFront"));
        // The 20 men on the road count for the front as if they had arrived, 30 + 20 = 50, so it
        // needs no more supplies.
        _middle.BattleProp.Health = 20;
        _match.Logic.GoTo(1, "6,3", "9,3", 1, null);
        Assert.Equal("UnFind -", Ask("FindFront"));
    }

    [Fact]
    public void AThreatenedCapitalKeepsItsTroops()
    {
        var capital = _match.Build(9, 6, "camp", _side, 40);
        _match.Road(capital, _front);
        // Now the capital is the one building with troops, so the answer depends on whether it may
        // send them.
        _front.BattleProp.Health = _middle.BattleProp.Health = _rear.BattleProp.Health = 0;
        _match.Logic.Ready();
        Assert.StartsWith("UnFind", Ask("FindAttackTarget roads=3 share=100"));
        // Turned neutral, the same house threatens nobody, and the capital may take it. With
        // garrison=1 it keeps its men even then.
        _enemy.MapProp.Identity = 0;
        _enemy.MapProp.Group = 0;
        Assert.StartsWith("Find (12, 3)", Ask("FindAttackTarget roads=3 share=100"));
        Assert.StartsWith("UnFind", Ask("FindAttackTarget roads=3 share=100 garrison=1"));
    }

    [Theory]
    [InlineData(600, "Stronger")]
    [InlineData(601, "Weaker")]
    public void TroopsAreComparedWithTheStrongestEnemy(int percent, string exit)
    {
        // The side has 90 men and the strongest enemy 15, which is exactly 600 percent. If the 5
        // men of this third player were added, it would be 450 and the first case would fail.
        _match.Build(9, 9, "house", _match.Side(3), 5);
        Assert.Equal(exit, Ask($"CompareTroops percent={percent}"));
    }

    [Fact]
    public void BadgesAndItemsAreBoughtAndItemsAreUsed()
    {
        Assert.Equal("Nothing; Nothing", Ask("BuyBadge\nBuyItem"));
        _side.gold = 100;
        _side.baseBuild = _rear;
        // The item on offer is the excluded one, so nothing is bought although there is gold.
        Assert.Equal("Nothing", Ask("BuyItem without=\"boostMorale\""));
        Assert.Equal("Done; Done", Ask("BuyBadge\nBuyItem"));
        // The front building gets the badge, and it is not one for towers.
        Assert.Equal((1, 0, 33), (_front.toolId, _rear.toolId, _side.account.itemList[0]));
        _match.Run(1000);
        // The single item is used by the first node, which leaves nothing for the second.
        Assert.Equal("Done; Nothing", Ask("UseItem\nUseItem"));
        _match.Run(2000);
        Assert.Contains(new[] { _rear, _middle, _front }, build => build.AbilityProp.BuffAbilityExtend.List.Count > 0);
        Assert.Equal(0, _side.account.itemList[0]);
    }

    [Fact]
    public void ASkillIsUsedWheneverItIsReady()
    {
        _side.baseBuild = _rear;
        var runner = new NodeRunner(_match, _side, "UseSkill");
        var cool = _match.Tables.GetDirect(_match.Tables.GetCharacter(_side.account.characterId)!.DirectId)!.CoolTime;
        // Run goes on until the given match time. Used at 200, the skill is ready again at cool +
        // 200, so cool is too early and cool + 400 is late enough.
        var answers = new[] { 200, cool, cool + 400 }.Select(time =>
        {
            _match.Run(time);
            // Whoever is full would gain nothing by faster production.
            _front.BattleProp.Health = 10;
            return runner.Ask(_rear);
        });
        Assert.Equal(["Done", "Nothing", "Done"], answers);
    }

    /// <param name="place">The wall shelters the attacked building; fire and ice lie before it, on the army's way.</param>
    [Theory]
    [InlineData("architect", 9)]
    [InlineData("pyromancer", 10)]
    [InlineData("winterWitch", 10)]
    public void ASkillAgainstAttackersIsKeptUntilTheyCome(string commander, int place)
    {
        _side.baseBuild = _rear;
        _side.account.characterId = _match.Tables.GetCharacterList().First(row => row.Key == commander).Id;
        // More than the 30 men in the front house, so the army that is sent below is a real
        // danger.
        _enemy.BattleProp.Health = 40;
        var runner = new NodeRunner(_match, _side, "UseSkill");
        Assert.Equal("Nothing", runner.Ask(_rear));
        _match.Logic.GoTo(2, "12,3", "9,3", 1, null);
        _match.Run(200);
        Assert.Equal("Done", runner.Ask(_rear));
        _match.Run(2000);
        // A wall shows as a buff on a building, fire and ice as an area on the map. Joining both
        // lists lets one check cover all three commanders and prove that nothing else was hit.
        var sheltered = _side.buildList.Where(build => build.AbilityProp.BuffAbilityExtend.List.Count > 0);
        var places = sheltered
            .Select(build => build.GetPosition())
            .Concat(_match.Logic.AreaList.Select(area => area.GetPosition()));
        Assert.Equal([new(place, 3)], places);
    }

    [Fact]
    public void ASkillIsKeptUntilItHasAValidTarget()
    {
        _side.baseBuild = _rear;
        _side.account.characterId = _match.Tables.GetCharacterList().First(row => row.Key == "spymaster").Id;
        // This skill finds no target in a camp, so it is kept. As soon as the building is a house,
        // the same runner uses it.
        _enemy.MapProp.Key = "camp";
        var runner = new NodeRunner(_match, _side, "UseSkill");
        Assert.Equal("Nothing", runner.Ask(_rear));
        _enemy.MapProp.Key = "house";
        Assert.Equal("Done", runner.Ask(_rear));
    }

    [Fact]
    public void AHeroIsRecruitedSentUnlessWoundedAndRevived()
    {
        _side.baseBuild = _rear;
        _side.account.heroMap = new()
        {
            [1] = new()
            {
                Id = 1,
                Level = 1,
                TrickIds = [],
            },
        };
        // One question does one step: this first one recruits the hero, and sending him takes
        // another.
        Assert.Equal("Done", Ask("LeadHero"));
        var hero = Assert.Single(_side.heroUnit);
        var healthy = hero.BattleProp.Health;
        // At half health he stays at home. With his health restored the same question sends him
        // off.
        hero.BattleProp.Health /= 2;
        Assert.Equal("Nothing", Ask("LeadHero"));
        hero.BattleProp.Health = healthy;
        Assert.Equal("Done", Ask("LeadHero"));
        // While he is moving there is nothing to do. After his death the next question starts his
        // revival.
        Assert.Equal((GameUnitStatus.Moving, "Nothing"), (hero.status, Ask("LeadHero")));
        hero.status = GameUnitStatus.Die;
        Assert.Equal("Done", Ask("LeadHero"));
        Assert.Equal(GameUnitStatus.Reviving, hero.status);
    }

    [Fact]
    public void PauseKeepsACooldownPerPlayer()
    {
        var runner = new NodeRunner(_match, _side, "Pause seconds=3");
        // Three seconds are 3000 milliseconds from the last Over, so 2999 still waits and 3000 is
        // over, which starts the next pause.
        Assert.Equal(["Over", "Wait", "Over"], new[] { 0, 2999, 3000 }.Select(time => runner.Ask(_rear, time)));
        // The first player's new pause has just begun at 3000. Under another id the same node is
        // over at once, so the pauses are kept apart.
        runner.Agent.id = 2;
        Assert.Equal("Over", runner.Ask(_rear, 3000));
    }
}
