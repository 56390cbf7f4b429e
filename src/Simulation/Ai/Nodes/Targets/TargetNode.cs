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

    /// <summary>The usual outputs: "Find" when the search for the building succeeds, else "UnFind".</summary>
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
        float x = a.GetPosition().X - b.GetPosition().X;
        float y = a.GetPosition().Y - b.GetPosition().Y;
        return (float)Math.Sqrt(x * x + y * y);
    }
}
