namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>The base of nodes that find one target and several source buildings.</summary>
public abstract class MultiSourceNode : FlowNode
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

    /// <summary>The troops needed to capture a building after some seconds, allowing for its defence bonus.</summary>
    protected static int ForceAgainst(GameBuild build, int seconds = 0)
    {
        var troops = build.BattleProp;
        // Only owned buildings produce troops, and only up to their capacity.
        var grown =
            build.GetIdentity() == 0
                ? 0
                : Math.Min(Growth(build) * seconds / 60, Math.Max(0, troops.AllHealth - troops.Health));
        return (troops.Health + grown + troops.GroupHealth.Total() + Math.Max(0, troops.ShieldHealth))
                * (100 + build.AbilityProp.Attr.Defense)
                / 100
            + 1;
    }

    /// <summary>The troops produced per minute.</summary>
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

    /// <summary>Whether a building has enough troops to send some without being left defenceless.</summary>
    protected static bool CanSpare(GameBuild build) =>
        build.Troops >= 8 && 4 * build.Troops >= build.Capacity && (!IsThreatenedCapital(build) || IsNearlyFull(build));

    /// <summary>Limits the share to a half for a threatened capital.</summary>
    internal static float ShareOf(GameBuild build, float wanted) =>
        IsThreatenedCapital(build) ? Math.Min(wanted, 0.5f) : wanted;

    /// <summary>A nearly full building will soon stop producing, so sending its troops costs little.</summary>
    protected static bool IsNearlyFull(GameBuild build) => 5 * build.Troops >= 4 * build.Capacity;

    private static bool IsThreatenedCapital(GameBuild build) =>
        build.ParentKey == BuildFamily.Base && build.IsThreatened;

    /// <summary>The number of troops marching to each building, counting the units that match the filter.</summary>
    internal static OrderedDictionary<GameBuild, int> IncomingTroops(
        global::Core.Core core,
        Func<GameUnit, bool> filter
    )
    {
        var logic = core.GetModule<GameLogicModule>()!;
        var troops = new OrderedDictionary<GameBuild, int>();
        foreach (var unit in logic.UnitList)
        {
            if (
                unit is { live: true, UnitCategory: 0 }
                && filter(unit)
                && unit.MoveProp is { Moving: true, Plan: [.., var end] }
                && logic.FindBuild(end) is { } goal
            )
            {
                troops[goal] = troops.GetValueOrDefault(goal) + unit.BattleProp.Health;
            }
        }

        return troops;
    }

    /// <summary>The own buildings with spare troops within a number of roads, through the team's territory.</summary>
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
