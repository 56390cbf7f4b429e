/*
 * Runs short node scripts for one side against the real rules and checks both the answers and the
 * state left in the match. The constructor gives the side a house with 40 troops and a road to a
 * foe's house with 10. NodeRunner takes the steps as text, where an indented block belongs to the
 * exit named above it, and its Ask returns the outcome as text. Tests that add buildings or roads
 * call Ready again before asking.
 */
namespace Hexmarch.Tests;

using global::Game.Basics;

/// <summary>Nodes that move troops and machines, run against the real rules.</summary>
public class CommandNodeTests
{
    private readonly Match _match = new(content: true, map: map => map.CardList = [1, 2, 3]);
    private readonly GamePlayer _side;
    private readonly GamePlayer _partner;
    private readonly GamePlayer _foe;
    private readonly GameBuild _home;
    private readonly GameBuild _target;

    public CommandNodeTests()
    {
        _side = _match.Side(1, group: 1);
        _partner = _match.Side(2, group: 1);
        _foe = _match.Side(3, group: 2);
        _home = _match.Build(5, 5, "house", _side, 40);
        _target = _match.Build(9, 5, "house", _foe, 10);
        _match.Road(_home, _target);
        _match.Logic.Ready();
    }

    /// <summary>
    /// Each call builds a new runner, so a test that depends on a cooldown between calls has to
    /// keep a runner of its own.
    /// </summary>
    private string Ask(string steps, GameBuild build, int time = 0) =>
        new NodeRunner(_match, _side, steps).Ask(build, time);

    [Fact]
    public void CommandsTakeEffectAtOnceAndTheFlowGoesOn()
    {
        Ask(
            "FindFight\n    Find:\n        Move Pre=0.5\n        AttackTarget Pre=0.5\n        LevelUp Type=\"flat\"\n        LevelUp Type=\"mansion\"",
            _home
        );
        // Half of 40 march first, then half of the 20 left, which leaves 10 in the house.
        Assert.Equal([20, 10], _match.Logic.UnitList.Select(unit => unit.BattleProp.Health));
        // Ten troops are too few for a flat. Commands for another side's building are refused.
        Assert.Equal(("house", 10), (_home.MapProp.Key, _home.BattleProp.Health));
        Ask("ChangeType Type=\"guard\"\nPowerUpdate\nMoveMachine Target=none", _target);
        Assert.Equal("house", _target.MapProp.Key);
        // Exactly the price is enough, and paying it leaves 0 troops.
        _home.BattleProp.Health = _match.Price("guard");
        Ask("ChangeType Type=\"guard\"", _home);
        Assert.Equal(("guard", 0), (_home.MapProp.Key, _home.BattleProp.Health));
    }

    [Fact]
    public void ANewLevelSelectsACard()
    {
        const string Steps = "CheckLevelUpCard\n    CanLevelUp: ExecuteLevelUpCard";
        Assert.StartsWith("CannotLevelUp", Ask(Steps, _home));
        _side.level = 1;
        Assert.StartsWith("CanLevelUp", Ask(Steps, _home));
        Assert.Single(_side.account.cardList);
        // One level allows one card: with the card taken, the same question is refused again.
        Assert.StartsWith("CannotLevelUp", Ask(Steps, _home));
    }

    [Fact]
    public void AMachineTargetsTheFirstEnemyThatItsTypeCanReach()
    {
        // yard - shipyard(own) - camp(foe); yard - ruin(foe); yard - harbour of the foe
        var yard = _match.Build(20, 20, "machine", _side);
        GameBuild ship = _match.Build(24, 20, "shipyard", _side);
        GameBuild camp = _match.Build(24, 24, "house", _foe);
        GameBuild ruin = _match.Build(20, 24, "house", _foe);
        GameBuild dock = _match.Build(20, 16, "shipyard", _foe);
        // A destroyed building is no target, so the ruin is not the answer below although a road
        // leads to it.
        ruin.status = GameBuildStatus.Destroy;
        _match.Road(yard, ship).Road(ship, camp).Road(yard, ruin).Road(yard, dock);
        _match.Logic.Ready();
        Assert.Equal("UnFind -", Ask("Machine", yard));
        Assert.Equal("UnFind (24, 24)", Ask("Machine", ship));
        // With this type the camp is found through the side's own shipyard. With the next one it
        // is the harbour, one road away.
        yard.AbilityProp.AttrAbility["machineType"] = 3;
        Assert.Equal("Find (24, 24)", Ask("Machine", yard));
        yard.AbilityProp.AttrAbility["machineType"] = 2;
        Assert.Equal("Find (20, 16)", Ask("Machine", yard));
        Assert.Equal("UnFind -", Ask("Machine", camp));
    }

    [Theory]
    [InlineData("machine", "Find (9, 5)")]
    [InlineData("shipyard", "UnFind -")]
    [InlineData("hangar", "Find (9, 5)")]
    [InlineData("house", "UnFind -")]
    public void MachineTargetCheckDrawsAReachableEnemy(string key, string found)
    {
        var yard = _match.Build(5, 9, key, _side);
        // Without a road the shipyard has no way to the foe, while the other buildings are linked
        // to it through the home house.
        if (key != "shipyard")
            _match.Road(_home, yard);
        _match.Logic.Ready();
        var runner = new NodeRunner(_match, _side, "MachineTargetCheck");
        Assert.Contains(
            found,
            Enumerable
                .Range(1, 20)
                .Select(frame =>
                {
                    // The draw may differ from frame to frame, so 20 frames are tried and one
                    // matching answer is enough.
                    _match.Frames.AdvanceFrameDirectly(frame, []);
                    return runner.Ask(yard);
                })
        );
    }

    [Fact]
    public void MoveCheckRequiresEnoughTroopsAndAnExpiredCooldown()
    {
        const string Check = "MoveCheck min=20 time=5 checkInfos=1:30,2:60 Target=none";
        var runner = new NodeRunner(_match, _side, "FindFight\n    Find: MoveCheck min=20 time=5 checkInfos=1:30,2:60");
        _home.AbilityProp.Level = 1;
        string At(int time, int troops)
        {
            _home.BattleProp.Health = troops;
            return runner.Ask(_home, time).Split("; ")[^1];
        }
        Assert.Equal("Fail", At(0, 19));
        Assert.Equal("Fail", At(0, 29));
        Assert.Equal("Success", At(0, 30));
        Assert.Equal("Fail", At(4999, 30));
        // Level 5 has no entry of its own and uses the one for 2, so 60 troops are needed. The
        // failure with 59 does not start the cooldown, or the next call at the same time would
        // fail too.
        _home.AbilityProp.Level = 5;
        Assert.Equal("Fail", At(5000, 59));
        Assert.Equal("Success", At(5000, 60));

        Assert.Equal("Empty", Ask(Check, _home));
        Assert.Equal("Fail", Ask("MoveCheck min=0 Target=Build", _home));
        var yard = _match.Build(20, 20, "machine", _side);
        yard.build = true;
        Assert.Equal("Machine", Ask(Check, yard));
    }

    [Fact]
    public void TheShareDependsOnTheOwnerAndPartnersBuildingsAreNotEntered()
    {
        var ally = _match.Build(5, 9, "house", _partner);
        _match.Road(_home, ally);
        _match.Logic.Ready();
        const string Steps = "MoveCheck min=0 checkInfos=1:0 Target=Target\nMoveRelationCheck Partner=0.3 Enemy=0.8";
        string Towards(GameBuild target)
        {
            // All three exits of FindHelp lead to the same steps, so these run whichever one it
            // takes.
            var runner = new NodeRunner(
                _match,
                _side,
                "FindHelp\n    Find, UnFind, OtherTarget:\n"
                    + string.Join('\n', Steps.Split('\n').Select(step => $"        {step}"))
            );
            // With the agent's list empty and a single entry in Builds, the given target is the
            // one left to choose.
            runner.Agent.list.Clear();
            _home.Builds.Clear();
            _home.Builds.Add(target);
            return runner.Ask(_home).Split("; ", 2)[1];
        }
        Assert.Equal("Success; Out (9, 5) 0.8", Towards(_target));
        // MoveCheck turns down a partner's standing house even though it asks for no troops. Once
        // the house is destroyed, as below, the check succeeds.
        Assert.Equal("Empty; Out (5, 9) 0.8", Towards(ally));
        Assert.Equal("Success; Out (5, 5) 0.3", Towards(_home));
        ally.status = GameBuildStatus.Destroy;
        Assert.Equal("Success; Out (5, 9) 0.8", Towards(ally));
    }
}
