namespace Core.Defines;

using Hexmarch;

/// <summary>Something that happened to a battle object: rules send it, the view and the map's events listen.</summary>
public sealed class EventMessage
{
    public MessageEvent Event;

    /// <summary>A <see cref="SkillMessage"/>, <see cref="ChangeMessage"/> or <see cref="TouchMessage"/> where the event has one.</summary>
    public object? Content;
    public object?[]? Params;
}

public enum MessageEvent : byte
{
    None,
    Move,
    Wait,
    Arrive,
    Attack,
    Build,
    Destroy,
    ReadyBehavior,
    BreakBehavior,
    HoldBase,
    DestroyBase,
    BreakBase,
    Teleport,
    SpeedTeleport,
    TeleportIn,
    TeleportOut,
    Upgrade,
    Put,
    Down,
    DataChange,
    Buff,
    Return,
    Die,
    Revive,
    PickUp,
    Win,
    Lose,
    Find,
    Touch,
    Dispatch,
    Text,
    Stop,
    Continue,
    AttackBuild,
    DefenseBuild,
    Around,
    Ready,
    Open,
    Close,
    Damage,
    Change,
    Skill,
    Occupy,
    EventMessage,
    OnBuild = 125,
    OnHoldBase,
    OnDestroyBase,
    OnRecovery,
    OnUpgrade,
    OnRemove,
    OnUnRemove,
    OnOpen,
    OnClose,
    OnStart,
    OnEnd,
    OnTextMessage,
    OnAreaDestroy,
}

public enum TaskType : byte
{
    None,
    Skill,
    Reach,
    Touch,
    Buff,
}

/// <summary>A direct casts its skill at these targets or cells.</summary>
public sealed class SkillMessage
{
    public int SkillId;
    public List<CoreData> TargetList = [];
    public List<Vector2Int> PositionList = [];
}

/// <summary>A value of the receiver changes.</summary>
public sealed class ChangeMessage
{
    public TaskType TaskType;
    public CoreData? Origin;
    public required Change Change;
}

/// <summary>Troops touch a building or each other around this cell.</summary>
public sealed class TouchMessage
{
    public Vector2Int Center;
}

public sealed class BuffMessage
{
    public int BuffId;
}
