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
        var agent = AddValueInput<AiInfo>("AiInfo");
        AddSearch(sources => Search(agent.Value!, sources));
        AddValueOutput("Pre", () => _share / 100f);
    }

    private GameBuild? Search(AiInfo agent, List<GameBuild> sources)
    {
        GameBuild? best = null;
        var (bestScore, near, seen) = (int.MaxValue, new List<GameBuild>(), new HashSet<GameBuild>());
        foreach (var own in agent.list)
        foreach (var prey in ((GameBuild)own).Builds)
        {
            if (own.IsPartner(prey) || !seen.Add(prey)) continue;
            var force = ForceAgainst(prey) * _margin / 100;
            var score = force - Worth(prey);
            if (score >= bestScore) continue;
            near.Clear();
            FindNear(prey, agent.player.GetIdentity(), _roads, near);
            if (near.Sum(build => build.BattleProp.Health) * _share / 100 < force) continue;
            (best, bestScore) = (prey, score);
            sources.Clear();
            sources.AddRange(near);
        }
        // Only as many as it takes set out: those who stand nearest.
        if (best is not null)
        {
            var (force, count) = (ForceAgainst(best) * _margin / 100, 0);
            while (force > 0 && count < sources.Count) force -= sources[count++].BattleProp.Health * _share / 100;
            sources.RemoveRange(count, sources.Count - count);
        }
        return best;
    }

    /// <summary>In troops. Whoever loses his seat is beaten.</summary>
    private static int Worth(GameBuild build) => build.ParentKey == "base" && build.GetIdentity() != 0 ? 150 : build.AbilityProp.Attr.RecoveryValue * 20 + 10 * build.ParentLevel;
}

/// <summary>An own building against which more enemies march than it holds, with the neighbours that can still help.</summary>
public sealed class FindThreat : TogetherNode
{
    protected internal override void RegisterPorts()
    {
        var (agent, core) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<global::Core.Core>("Core"));
        AddSearch(sources => Search(agent.Value!, core.Value!.GetModule<GameLogicModule>()!, sources));
    }

    private static GameBuild? Search(AiInfo agent, GameLogicModule logic, List<GameBuild> sources)
    {
        var coming = new OrderedDictionary<GameBuild, int>();
        foreach (var unit in logic.UnitList)
        {
            if (!unit.live || unit.MoveProp.Plan is not [.., var end] || !agent.player.IsEnemy(unit)) continue;
            if (logic.FindBuild(end) is { } goal && goal.GetAccountId() == agent.id) coming[goal] = coming.GetValueOrDefault(goal) + unit.BattleProp.Health;
        }
        foreach (var (build, force) in coming)
        {
            if (force < ForceAgainst(build)) continue;
            FindNear(build, agent.player.GetIdentity(), 1, sources);
            sources.RemoveAll(coming.ContainsKey);
            if (sources.Count > 0) return build;
        }
        return null;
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
