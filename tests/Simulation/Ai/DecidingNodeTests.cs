/*
 * Checks what a node of a computer's graph answers for one building in a situation built by hand.
 * Middle sets a building of _side at (10, 10) and surrounds it by neighbours written as short
 * codes, Think makes a runner from the text of a graph, and its Ask gives back the exits taken and
 * the values found as one string. The constructor puts _side and _partner into one group and _foe
 * into another, which decides who counts as friend. A few tests go further and let time run until
 * troops have marched or buildings have changed.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Core.Defines;
using global::Game.Basics;

/// <summary>The decisions of single nodes on a small map.</summary>
public class DecidingNodeTests
{
    private readonly Match _match = new(content: true);
    private readonly GamePlayer _side;
    private readonly GamePlayer _partner;
    private readonly GamePlayer _foe;

    public DecidingNodeTests()
    {
        _side = _match.Side(1, group: 1);
        _partner = _match.Side(2, group: 1);
        _foe = _match.Side(3, group: 2);
    }

    /// <summary>
    /// A central building and its neighbours in order: "Z10" is neutral with 10 troops, "F" is an enemy's, "P" a
    /// partner's and "O" an own one.
    /// </summary>
    private GameBuild Middle(string key, int troops, params string[] neighbours)
    {
        var middle = _match.Build(10, 10, key, _side, troops);
        // On a ring around it, two cells apart from each other.
        (int X, int Y)[] ring = [(13, 10), (10, 13), (7, 10), (10, 7), (10, 2)];
        // The ring has five places, so a sixth neighbour would throw. The first four are 3 cells
        // from the middle and the fifth, (10, 2), is 8 cells away, which is how a test gets a
        // distant neighbour.
        foreach (var (i, what) in neighbours.Index())
        {
            // The first character picks the owner, and whatever is not F, P or O is neutral. The
            // rest is the number of troops, so "Z10" becomes a house without owner that holds 10.
            var owner = what[0] switch
            {
                'F' => _foe,
                'P' => _partner,
                'O' => _side,
                _ => null,
            };
            var build = _match.Build(ring[i].X, ring[i].Y, "house", owner, int.Parse(what[1..]));
            _match.Road(middle, build);
        }
        // Called once all buildings and roads of the middle are in place. Tests that add more of
        // them afterwards call it again before they ask.
        _match.Logic.Ready();
        return middle;
    }

    private NodeRunner Think(string steps, int brain = 50) => new(_match, _side, steps, brain);

    /// <summary>
    /// 0 and 100 are the ends of the chance, so luck cannot decide whether Trance or a numbered
    /// exit comes out. One runner is asked twice.
    /// </summary>
    [Theory]
    [InlineData(0, "Trance Trance")]
    [InlineData(100, "1 2")]
    public void BrainTakesANumberedExitByChance(int brain, string exits)
    {
        var middle = Middle("house", 10);
        var runner = Think($"Brain brain={brain}");
        Assert.Equal(exits, $"{runner.Ask(middle)} {runner.Ask(middle)}");
    }

    /// <summary>
    /// The numbers after the role are the neighbours, those of the own group, the rest, and the
    /// part of the rest that is free to expand into. F10 P10 F10 Z10 gives 4 1 3 1. For a machine
    /// the last number stays 0 even beside a neutral house.
    /// </summary>
    [Theory]
    [InlineData("house", "Support 0 0 0 0")]
    [InlineData("house", "Support 2 2 0 0", "P10", "O10")]
    [InlineData("house", "Attack 2 1 1 0", "F10", "P10")]
    [InlineData("house", "Expansion 4 1 3 1", "F10", "P10", "F10", "Z10")]
    [InlineData("house", "Defense 2 0 2 0", "F10", "F10")]
    [InlineData("machine", "Attack 1 0 1 0", "Z10")]
    public void ABuildingsRoleFollowsFromItsNeighbours(string key, string role, params string[] neighbours) =>
        Assert.Equal(role, Think("Decision").Ask(Middle(key, 10, neighbours)));

    [Fact]
    public void DistantNeutralsAreIgnoredAndARuinExpandsIntoEnemies()
    {
        // As the fifth neighbour, Z10 lands on the distant place. It is counted among the 5 and
        // the 2, but the last number stays 0, so the role is not Expansion.
        var middle = Middle("house", 10, "F10", "P10", "P10", "P10", "Z10");
        var runner = Think("Decision time=2 expansionTime=3");
        Assert.Equal("Defense 5 3 2 0", runner.Ask(middle));
        // As a ruin the building counts its enemy neighbour as a place to expand into, which
        // raises the last number from 0 to 1.
        middle.status = GameBuildStatus.Destroy;
        Assert.Equal("Expansion 5 3 2 1", runner.Ask(middle, 2000));
        // Times are in milliseconds. The answer at 2000 was Expansion, so expansionTime=3 holds
        // until 2000 + 3000 = 5000: at 4999 the node rests, at 5000 it decides again.
        Assert.Equal("Rest 5 3 2 1", runner.Ask(middle, 4999));
        Assert.Equal("Expansion 5 3 2 1", runner.Ask(middle, 5000));
    }

    [Fact]
    public void AFinishedMachineHasNoDecisionCooldown()
    {
        var yard = Middle("machine", 10, "F10");
        yard.build = true;
        var runner = Think("Decision");
        Assert.Equal("Machine 0 0 0 0", runner.Ask(yard));
        // Asked again at the same time: a cooldown would give Rest here.
        Assert.Equal("Machine 0 0 0 0", runner.Ask(yard));

        // Every call draws once, whichever exit it takes.
        yard.build = false;
        runner.Ask(yard);
        // Three questions were asked, so a second generator with the same seed has to be three
        // draws along to give the same next number. One draw more or less in the node would shift
        // all later random choices of the graph.
        var same = new SeededRandom(5);
        for (var i = 0; i < 3; i++)
            same.Next(0, 100);
        Assert.Equal(same.Next(), runner.FrameRandom.Next());
    }

    [Theory]
    // Given: the node, the building and how many troops it has more than the chosen kind costs.
    [InlineData("Attack", "camp", -1, "Wait fort")]
    [InlineData("Attack", "camp", 0, "LevelUp fort")]
    [InlineData("Attack", "flat", 0, "LevelUp ground")]
    [InlineData("Attack", "watch", 0, "LevelUp arrow")]
    [InlineData("Attack", "base", 50, "Fight -")]
    [InlineData("Attack", "castle", 5, "PowerUp -")]
    [InlineData("Attack", "bigTower", 50, "Fight -")]
    [InlineData("Support", "flat", 0, "LevelUp mansion")]
    [InlineData("Support", "bigBase", 50, "FindHelp -")]
    [InlineData("Support", "guard", 1, "ChangeType -")]
    [InlineData("Support", "train", 50, "Wait -")]
    [InlineData("Support type=house", "train", 0, "LevelUp house")]
    [InlineData("Support type=hose", "train", 10, "Wait hose")]
    [InlineData("LevelUpCheck", "house", 0, "LevelUp flat")]
    [InlineData("LevelUpCheck level1=51", "house", 99, "Fail -")]
    [InlineData("LevelUpCheck level2=51", "flat", 99, "Fail -")]
    [InlineData("LevelUpCheck", "castle", 0, "PowerUp -")]
    [InlineData("LevelUpCheck level3=51", "castle", 99, "Fail -")]
    [InlineData("ChangeTypeCheck", "flat", 0, "Success guard")]
    [InlineData("LevelUpCheck num=5", "house", -1, "Fail flat")]
    [InlineData("ChangeTypeCheck", "flat", -1, "Fail guard")]
    [InlineData("ChangeTypeCheck num=1", "flat", -1, "Success guard")]
    [InlineData("ChangeTypeCheck", "arrow", 0, "Success house")]
    [InlineData("ChangeTypeCheck", "castle", 99, "Fail -")]
    [InlineData("PowerUpdateCheck", "castle", 0, "Success")]
    [InlineData("PowerUpdateCheck", "fort", 90, "Fail")]
    public void UpgradeNodesChooseByRoleTypeAndTroops(string node, string key, int more, string choice)
    {
        // The last word of the expected answer is the kind whose price sets the troops. "Wait
        // fort" with -1 puts one man less than a fort costs into the building.
        var chosen = choice.Split(' ')[^1];
        // "-", "Success", "Fail" and the misspelt "hose" are no kinds in the tables. Their price
        // is 0, and the given number is then the whole garrison.
        var price = _match.Tables.Has<BuildDefine>(chosen) ? _match.Price(chosen) : 0;
        Assert.Equal(choice, Think(node).Ask(Middle(key, price + more)));
        // The unknown key makes the tables log an error, which has to be announced as expected.
        // "house" does not contain "hose", so the other cases are not touched.
        if (node.Contains("hose"))
            Errors.Expect("key=\"hose\" NOT FOUND");
    }

    [Fact]
    public void AStrengthenedBuildingIsReadyToFight()
    {
        var castle = Middle("castle", 60);
        // Already strengthened, the castle fights or looks for help, where a plain castle would
        // take the PowerUp exit.
        castle.strengthenId = 1;
        Assert.Equal("Fight -; FindHelp -; Fail", Think("Attack\nSupport\nPowerUpdateCheck").Ask(castle));
    }

    /// <summary>
    /// The answer has one part per node, as in "Attack 2 1 1 0; ChangeType -", and the second part
    /// is compared. Brains of 99 and 101 still level up, so 100 is a special case and not a
    /// threshold. One or three enemies beside the partner cause the change, two do not, and a watch
    /// stays a tower.
    /// </summary>
    [Theory]
    [InlineData("flat", 100, "ChangeType -", "P10", "F10")]
    [InlineData("flat", 99, "LevelUp mansion", "P10", "F10")]
    [InlineData("flat", 101, "LevelUp mansion", "P10", "F10")]
    [InlineData("watch", 100, "LevelUp bunker", "P10", "F10")]
    [InlineData("flat", 100, "LevelUp mansion", "P10", "F10", "F10")]
    [InlineData("flat", 100, "ChangeType -", "P10", "F10", "F10", "F10")]
    public void OnlyBrain100ConvertsAnExposedBarracksToATower(
        string key,
        int brain,
        string choice,
        params string[] neighbours
    ) =>
        Assert.Equal(
            choice,
            Think("Decision\n    Attack, Defense: Defense", brain).Ask(Middle(key, 50, neighbours)).Split("; ")[1]
        );

    /// <summary>
    /// An answer names the exit, the target's place and a number. For FindNearestEnemy that number
    /// is the distance, 13 - 10 = 3, or float.MaxValue if there is no enemy. For FindWeak, 59
    /// against 10 leaves 49 more, which is enough for more=48 but not for the default. An empty
    /// answer means that no exit was taken.
    /// </summary>
    [Theory]
    [InlineData("Expansion", "camp", 40, "Find (13, 10) 0.35", "Z10")]
    [InlineData("Expansion", "camp", 40, "UnFind (10, 13) 0", "Z40", "F5")]
    [InlineData("Expansion", "camp", 40, "Find (13, 10) 0.85", "Z30", "Z10")]
    [InlineData("Expansion thorough=1", "camp", 40, "Find (10, 13) 0.35", "Z30", "Z10")]
    [InlineData("Expansion", "camp", 40, "UnFind (10, 7) 0", "P50", "P50", "P50", "P50", "Z5")]
    [InlineData(
        "Expansion",
        "base",
        100,
        "Find (13, 10) 0.5; Find (10, 13) 0.914; UnFind (7, 10) 0.914",
        "Z30",
        "Z50",
        "Z40"
    )]
    [InlineData("FindFight", "camp", 20, "Find (10, 13) 1", "P5", "F10")]
    [InlineData("FindFight", "camp", 20, "UnFind (13, 10) 0", "F30")]
    [InlineData("FindFight", "camp", 80, "Find (13, 10) 0.5", "F90")]
    [InlineData("FindWeak", "camp", 59, "UnFind (13, 10) 0", "F10")]
    [InlineData("FindWeak more=48", "camp", 59, "Find (13, 10) 1", "F10")]
    [InlineData("FindNearestEnemy", "camp", 20, "Find (13, 10) 3", "F9", "F9")]
    [InlineData("FindNearestEnemy", "camp", 20, "UnFind - 340282300000000000000000000000000000000", "P5")]
    [InlineData("FindHelp", "camp", 20, "OtherTarget -")]
    [InlineData("FindHelp", "camp", 20, "Find (13, 10)", "O9")]
    [InlineData("FindHelp", "camp", 20, "UnFind -", "O9", "P9")]
    [InlineData("FindHelpSimple", "camp", 20, "Find (13, 10)", "F9")]
    [InlineData("FindHelpSimple", "camp", 20, "OtherTarget -", "F9", "P9")]
    [InlineData("FindOwnerless", "camp", 20, "")]
    public void TroopsFindATarget(string node, string key, int troops, string found, params string[] neighbours) =>
        Assert.Equal(found, Think(node).Ask(Middle(key, troops, neighbours)));

    [Theory]
    [InlineData("watch", 20)]
    [InlineData("camp", 20)]
    public void AThoroughBuildingSendsEnoughToTakeWhatIsFree(string key, int troops)
    {
        var middle = _match.Build(10, 10, "castle", _side, troops: 100);
        var free = _match.Build(16, 10, key, troops: troops);
        _match.Road(middle, free).Logic.Ready();
        // The indented step sends the troops off as soon as a target is found, so the node's own
        // choice of how many to send is what gets tested.
        Assert.StartsWith("Find ", Think("Expansion thorough=1\n    Find: Move").Ask(middle));
        // Run goes on until second 30, which leaves time for the march over 6 cells and for the
        // fight.
        _match.Run(30000);
        Assert.True(_side.IsSelf(free), $"{free.BattleProp.Health} are left");
    }

    [Fact]
    public void AComputerIsNoHumanPartner()
    {
        var middle = Middle("camp", 40);
        // The side's own flag must not matter: as long as the partner is human, he is found. After
        // he becomes a computer, the same question fails.
        _side.ai = true;
        Assert.Equal("Find", Think("HumanPartner").Ask(middle));
        _partner.ai = true;
        Assert.Equal("UnFind", Think("HumanPartner").Ask(middle));
    }

    [Fact]
    public void HelpGoesToCapitalsAndRuinsFirstThenToTheNearestFront()
    {
        var middle = Middle("house", 20, "O9", "O9");
        GameBuild far = _match.Build(20, 10, "house", _side);
        GameBuild near = _match.Build(15, 13, "house", _side);
        GameBuild capital = _match.Build(30, 10, "base", _side);
        // Each of the three gets an enemy neighbour and so becomes a front. No road joins them to
        // the middle, so the distance between the places decides: about 5.8 cells to near, 10 to
        // far and 20 to capital.
        foreach (var front in new[] { far, near, capital })
            _match.Road(front, _match.Build(front.GetPosition().X, 20, "house", _foe));
        _match.Logic.Ready();
        Assert.Equal("Find (30, 10); Find (30, 10)", Think("FindHelp\nFindHelpSimple").Ask(middle));
        // The near house is now a ruin and is preferred to the capital that won before.
        near.status = GameBuildStatus.Destroy;
        Assert.Equal("Find (15, 13)", Think("FindHelp").Ask(middle));
        near.status = GameBuildStatus.Open;
        // With another key the building no longer ranks as a capital, and the ruin is open again,
        // so plain distance decides among the three fronts.
        capital.MapProp.Key = "camp";
        Assert.Equal("Find (15, 13)", Think("FindHelp").Ask(middle));
    }

    /// <summary>Else a captured altar became what the building before it has become.</summary>
    [Fact]
    public void OnlyWhatHasAnotherFormIsUpgraded()
    {
        // The module has to be registered and known to the logic before MakeAi creates a side that
        // is played by it.
        var computers = _match.Core.RegisterModule(new GameAiModule());
        computers.Restart();
        _match.Logic.SetAiModule(computers);
        var side = _match.Logic.MakeAi(4, 4, 100, AiMode.Hell);
        GameBuild[] builds =
        [
            _match.Build(3, 3, "castle", side, troops: 40),
            _match.Build(6, 3, "house", side, troops: 50),
            _match.Build(9, 3, "jt", side, troops: 50),
        ];
        _match.Road(builds[0], builds[1]).Road(builds[1], builds[2]).Logic.Ready();
        _match.Run(20_000);
        // Shows that the computer did upgrade within the 20 seconds. Without this, an idle
        // computer would also leave "jt" unchanged.
        Assert.NotEqual("house", builds[1].MapProp.Key);
        Assert.Equal("jt", builds[2].MapProp.Key);
    }
}
