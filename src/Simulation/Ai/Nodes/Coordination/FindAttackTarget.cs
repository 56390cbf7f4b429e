namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.Basics;
using Kiv;

/// <summary>
/// Finds the adjacent enemy or neutral building with the best value for its cost that nearby buildings can take
/// together.
/// </summary>
public sealed class FindAttackTarget : MultiSourceNode
{
    /// <summary>The marching time in milliseconds per cell of straight distance, allowing for winding roads.</summary>
    private const int MillisecondsPerCell = 1700;

    /// <summary>The greatest distance in roads of a building that joins the attack.</summary>
    public int _roads = 2;

    /// <summary>The force to send, in percent of the force needed.</summary>
    public int _margin = 130;

    /// <summary>The share of its troops that each building sends, in percent.</summary>
    public int _share = 80;

    /// <summary>1 to consider only enemy capitals.</summary>
    public int _capitals;

    /// <summary>Each side's attack strength in percent, as last seen on its marching troops.</summary>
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
        var incoming = IncomingTroops(core, player.IsPartner);
        var logic = core.GetModule<GameLogicModule>()!;
        var strength = StrengthOf(player, logic);
        foreach (var own in logic.BuildList.Where(build => IsOpen(build, player)))
        {
            foreach (var target in own.Builds)
            {
                if (IsOpen(target, player) || player.IsPartner(target))
                    continue;
                if (_capitals == 1 && !IsCapital(target) || !seen.Add(target))
                    continue;
                int ForceAfter(int seconds) =>
                    ForceAgainst(target, seconds) * _margin / strength - incoming.GetValueOrDefault(target);
                if (ForceAfter(0) - Worth(target) >= bestScore)
                    continue;
                var near = FindNear(target, player, _roads);
                if (
                    ChooseSources(target, near, ForceAfter) is not var (count, force)
                    || force - Worth(target) >= bestScore
                )
                {
                    continue;
                }
                // Attack a target that costs more than it is worth only when the sources are nearly full.
                if (force > Worth(target) && !AreNearlyFull(near))
                    continue;
                best = target;
                bestScore = force - Worth(target);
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
    /// The number of sources needed, nearest first, and the force needed, allowing for the target's growth during the
    /// march. Null if the sources are too weak or enough troops are already on their way.
    /// </summary>
    private (int Count, int Force)? ChooseSources(GameBuild target, List<GameBuild> near, Func<int, int> forceAfter)
    {
        var sent = 0;
        var distance = 0;
        foreach (var (i, source) in near.Index())
        {
            sent += Sent(source);
            distance = Math.Max(distance, (int)HexCube.Distance(source.GetPosition(), target.GetPosition()));
            var force = forceAfter(distance * MillisecondsPerCell / 1000);
            if (force < 1)
                return null;
            if (sent >= force)
                return (i + 1, force);
        }
        return null;
    }

    private static bool AreNearlyFull(List<GameBuild> builds) =>
        5 * builds.Sum(build => build.Troops) >= 4 * builds.Sum(build => build.Capacity);

    private int Sent(GameBuild build) => (int)(build.Troops * ShareOf(build, _share / 100f));

    private static bool IsCapital(GameBuild build) =>
        build.GetIdentity() != 0 && build.ParentKey is BuildFamily.Base or BuildFamily.TeamBase;

    /// <summary>
    /// A building's value in troops: its production per minute, doubled if an enemy loses it. Taking a capital defeats
    /// its owner.
    /// </summary>
    private static int Worth(GameBuild build) =>
        Growth(build) * (build.GetIdentity() != 0 ? 2 : 1)
        + (build.AbilityProp.Attr.MachineType > 0 ? 15 : 10)
        + (IsCapital(build) ? 200 : 0);
}
