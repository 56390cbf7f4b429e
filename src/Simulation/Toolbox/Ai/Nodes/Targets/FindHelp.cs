/*
 * Picks the own building that should get troops and leaves through one of three exits. Each run
 * tries an urgent building, then the nearest one with an enemy, and last a lone neighbour, and
 * stores the result in _target before it calls an exit. FindHelpSimple shares FindUrgent and
 * OnlyNeighbour.
 */
namespace Flowgrid.Nodes;

using Core.Defines;
using Game;
using Game.Basics;

/// <summary>
/// Finds an own building that needs troops: a threatened capital or a ruin first, then the nearest front building.
/// </summary>
public sealed class FindHelp : TargetNode
{
    private const float MaxDistance = 99;

    protected internal override void RegisterPorts()
    {
        AddTargetPorts();
        var find = AddFlowOutput("Find");
        var otherTarget = AddFlowOutput("OtherTarget");
        var unFind = AddFlowOutput("UnFind");
        AddFlowInput(() =>
        {
            _target = FindUrgent(Agent) ?? FindNearest(Build);
            // This exit comes before the lone-neighbour fallback, so a single neighbour that is a
            // team building leads to OtherTarget with no target set.
            if (_target is null && (Build.Builds.Count == 0 || Build.Builds.Exists(IsTeamBuilding)))
            {
                otherTarget.Call();
                return;
            }
            _target ??= OnlyNeighbour(Build);
            (_target is null ? unFind : find).Call();
        });
    }

    private static bool IsTeamBuilding(GameBuild build) =>
        build.MapProp.Key is BuildFamily.TeamBase or BuildFamily.TeamTower;

    internal static GameBuild? FindUrgent(AiInfo agent) =>
        agent.list.Find(own =>
            own is GameBuild build && (build.MapProp.Key == BuildFamily.Base && build.HasEnemy || build.IsRuined)
        ) as GameBuild;

    private GameBuild? FindNearest(GameBuild build)
    {
        GameBuild? nearest = null;
        var best = MaxDistance;
        foreach (var own in Agent.list)
        {
            if (own is not GameBuild other || !other.HasEnemy)
                continue;
            var distance = PlaneDistance(build, other);
            // On a tie the earlier building in the list stays, and one at distance 99 or more is
            // not chosen.
            if (distance >= best)
                continue;

            nearest = other;
            best = distance;
        }
        return nearest;
    }

    internal static GameBuild? OnlyNeighbour(GameBuild build) => build.Builds is [var only] ? only : null;
}
