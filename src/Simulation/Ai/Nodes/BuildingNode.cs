namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Decides something for one building of a computer player.</summary>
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

    /// <summary>The player and the building come in and go on.</summary>
    protected void AddBuildingPorts(string name = "Build")
    {
        AddBuildingInputs(name);
        AddValueOutput("AiInfo", () => _agent.Value);
        AddValueOutput("Build", () => _build.Value);
    }
}
