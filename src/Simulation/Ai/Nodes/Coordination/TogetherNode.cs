namespace Flowgrid.Nodes;

using Core.Defines;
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
        var find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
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
        // Only owned buildings grow, and only up to their capacity.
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

    /// <summary>
    /// Troops pass through own and partners' buildings, and through neutral ruins that cannot be rebuilt.
    /// </summary>
    protected static bool IsOpen(GameBuild build, GamePlayer player) =>
        !build.IsRuined
        && (player.IsPartner(build) || build.GetIdentity() == 0 && build.status == GameBuildStatus.Close);

    /// <summary>A handful of troops changes nothing and leaves its building empty.</summary>
    protected static bool CanSpare(GameBuild build) =>
        build.Troops >= 8 && 4 * build.Troops >= build.Room && (!IsThreatenedSeat(build) || IsNearlyFull(build));

    /// <summary>
    /// Of the wanted share, what a building sends: a seat with enemies near keeps half of its troops.
    /// </summary>
    internal static float ShareOf(GameBuild build, float wanted) =>
        IsThreatenedSeat(build) ? Math.Min(wanted, 0.5f) : wanted;

    /// <summary>Troops that would find no room tomorrow cost nothing today.</summary>
    protected static bool IsNearlyFull(GameBuild build) => 5 * build.Troops >= 4 * build.Room;

    private static bool IsThreatenedSeat(GameBuild build) => build.ParentKey == BuildFamily.Base && build.IsThreatened;

    /// <summary>How many of these sides' troops march to each building.</summary>
    internal static OrderedDictionary<GameBuild, int> OnTheWay(global::Core.Core core, Func<GameUnit, bool> isMeant)
    {
        var logic = core.GetModule<GameLogicModule>()!;
        var troops = new OrderedDictionary<GameBuild, int>();
        foreach (var unit in logic.UnitList)
        {
            if (
                unit is { live: true, UnitCategory: 0 }
                && isMeant(unit)
                && unit.MoveProp is { Moving: true, Plan: [.., var end] }
                && logic.FindBuild(end) is { } goal
            )
            {
                troops[goal] = troops.GetValueOrDefault(goal) + unit.BattleProp.Health;
            }
        }

        return troops;
    }

    /// <summary>Own buildings at most so many roads away, the path leading through land of the own team.</summary>
    protected static List<GameBuild> FindNear(GameBuild target, GamePlayer player, int roads)
    {
        List<GameBuild> near = [];
        foreach (var (build, _) in target.Around(next => IsOpen(next, player), roads))
        {
            if (player.IsSelf(build) && CanSpare(build))
                near.Add(build);
        }
        return near;
    }
}
