namespace Core;

using Game.Defines;
using global::Core.Defines;

/// <summary>One event of a map that waits for its moment. Times are game time in milliseconds.</summary>
public sealed class EventTask
{
    /// <summary>Counted by the module, from 1.</summary>
    public int Id;
    public required EventDefine Define;

    /// <summary>It can still fire.</summary>
    public bool Active = true;
    public int StartTime;
    public int LastFireTime;
    public int FireCount;

    /// <summary>The last period in which a periodic timer fired.</summary>
    public int StepNumber;
    public int LastCheckTime;
    public bool ConditionMet;

    /// <summary>A message event with a source hears only messages about it.</summary>
    public CoreData? SourceEntity;
    public CoreData? TargetEntity;
    public int PlayerId;

    /// <summary>Take the place of the definition's parameters.</summary>
    public object?[]? CustomParams;
}

/// <summary>The match as its events see it: what a message, a condition and an action mean.</summary>
public interface IEventHandler
{
    /// <summary>Whether the message is the one that the event waits for.</summary>
    bool? MatchMessage(EventTask task, EventDefine define, CoreData entity, EventMessage message);
    bool? EvaluateCondition(EventTask task, EventDefine define);
    void HandleText(EventTask task, EventDefine define);
    bool ExecuteAction(EventTask task, EventDefine define, object?[]? actionParams);
}
