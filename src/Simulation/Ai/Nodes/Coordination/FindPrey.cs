namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.Basics;
using Hexmarch.Flow;
using Kiv;

/// <summary>
/// The land next door that is worth most for what it costs, if those who stand near can take it together.
/// </summary>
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
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddSearch(sources => Search(agent.Value!.player, core.Value!, sources));
        AddValueOutput("Pre", () => _share / 100f);
    }

    private GameBuild? Search(GamePlayer player, global::Core.Core core, List<GameBuild> sources)
    {
        GameBuild? best = null;
        var bestScore = int.MaxValue;
        var seen = new HashSet<GameBuild>();
        var onTheWay = OnTheWay(core, player.IsPartner);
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
                best = prey;
                bestScore = force - Worth(prey);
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
    /// How many set out, the nearest first, and the force that it takes: while they march, the prey grows. Nothing if
    /// they are too few, or if enough are on their way.
    /// </summary>
    private (int Count, int Force)? Muster(GameBuild prey, List<GameBuild> near, Func<int, int> forceAfter)
    {
        var sent = 0;
        var distance = 0;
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

    private static bool IsSeat(GameBuild build) =>
        build.GetIdentity() != 0 && build.ParentKey is BuildFamily.Base or BuildFamily.TeamBase;

    /// <summary>
    /// A building's value in troops: its growth in a minute, doubled when an enemy loses it. Taking a capital defeats
    /// its owner.
    /// </summary>
    private static int Worth(GameBuild build) =>
        Growth(build) * (build.GetIdentity() != 0 ? 2 : 1)
        + (build.AbilityProp.Attr.MachineType > 0 ? 15 : 10)
        + (IsSeat(build) ? 200 : 0);
}
