namespace Flowgrid.Nodes;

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

    protected void AddTargetOutputs()
    {
        AddBuildingOutputs();
        AddValueOutput("Target", () => _target);
    }

    protected static int Troops(GameBuild build) => build.BattleProp.Health;
}

/// <summary>Land that belongs to nobody and is held by few enough. A seat with many troops takes several at once.</summary>
public sealed class Expansion : TargetNode
{
    public int _expansionDistance = 6;

    protected internal override void RegisterPorts()
    {
        AddBuildingInputs();
        Find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddTargetOutputs();
        AddValueOutput("Pre", () => _pre);
        AddFlowInput(() =>
        {
            if (Build.MapProp.Key == "base") TakeAll(Build);
            else if (TakeOne(Build)) return;
            unFind.Call();
        });
    }

    private void TakeAll(GameBuild build)
    {
        float force = Troops(build);
        foreach (var neighbour in build.Builds)
        {
            if (!IsNear(build, neighbour)) continue;
            _target = neighbour;
            if (neighbour.GetIdentity() != 0 && !IsRuined(neighbour) || force <= Troops(neighbour)) continue;
            _pre = Math.Min(1, Troops(neighbour) / force + (Agent.brain > 50 ? 0.1f : 0.2f));
            Find.Call();
            force -= Troops(neighbour);
        }
    }

    private bool TakeOne(GameBuild build)
    {
        foreach (var neighbour in build.Builds)
        {
            if (!IsNear(build, neighbour)) continue;
            _target = neighbour;
            if (neighbour.GetIdentity() != 0 || Troops(neighbour) >= Troops(build)) continue;
            _pre = Math.Min(1, (float)Troops(neighbour) / Troops(build) + 0.1f);
            Find.Call();
            return true;
        }
        return false;
    }

    private bool IsNear(GameBuild a, GameBuild b) => HexCube.Distance(a.GetPosition(), b.GetPosition()) <= _expansionDistance;
}

/// <summary>An enemy next door that is weaker; or any, when the building overflows with troops.</summary>
public class FindFight : TargetNode
{
    /// <summary>So many more troops than the enemy has.</summary>
    protected virtual int Margin => 0;

    protected internal override void RegisterPorts()
    {
        AddBuildingInputs();
        Find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddTargetOutputs();
        AddValueOutput("Pre", () => _pre);
        AddFlowInput(() => (Search(Build) ? Find : unFind).Call());
    }

    protected virtual bool Search(GameBuild build)
    {
        if (build.debug) LogTools.Log("FindFight {0}", [build.GetPosition()]);
        return SearchEnemy(build);
    }

    protected bool SearchEnemy(GameBuild build)
    {
        foreach (var neighbour in build.Builds)
        {
            _target = neighbour;
            if (!build.IsEnemy(neighbour)) continue;
            var isWeaker = Troops(neighbour) + Margin < Troops(build);
            if (!isWeaker && Troops(build) < build.BattleProp.AllHealth) continue;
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
        AddBuildingInputs();
        Find = AddFlowOutput("Find");
        var unFind = AddFlowOutput("UnFind");
        AddTargetOutputs();
        AddValueOutput("Distance", () => _distance);
        AddFlowInput(() =>
        {
            (_target, _distance) = (null, float.MaxValue);
            foreach (var neighbour in Build?.Builds ?? [])
            {
                if (!Build!.IsEnemy(neighbour) || PlaneDistance(Build, neighbour) is var distance && distance >= _distance) continue;
                (_target, _distance) = (neighbour, distance);
            }
            (_target is null ? unFind : Find).Call();
        });
    }
}

/// <summary>An own building that needs troops: a threatened seat or a ruin before all others, then the nearest at the front.</summary>
public sealed class FindHelp : TargetNode
{
    private const float FarAway = 99;

    protected internal override void RegisterPorts()
    {
        AddBuildingInputs();
        Find = AddFlowOutput("Find");
        var (otherTarget, unFind) = (AddFlowOutput("OtherTarget"), AddFlowOutput("UnFind"));
        AddTargetOutputs();
        AddFlowInput(() =>
        {
            _target = FindUrgent(Agent) ?? FindNearest(Build);
            (_target is not null ? Find
                : Build.Builds.Count == 0 || Build.Builds.Exists(next => next.MapProp.Key is "bigBase" or "bigTower") ? otherTarget
                : TakeOnlyNeighbour() ? Find : unFind).Call();
        });
    }

    internal static GameBuild? FindUrgent(Game.AiInfo agent) =>
        agent.list.Find(own => own is GameBuild build && (build.MapProp.Key == "base" && HasEnemy(build) || IsRuined(build))) as GameBuild;

    private GameBuild? FindNearest(GameBuild build)
    {
        GameBuild? nearest = null;
        var best = FarAway;
        foreach (var own in Agent.list)
        {
            if (own is not GameBuild other || !HasEnemy(other) || PlaneDistance(build, other) is var distance && distance >= best) continue;
            (nearest, best) = (other, distance);
        }
        return nearest;
    }

    private bool TakeOnlyNeighbour()
    {
        if (Build.Builds is not [var only]) return false;
        _target = only;
        return true;
    }
}

/// <summary>The same without looking at the front.</summary>
public sealed class FindHelpSimple : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddBuildingInputs();
        Find = AddFlowOutput("Find");
        var otherTarget = AddFlowOutput("OtherTarget");
        AddTargetOutputs();
        AddFlowInput(() =>
        {
            _target = Build is null ? null : FindHelp.FindUrgent(Agent) ?? (Build.Builds is [var only] ? only : null);
            (_target is null ? otherTarget : Find).Call();
        });
    }
}

/// <summary>Finds nothing; the flow ends here.</summary>
public sealed class FindOwnerless : TargetNode
{
    protected internal override void RegisterPorts()
    {
        AddBuildingInputs();
        AddFlowOutput("Find");
        AddFlowOutput("UnFind");
        AddTargetOutputs();
    }
}
