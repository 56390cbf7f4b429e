namespace Core;

using Game.Defines;
using global::Core.Defines;

/// <summary>A registered map event and its state. Times are game time in milliseconds.</summary>
public sealed class EventTask
{
    /// <summary>Assigned by the module, starting at 1.</summary>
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

    /// <summary>A message event with a source only receives messages about that object.</summary>
    public CoreData? SourceEntity;
    public CoreData? TargetEntity;
    public int PlayerId;

    /// <summary>If set, these replace the definition's parameters.</summary>
    public object?[]? CustomParams;
}

/// <summary>Implemented by the rule engine, which matches messages, evaluates conditions and runs actions.</summary>
public interface IEventHandler
{
    /// <summary>Whether the message is the one that the event waits for.</summary>
    bool? MatchMessage(EventTask task, EventDefine define, CoreData entity, EventMessage message);
    bool? EvaluateCondition(EventTask task, EventDefine define);
    void HandleText(EventTask task, EventDefine define);
    bool ExecuteAction(EventTask task, EventDefine define, object?[]? actionParams);
}
