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
            if (neighbour.GetIdentity() != 0 && !neighbour.IsRuined || force <= Resistance(neighbour))
                continue;
            _pre = Math.Min(1, Resistance(neighbour) / force + (Agent.brain > 50 ? 0.1f : 0.2f));
            Find.Call();
            force -= Resistance(neighbour);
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
            if (neighbour.GetIdentity() != 0 || Resistance(neighbour) >= build.Troops)
                continue;
            _pre = Math.Min(1, (float)Resistance(neighbour) / build.Troops + 0.1f);
            return true;
        }
        return false;
    }

    /// <summary>The walls of a gate must fall before its troops do.</summary>
    private static int Resistance(GameBuild target) => target.Troops + target.BattleProp.ShieldHealth;

    private bool IsNear(GameBuild a, GameBuild b) =>
        HexCube.Distance(a.GetPosition(), b.GetPosition()) <= _expansionDistance;
}
