namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;
using Kiv;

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

    /// <summary>The troops that it takes to take a building: its walls make each defender count more.</summary>
    protected static int ForceAgainst(GameBuild build, int seconds = 0)
    {
        var troops = build.BattleProp;
        // Only what belongs to somebody grows, and only as long as there is room.
        var grown =
            build.GetIdentity() == 0
                ? 0
                : Math.Min(Growth(build) * seconds / 60, Math.Max(0, troops.AllHealth - troops.Health));
        return (troops.Health + grown + troops.GroupHealth.Total() + Math.Max(0, troops.ShieldHealth))
                * (100 + build.AbilityProp.Attr.Defense)
                / 100
            + 1;
    }

    /// <summary>Troops a minute.</summary>
    protected static int Growth(GameBuild build) =>
        build.AbilityProp.Attr is { RecoverySpeedResult: > 0 and var speed, NotRecovery: false } attr
            ? attr.RecoveryValue * 60000 / speed
            : 0;

    /// <summary>Own land, that of partners, and what is broken for ever and belongs to nobody: troops march through.</summary>
    protected static bool IsOpen(GameBuild build, GamePlayer player) =>
        !build.IsRuined
        && (player.IsPartner(build) || build.GetIdentity() == 0 && build.status == GameBuildStatus.Close);

    /// <summary>A handful of troops changes nothing and leaves its building empty.</summary>
    protected static bool CanSpare(GameBuild build) =>
        build.Troops >= 8 && 4 * build.Troops >= build.Room && (!IsThreatenedSeat(build) || IsNearlyFull(build));

    /// <summary>Of the wanted share, what a building sends: a seat with enemies near keeps half of its troops.</summary>
    internal static float ShareOf(GameBuild build, float wanted) =>
        IsThreatenedSeat(build) ? Math.Min(wanted, 0.5f) : wanted;

    /// <summary>Troops that would find no room tomorrow cost nothing today.</summary>
    protected static bool IsNearlyFull(GameBuild build) => 5 * build.Troops >= 4 * build.Room;

    private static bool IsThreatenedSeat(GameBuild build) => build.ParentKey == "base" && build.IsThreatened;

    /// <summary>How many of these sides' troops march to each building.</summary>
    internal static OrderedDictionary<GameBuild, int> OnTheWay(global::Core.Core core, Func<GameUnit, bool> isMeant)
    {
        var logic = core.GetModule<GameLogicModule>()!;
        var troops = new OrderedDictionary<GameBuild, int>();
        foreach (var unit in logic.UnitList)
        {
            if (
                unit is { live: true, UnitCategory: 0, MoveProp.Moving: true }
                && unit.MoveProp.Plan is [.., var end]
                && isMeant(unit)
                && logic.FindBuild(end) is { } goal
            )
            {
                troops[goal] = troops.GetValueOrDefault(goal) + unit.BattleProp.Health;
            }
        }

        return troops;
    }

    /// <summary>Own buildings at most so many roads away, the way leading through land of the own team.</summary>
    protected static List<GameBuild> FindNear(GameBuild target, GamePlayer player, int roads) =>
        [
            .. target
                .Around(next => IsOpen(next, player), roads)
                .Select(near => near.Build)
                .Where(build => player.IsSelf(build) && CanSpare(build)),
        ];
}

/// <summary>The land next door that is worth most for what it costs, if those who stand near can take it together.</summary>
public sealed class FindPrey : TogetherNode
{
    /// <summary>Milliseconds that troops march for each cell as the crow flies: roads wind.</summary>
    private const int Pace = 1700;

    /// <summary>How many roads away those may stand who join in.</summary>
    public int _roads = 2;

    /// <summary>The force that sets out, in percent of what it takes.</summary>
    public int _margin = 130;

    /// <summary>The share of its troops that each sends, in percent.</summary>
    public int _share = 80;

    /// <summary>1 to look at the seats of other sides only.</summary>
    public int _seats;

    /// <summary>How hard each side's troops hit, in percent, as they were last seen on the march.</summary>
    private readonly Dictionary<int, int> _strengths = [];

    protected internal override void RegisterPorts()
    {
        var (agent, core) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<global::Core.Core>("Core"));
        AddSearch(sources => Search(agent.Value!.player, core.Value!, sources));
        AddValueOutput("Pre", () => _share / 100f);
    }

    private GameBuild? Search(GamePlayer player, global::Core.Core core, List<GameBuild> sources)
    {
        GameBuild? best = null;
        var (bestScore, seen, onTheWay) = (int.MaxValue, new HashSet<GameBuild>(), OnTheWay(core, player.IsPartner));
        var logic = core.GetModule<GameLogicModule>()!;
        var strength = StrengthOf(player, logic);
        foreach (var own in logic.BuildList.Where(build => IsOpen(build, player)))
        {
            foreach (var prey in own.Builds)
            {
                if (IsOpen(prey, player) || player.IsPartner(prey) || _seats == 1 && !IsSeat(prey) || !seen.Add(prey))
                    continue;
                int ForceAfter(int seconds) =>
                    ForceAgainst(prey, seconds) * _margin / strength - onTheWay.GetValueOrDefault(prey);
                if (ForceAfter(0) - Worth(prey) >= bestScore)
                    continue;
                var near = FindNear(prey, player, _roads);
                if (Muster(prey, near, ForceAfter) is not var (count, force) || force - Worth(prey) >= bestScore)
                    continue;
                // What costs more than it is worth is for those who have hardly any room left.
                if (force > Worth(prey) && 5 * near.Sum(build => build.Troops) < 4 * near.Sum(build => build.Room))
                    continue;
                (best, bestScore) = (prey, force - Worth(prey));
                sources.Clear();
                sources.AddRange(near.Take(count));
            }
        }

        return best;
    }

    private int StrengthOf(GamePlayer player, GameLogicModule logic)
    {
        if (
            logic.UnitList.FirstOrDefault(unit => unit.live && unit.UnitCategory == 0 && player.IsSelf(unit)) is
            { AbilityProp.Attr: var troops }
        )
        {
            _strengths[player.id] = 100 + troops.Attack + troops.BreakAttack;
        }

        return _strengths.GetValueOrDefault(player.id, 100);
    }

    /// <summary>
    /// How many set out, the nearest first, and the force that it takes: while they march, the prey grows. Nothing if they are too
    /// few, or if enough are on their way.
    /// </summary>
    private (int Count, int Force)? Muster(GameBuild prey, List<GameBuild> near, Func<int, int> forceAfter)
    {
        var (sent, distance) = (0, 0);
        foreach (var (i, source) in near.Index())
        {
            sent += Sent(source);
            distance = Math.Max(distance, (int)HexCube.Distance(source.GetPosition(), prey.GetPosition()));
            var force = forceAfter(distance * Pace / 1000);
            if (force < 1)
                return null;
            if (sent >= force)
                return (i + 1, force);
        }
        return null;
    }

    private int Sent(GameBuild build) => (int)(build.Troops * ShareOf(build, _share / 100f));

    private static bool IsSeat(GameBuild build) => build.GetIdentity() != 0 && build.ParentKey is "base" or "bigBase";

    /// <summary>In troops: what grows there in a minute, and twice that where an enemy does not have it any more. Whoever loses his seat is beaten.</summary>
    private static int Worth(GameBuild build) =>
        Growth(build) * (build.GetIdentity() != 0 ? 2 : 1)
        + (build.AbilityProp.Attr.MachineType > 0 ? 15 : 10)
        + (IsSeat(build) ? 200 : 0);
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
            if (build.GetAccountId() != agent.id || force < ForceAgainst(build))
                continue;
            sources.AddRange(FindNear(build, agent.player, 1).Where(helper => !onTheWay.ContainsKey(helper)));
            if (sources.Count > 0)
                return build;
        }
        return null;
    }
}

/// <summary>The next own building at the front that has room for more, counted in roads through own land.</summary>
public sealed class FindFront : TargetNode
{
    protected internal override void RegisterPorts()
    {
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(build =>
        {
            var onTheWay = TogetherNode.OnTheWay(core.Value!, Agent.player.IsSelf);
            _target = build
                .Around(next => next.GetIdentity() == build.GetIdentity())
                .Select(near => near.Build)
                .FirstOrDefault(front =>
                    front.HasEnemy && front.Troops + onTheWay.GetValueOrDefault(front) < front.Room
                );
            return _target is not null;
        });
    }
}

/// <summary>Several buildings send a share of their troops to the same target.</summary>
public sealed class March : FlowNode
{
    protected internal override void RegisterPorts()
    {
        var (agent, sources) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<List<GameBuild>>("Sources"));
        var (target, core, share) = (
            AddValueInput<GameBuild>("Target"),
            AddValueInput<global::Core.Core>("Core"),
            AddValueInput<float>("Pre")
        );
        var done = AddFlowOutput("Out");
        AddFlowInput(() =>
        {
            var game = core.Value!.GetModule<GameModule>()!;
            foreach (var source in sources.Value ?? [])
            {
                game.AiHandleGameAction(
                    agent.Value!,
                    GameAction.Move,
                    [source.GetId(), target.Value?.GetId(), TogetherNode.ShareOf(source, share.Value)]
                );
            }

            done.Call();
        });
    }
}
