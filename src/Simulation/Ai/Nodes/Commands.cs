namespace Flowgrid.Nodes;

using Game;
using Game.Basics;
using Hexmarch.Flow;

/// <summary>
/// Gives one command, which takes effect at once. What the rules refuse changes nothing, and the graph goes on all the same.
/// </summary>
public abstract class CommandNode : FlowNode
{
    private readonly List<Func<object?>> _arguments = [];
    private ValueInput<AiInfo>? _agent;
    private ValueInput<global::Core.Core>? _core;

    protected AiInfo? Agent => _agent?.Value;

    protected abstract GameAction Code { get; }

    /// <summary>Without what it is about there is no command.</summary>
    protected virtual bool MakesSense => true;

    protected void AddAgent() => _agent = AddValueInput<AiInfo>("AiInfo");
    protected void AddCore() => _core = AddValueInput<global::Core.Core>("Core");

    protected ValueInput<T> AddArgument<T>(string name)
    {
        var input = AddValueInput<T>(name);
        _arguments.Add(() => input.Value is GameBuild build ? build.GetId() : input.Value);
        return input;
    }

    protected void AddCommand()
    {
        var done = AddFlowOutput("Out");
        AddFlowInput(() =>
        {
            if (MakesSense && Agent is { } agent && _core?.Value?.GetModule<GameModule>() is { } game)
                game.AiHandleGameAction(agent, Code, [.. _arguments.Select(argument => argument())]);
            done.Call();
        });
    }
}

/// <summary>Sends a share of a building's troops to another building.</summary>
public sealed class Move : CommandNode
{
    protected override GameAction Code => GameAction.Move;

    protected internal override void RegisterPorts()
    {
        AddAgent();
        AddArgument<GameBuild>("Current");
        AddArgument<GameBuild>("Target");
        AddCore();
        AddArgument<float>("Pre");
        AddCommand();
    }
}

/// <summary>Sends a share of a building's troops against an enemy that the rules choose.</summary>
public sealed class AttackTarget : CommandNode
{
    protected override GameAction Code => GameAction.AttackTarget;

    protected internal override void RegisterPorts()
    {
        AddAgent();
        AddArgument<GameBuild>("Current");
        AddArgument<float>("Pre");
        AddCore();
        AddCommand();
    }
}

/// <summary>Sends a finished machine out.</summary>
public sealed class MoveMachine : CommandNode
{
    private ValueInput<GameBuild> _to = null!;

    protected override GameAction Code => GameAction.MoveMachine;
    protected override bool MakesSense => _to.Value is not null;

    protected internal override void RegisterPorts()
    {
        AddAgent();
        AddArgument<GameBuild>("Current");
        _to = AddArgument<GameBuild>("Target");
        AddCore();
        AddCommand();
    }
}

/// <summary>Turns a building into another kind, for troops.</summary>
public class ChangeType : CommandNode
{
    protected override GameAction Code => GameAction.ChangeBuild;

    protected internal override void RegisterPorts()
    {
        AddAgent();
        AddArgument<GameBuild>("Build");
        AddArgument<string>("Type");
        AddCore();
        AddCommand();
    }
}

/// <summary>The same, where the other kind is the next better one.</summary>
public sealed class LevelUp : ChangeType;

/// <summary>Strengthens a fully grown building.</summary>
public sealed class PowerUpdate : CommandNode
{
    protected override GameAction Code => GameAction.PowerBuild;

    protected internal override void RegisterPorts()
    {
        AddAgent();
        AddArgument<GameBuild>("Build");
        AddCore();
        AddCommand();
    }
}

/// <summary>Takes a card.</summary>
public sealed class ExecuteLevelUpCard : CommandNode
{
    protected override GameAction Code => GameAction.SelectCard;
    protected override bool MakesSense => Agent?.player is not null;

    protected internal override void RegisterPorts()
    {
        AddAgent();
        AddArgument<int>("CardId");
        AddCore();
        AddCommand();
    }
}
