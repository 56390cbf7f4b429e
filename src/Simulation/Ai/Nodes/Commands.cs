namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>
/// Gives one command, which takes effect at once. What the rules refuse changes nothing, and the graph goes on all the same.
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
        var (agent, core) = (AddValueInput<AiInfo>("AiInfo"), AddValueInput<global::Core.Core>("Core"));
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

/// <summary>Sends a share of a building's troops to another building.</summary>
public sealed class Move() : CommandNode(GameAction.Move)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<GameBuild>("Target");
        AddArgument<float>("Pre");
    }
}

/// <summary>Sends a share of a building's troops against an enemy that the rules choose.</summary>
public sealed class AttackTarget() : CommandNode(GameAction.AttackTarget)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<float>("Pre");
    }
}

/// <summary>Sends a finished machine out.</summary>
public sealed class MoveMachine() : CommandNode(GameAction.MoveMachine)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Current");
        AddArgument<GameBuild>("Target");
    }
}

/// <summary>Turns a building into another kind, for troops.</summary>
public class ChangeType() : CommandNode(GameAction.ChangeBuild)
{
    protected override void AddArguments()
    {
        AddArgument<GameBuild>("Build");
        AddArgument<string>("Type");
    }
}

/// <summary>The same, where the other kind is the next better one.</summary>
public sealed class LevelUp : ChangeType;

/// <summary>Strengthens a fully grown building.</summary>
public sealed class PowerUpdate() : CommandNode(GameAction.PowerBuild)
{
    protected override void AddArguments() => AddArgument<GameBuild>("Build");
}

/// <summary>Takes a card.</summary>
public sealed class ExecuteLevelUpCard() : CommandNode(GameAction.SelectCard)
{
    protected override void AddArguments() => AddArgument<int>("CardId");
}
