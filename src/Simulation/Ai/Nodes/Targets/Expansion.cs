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

    /// <summary>
    /// 1 to choose what makes troops before all others, then whoever is weakest, and to send as many as that takes: towers
    /// shoot at them on the way, and a building's defence makes each man inside count more.
    /// </summary>
    public int _thorough;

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
        IEnumerable<GameBuild> neighbours = build.Builds;
        if (_thorough == 1)
            neighbours = neighbours.OrderBy(next => next.ProducesTroops ? 0 : 1).ThenBy(Resistance);
        foreach (var neighbour in neighbours)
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

    private int Resistance(GameBuild target) =>
        _thorough == 1 ? TroopQueries.LossesAgainst(target) + TroopQueries.ShotOnTheWayTo(target) : target.Troops;

    private bool IsNear(GameBuild a, GameBuild b) =>
        HexCube.Distance(a.GetPosition(), b.GetPosition()) <= _expansionDistance;
}
