namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>Applies one command immediately. The graph continues even if the rules refuse it.</summary>
public abstract class CommandNode(GameAction code) : FlowNode
{
    private readonly List<Func<object?>> _arguments = [];

    /// <summary>Declares the command's arguments in order.</summary>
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
            // A missing argument skips the command.
            if (!data.Contains(null))
                core.Value!.GetModule<GameModule>()!.AiHandleGameAction(agent.Value!, code, data);
            done.Call();
        });
    }
}
