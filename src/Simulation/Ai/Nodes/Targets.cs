namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;
using Kiv;

/// <summary>Looks for a building to send troops to.</summary>
public abstract class TargetNode : BuildingNode
{
    /// <summary>The last one that it looked at; after a find, the one that it found.</summary>
    protected GameBuild? _target;

    /// <summary>The share of troops to send.</summary>
    protected float _pre;

    protected FlowOutput Find = null!;

    /// <summary>The usual way out: "Find" when the search for the building succeeds, else "UnFind".</summary>
    protected void AddSearch(Func<GameBuild, bool> search, string building = "Build")
    {
        AddTargetPorts(building);
        Find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddFlowInput(() => (search(Build) ? Find : unFind).Call());
    }

    protected void AddTargetPorts(string building = "Build")
    {
        AddBuildingPorts(building);
        AddValueOutput("Target", () => _target);
    }

    /// <summary>As the crow flies over the map's columns and rows.</summary>
    protected static float PlaneDistance(GameBuild a, GameBuild b)
    {
        float x = a.GetPosition().X - b.GetPosition().X,
            y = a.GetPosition().Y - b.GetPosition().Y;
        return (float)Math.Sqrt(x * x + y * y);
    }
}

/// <summary>Land that belongs to nobody and is held by few enough. A seat with many troops takes several at once.</summary>
public sealed class Expansion : TargetNode
{
    public int _expansionDistance = 6;

    protected internal override void RegisterPorts()
    {
        AddSearch(build => build.MapProp.Key == "base" ? TakeAll(build) : TakeOne(build));
        AddValueOutput("Pre", () => _pre);
    }

    /// <summary>The flow goes to "Find" for each, and ends at "UnFind" when nothing is left.</summary>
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

/// <summary>An enemy next door that is weaker; or any, when the building overflows with troops.</summary>
public class FindFight : TargetNode
{
    /// <summary>So many more troops than the enemy has.</summary>
    protected virtual int Margin => 0;

    protected internal override void RegisterPorts()
    {
        AddSearch(Search);
        AddValueOutput("Pre", () => _pre);
    }

    protected virtual bool Search(GameBuild build)
    {
        if (build.debug)
            LogTools.Log("FindFight {0}", [build.GetPosition()]);
        return SearchEnemy(build);
    }

    protected bool SearchEnemy(GameBuild build)
    {
        foreach (var neighbour in build.Builds)
        {
            _target = neighbour;
            if (!build.IsEnemy(neighbour))
                continue;
            var isWeaker = neighbour.Troops + Margin < build.Troops;
            if (!isWeaker && build.Troops < build.Room)
                continue;
            _pre = isWeaker ? 1 : 0.5f;
            return true;
        }
        return false;
    }
}

/// <summary>An enemy next door that is much weaker.</summary>
public sealed class FindWeak : FindFight
{
    public int _more = 100;

    protected override int Margin => _more;

    protected override bool Search(GameBuild build) => SearchEnemy(build);
}

/// <summary>The closest enemy next door.</summary>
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
        (_target, _distance) = (null, float.MaxValue);
        foreach (var neighbour in build?.Builds ?? [])
        {
            if (!build!.IsEnemy(neighbour) || PlaneDistance(build, neighbour) is var distance && distance >= _distance)
                continue;
            (_target, _distance) = (neighbour, distance);
        }
        return _target is not null;
    }
}

/// <summary>An own building that needs troops: a threatened seat or a ruin before all others, then the nearest at the front.</summary>
public sealed class FindHelp : TargetNode
{
    private const float FarAway = 99;

    protected internal override void RegisterPorts()
    {
        AddTargetPorts();
        var (find, otherTarget, unFind) = (
            AddFlowOutput("Find"),
            AddFlowOutput("OtherTarget"),
            AddFlowOutput("UnFind")
        );
        AddFlowInput(() =>
        {
            _target = FindUrgent(Agent) ?? FindNearest(Build);
            if (
                _target is null
                && (Build.Builds.Count == 0 || Build.Builds.Exists(next => next.MapProp.Key is "bigBase" or "bigTower"))
            )
            {
                otherTarget.Call();
                return;
            }
            _target ??= OnlyNeighbour(Build);
            (_target is null ? unFind : find).Call();
        });
    }

    internal static GameBuild? FindUrgent(AiInfo agent) =>
        agent.list.Find(own =>
            own is GameBuild build && (build.MapProp.Key == "base" && build.HasEnemy || build.IsRuined)
        ) as GameBuild;

    private GameBuild? FindNearest(GameBuild build)
    {
        GameBuild? nearest = null;
        var best = FarAway;
        foreach (var own in Agent.list)
        {
            if (
                own is not GameBuild other
                || !other.HasEnemy
                || PlaneDistance(build, other) is var distance && distance >= best
            )
            {
                continue;
            }

            (nearest, best) = (other, distance);
        }
        return nearest;
    }

    internal static GameBuild? OnlyNeighbour(GameBuild build) => build.Builds is [var only] ? only : null;
}

/// <summary>The same without looking at the front.</summary>
public sealed class FindHelpSimple : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddTargetPorts();
        var (find, otherTarget) = (AddFlowOutput("Find"), AddFlowOutput("OtherTarget"));
        AddFlowInput(() =>
        {
            _target = Build is null ? null : FindHelp.FindUrgent(Agent) ?? FindHelp.OnlyNeighbour(Build);
            (_target is null ? otherTarget : find).Call();
        });
    }
}

/// <summary>Finds nothing; the flow ends here.</summary>
public sealed class FindOwnerless : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddTargetPorts();
        AddFlowOutput("Find");
        AddFlowOutput("UnFind");
    }
}
