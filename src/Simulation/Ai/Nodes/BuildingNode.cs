namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>The base of nodes that decide for one building of a computer player.</summary>
public abstract class BuildingNode : FlowNode
{
    private ValueInput<AiInfo> _agent = null!;
    private ValueInput<GameBuild> _build = null!;

    protected AiInfo Agent => _agent.Value!;
    protected GameBuild Build => _build.Value!;

    protected void AddBuildingInputs(string name = "Build")
    {
        _agent = AddValueInput<AiInfo>("AiInfo");
        _build = AddValueInput<GameBuild>(name);
    }

    /// <summary>Adds the agent and the building as inputs and passes them on as outputs.</summary>
    protected void AddBuildingPorts(string name = "Build")
    {
        AddBuildingInputs(name);
        AddValueOutput("AiInfo", () => _agent.Value);
        AddValueOutput("Build", () => _build.Value);
    }
}
