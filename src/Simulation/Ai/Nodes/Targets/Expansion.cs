namespace Flowgrid.Nodes;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>
/// Finds an unowned neighbour that the building can take. A level-0 capital may take several at once.
/// </summary>
public sealed class Expansion : TargetNode
{
    public int _expansionDistance = 6;

    protected internal override void RegisterPorts()
    {
        AddSearch(build => build.MapProp.Key == BuildFamily.Base ? TakeAll(build) : TakeOne(build));
        AddValueOutput("Pre", () => _pre);
    }

    /// <summary>Calls "Find" for each target, and ends with "UnFind".</summary>
    private bool TakeAll(GameBuild build)
    {
        float force = build.Troops;
        foreach (var neighbour in build.Builds)
        {
            if (!IsNear(build, neighbour))
                continue;
            _target = neighbour;
            if (neighbour.GetIdentity() != 0 && !neighbour.IsRuined || force <= neighbour.Troops)
                continue;
            _pre = Math.Min(1, neighbour.Troops / force + (Agent.brain > 50 ? 0.1f : 0.2f));
            Find.Call();
            force -= neighbour.Troops;
        }
        return false;
    }

    private bool TakeOne(GameBuild build)
    {
        foreach (var neighbour in build.Builds)
        {
            if (!IsNear(build, neighbour))
                continue;
            _target = neighbour;
            if (neighbour.GetIdentity() != 0 || neighbour.Troops >= build.Troops)
                continue;
            _pre = Math.Min(1, (float)neighbour.Troops / build.Troops + 0.1f);
            return true;
        }
        return false;
    }

    private bool IsNear(GameBuild a, GameBuild b) =>
        HexCube.Distance(a.GetPosition(), b.GetPosition()) <= _expansionDistance;
}
