namespace Flowgrid.Nodes;

using Game.Basics;
using Hexmarch.Flow;

/// <summary>The base of nodes that find a building to send troops to.</summary>
public abstract class TargetNode : BuildingNode
{
    /// <summary>The building found, or else the last one examined.</summary>
    protected GameBuild? _target;

    /// <summary>The share of troops to send.</summary>
    protected float _pre;

    protected FlowOutput Find = null!;

    /// <summary>Adds the usual ports: "Find" if the search succeeds, otherwise "UnFind".</summary>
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

    /// <summary>The straight distance in offset coordinates.</summary>
    protected static float PlaneDistance(GameBuild a, GameBuild b)
    {
        float x = a.GetPosition().X - b.GetPosition().X;
        float y = a.GetPosition().Y - b.GetPosition().Y;
        return (float)Math.Sqrt(x * x + y * y);
    }
}
