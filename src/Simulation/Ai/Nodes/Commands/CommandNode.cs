namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>
/// Gives one command, which takes effect at once. What the rules refuse changes nothing, and the graph goes on all the
/// same.
/// </summary>
public abstract class CommandNode(GameAction code) : FlowNode
{
    private readonly List<Func<object?>> _arguments = [];

    /// <summary>What the command says, in its order.</summary>
    protected abstract void AddArguments();

    protected void AddArgument<T>(string name)
    {
        var input = AddValueInput<T>(name);
        _arguments.Add(() => input.Value is GameBuild build ? build.GetId() : input.Value);
    }

    protected internal override void RegisterPorts()
    {
        var agent = AddValueInput<AiInfo>("AiInfo");
        var core = AddValueInput<global::Core.Core>("Core");
        AddArguments();
        var done = AddFlowOutput("Out");
        AddFlowInput(() =>
        {
            object?[] data = [.. _arguments.Select(argument => argument())];
            // Without what it is about there is no command.
            if (!data.Contains(null))
                core.Value!.GetModule<GameModule>()!.AiHandleGameAction(agent.Value!, code, data);
            done.Call();
        });
    }
}
