/*
 * Scans the neighbours of a building and keeps the closest enemy, whose distance also feeds the
 * Distance port; the first of equally near ones wins.
 */
namespace Flowgrid.Nodes;

using Game.Basics;

/// <summary>Finds the nearest enemy neighbour.</summary>
public sealed class FindNearestEnemy : TargetNode
{
    private float _distance;

    protected internal override void RegisterPorts()
    {
        AddSearch(Search);
        AddValueOutput("Distance", () => _distance);
    }

    private bool Search(GameBuild? build)
    {
        _target = null;
        // After a search without a result, the Distance port reads float.MaxValue.
        _distance = float.MaxValue;
        foreach (var neighbour in build?.Builds ?? [])
        {
            if (!build!.IsEnemy(neighbour))
                continue;
            var distance = PlaneDistance(build, neighbour);
            if (distance >= _distance)
                continue;
            _target = neighbour;
            _distance = distance;
        }
        return _target is not null;
    }
}
