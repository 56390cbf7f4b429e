namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Looks for a building to which several own ones send troops at the same time.</summary>
public abstract class TogetherNode : FlowNode
{
    private GameBuild? _target;
    private readonly List<GameBuild> _sources = [];

    protected void AddSearch(Func<List<GameBuild>, GameBuild?> search)
    {
        var (find, unFind) = (AddFlowOutput("Find"), AddFlowOutput("UnFind"));
        AddValueOutput("Target", () => _target);
        AddValueOutput("Sources", () => _sources);
        AddFlowInput(() =>
        {
            _sources.Clear();
            _target = search(_sources);
            (_target is null ? unFind : find).Call();
        });
    }

    protected static bool IsStanding(GameBuild build) => build.status != GameBuildStatus.Destroy;

    /// <summary>The troops that it takes to take a building: all who stand in it, and its walls make each count more.</summary>
    protected static int ForceAgainst(GameBuild build) =>
        (build.BattleProp.Health + build.BattleProp.GroupHealth.Total() + Math.Max(0, build.BattleProp.ShieldHealth)) * (100 + build.AbilityProp.Attr.Defense) / 100 + 1;

    /// <summary>A handful of troops changes nothing and leaves its building empty. A seat keeps its troops while enemies stand next door or behind the next building.</summary>
    protected static bool CanSpare(GameBuild build) => build.BattleProp.Health >= 8 && 4 * build.BattleProp.Health >= build.BattleProp.AllHealth
        && !(build.ParentKey == "base" && BuildingNode.IsThreatened(build));

    /// <summary>How many of these sides' troops march to each building.</summary>
    internal static OrderedDictionary<GameBuild, int> OnTheWay(global::Core.Core core, Func<GameUnit, bool> isMeant)
    {
        var logic = core.GetModule<GameLogicModule>()!;
        var troops = new OrderedDictionary<GameBuild, int>();
        foreach (var unit in logic.UnitList)
            if (unit.live && unit.MoveProp.Plan is [.., var end] && isMeant(unit) && logic.FindBuild(end) is { } goal)
                troops[goal] = troops.GetValueOrDefault(goal) + unit.BattleProp.Health;
        return troops;
    }

    /// <summary>Own buildings at most so many roads away, the way leading through own land.</summary>
    protected static void FindNear(GameBuild target, int identity, int roads, List<GameBuild> near)
    {
        var from = 0;
        Add(target);
        for (var road = 1; road < roads; road++)
            for (var end = near.Count; from < end; from++) Add(near[from]);

        void Add(GameBuild at)
        {
            foreach (var next in at.Builds)
                if (next != target && next.GetIdentity() == identity && IsStanding(next) && !near.Contains(next)) near.Add(next);
        }
    }
}

/// <summary>The land next door that is worth most for what it costs, if those who stand near can take it together.</summary>
public sealed class FindPrey : TogetherNode
{
    /// <summary>How many roads away those may stand who join in.</summary>
    public int _roads = 2;
    /// <summary>The force that sets out, in percent of what it takes.</summary>
    public int _margin = 130;
    /// <summary>The share of its troops that each sends, in percent.</summary>
    public int _share = 80;

    protected internal override void RegisterPorts()
    {
        var (agent, core) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<global::Core.Core>("Core"));
        AddSearch(sources => Search(agent.Value!, OnTheWay(core.Value!, agent.Value!.player.IsPartner), sources));
        AddValueOutput("Pre", () => _share / 100f);
    }

    private GameBuild? Search(AiInfo agent, OrderedDictionary<GameBuild, int> onTheWay, List<GameBuild> sources)
    {
        GameBuild? best = null;
        var (bestForce, bestScore, near, seen) = (0, int.MaxValue, new List<GameBuild>(), new HashSet<GameBuild>());
        foreach (var own in agent.list)
        foreach (var prey in ((GameBuild)own).Builds)
        {
            if (own.IsPartner(prey) || !seen.Add(prey)) continue;
            var force = ForceAgainst(prey) * _margin / 100 - onTheWay.GetValueOrDefault(prey);
            var score = force - Worth(prey);
            if (force < 1 || score >= bestScore) continue;
            near.Clear();
            FindNear(prey, agent.player.GetIdentity(), _roads, near);
            near.RemoveAll(build => !CanSpare(build));
            if (near.Sum(Sent) < force || force > Worth(prey) && !near.TrueForAll(IsNearlyFull)) continue;
            (best, bestForce, bestScore) = (prey, force, score);
            sources.Clear();
            sources.AddRange(near);
        }
        // Only as many as it takes set out: those who stand nearest.
        var count = 0;
        for (; bestForce > 0 && count < sources.Count; count++) bestForce -= Sent(sources[count]);
        sources.RemoveRange(count, sources.Count - count);
        return best;
    }

    private int Sent(GameBuild build) => build.BattleProp.Health * _share / 100;

    /// <summary>Troops that would find no room tomorrow cost nothing today.</summary>
    private static bool IsNearlyFull(GameBuild build) => 5 * build.BattleProp.Health >= 4 * build.BattleProp.AllHealth;

    /// <summary>In troops: what grows there in a minute, and twice that where an enemy does not have it any more. Whoever loses his seat is beaten.</summary>
    private static int Worth(GameBuild build)
    {
        var attr = build.AbilityProp.Attr;
        var (growth, isOwned) = (attr.RecoverySpeed > 0 ? attr.RecoveryValue * 60000 / attr.RecoverySpeed : 0, build.GetIdentity() != 0);
        return growth * (isOwned ? 2 : 1) + (attr.MachineType > 0 ? 15 : 10) + (isOwned && build.ParentKey == "base" ? 200 : 0);
    }
}

/// <summary>An own building against which more enemies march than it holds, with the neighbours that can still help.</summary>
public sealed class FindThreat : TogetherNode
{
    protected internal override void RegisterPorts()
    {
        var (agent, core) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<global::Core.Core>("Core"));
        AddSearch(sources => Search(agent.Value!, OnTheWay(core.Value!, agent.Value!.player.IsEnemy), sources));
    }

    private static GameBuild? Search(AiInfo agent, OrderedDictionary<GameBuild, int> onTheWay, List<GameBuild> sources)
    {
        foreach (var (build, force) in onTheWay)
        {
            if (build.GetAccountId() != agent.id || force < ForceAgainst(build)) continue;
            FindNear(build, agent.player.GetIdentity(), 1, sources);
            sources.RemoveAll(helper => onTheWay.ContainsKey(helper) || !CanSpare(helper));
            if (sources.Count > 0) return build;
        }
        return null;
    }
}

/// <summary>The next own building at the front that has room for more, counted in roads through own land.</summary>
public sealed class FindFront : BuildingNode
{
    private GameBuild? _target;

    protected internal override void RegisterPorts()
    {
        AddBuildingInputs();
        var core = AddValueInput<global::Core.Core>("Core");
        var (find, unFind) = (AddFlowOutput("Find"), AddFlowOutput("UnFind"));
        AddBuildingOutputs();
        AddValueOutput("Target", () => _target);
        AddFlowInput(() =>
        {
            var onTheWay = TogetherNode.OnTheWay(core.Value!, Agent.player.IsSelf);
            List<GameBuild> seen = [Build];
            _target = null;
            for (var i = 0; i < seen.Count && _target is null; i++)
            {
                if (i > 0 && HasEnemy(seen[i]) && seen[i].BattleProp.Health + onTheWay.GetValueOrDefault(seen[i]) < seen[i].BattleProp.AllHealth) _target = seen[i];
                foreach (var next in seen[i].Builds)
                    if (next.GetIdentity() == Build.GetIdentity() && !seen.Contains(next)) seen.Add(next);
            }
            (_target is null ? unFind : find).Call();
        });
    }
}

/// <summary>Several buildings send the same share of their troops.</summary>
public sealed class MoreMove : CommandNode
{
    private ValueInput<List<GameBuild>> _sources = null!;

    protected override GameAction Code => GameAction.MoreMove;
    protected override bool MakesSense => _sources.Value is { Count: > 0 };

    protected internal override void RegisterPorts()
    {
        AddAgent();
        _sources = AddArgument<List<GameBuild>>("Sources");
        AddArgument<GameBuild>("Target");
        AddCore();
        AddArgument<float>("Pre");
        AddCommand();
    }
}
