namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Decides something for one building of a computer player and hands both on to the nodes behind it.</summary>
public abstract class BuildingNode : FlowNode
{
    private ValueInput<AiInfo> _agent = null!;
    private ValueInput<GameBuild> _build = null!;

    protected AiInfo Agent => _agent.Value!;
    protected GameBuild Build => _build.Value!;

    protected void AddAgentInput() => _agent = AddValueInput<AiInfo>("AiInfo");
    protected void AddBuildInput(string name = "Build") => _build = AddValueInput<GameBuild>(name);

    protected void AddBuildingInputs()
    {
        AddAgentInput();
        AddBuildInput();
    }

    protected void AddBuildingOutputs()
    {
        AddValueOutput("AiInfo", () => _agent.Value);
        AddValueOutput("Build", () => _build.Value);
    }

    protected static bool HasEnemy(GameBuild build) => build.Builds.Exists(build.IsEnemy);
    protected static bool IsRuined(GameBuild build) => build.status == GameBuildStatus.Destroy;

    /// <summary>Another side stands next door or behind the next building.</summary>
    public static bool IsThreatened(GameBuild build)
    {
        return build.Builds.Exists(next => IsHostile(next) || next.Builds.Exists(IsHostile));
        bool IsHostile(GameBuild other) => other.GetIdentity() != 0 && build.IsEnemy(other);
    }

    /// <summary>As the crow flies over the map's columns and rows.</summary>
    protected static float PlaneDistance(GameBuild a, GameBuild b)
    {
        float x = a.GetPosition().X - b.GetPosition().X, y = a.GetPosition().Y - b.GetPosition().Y;
        return (float)Math.Sqrt(x * x + y * y);
    }
}
