namespace Kiv.Halvex.Logic;

// The message codes of the object synchronisation.

public enum SyncEvent : byte
{
    Switch,
    Setting,
    Instance,
    Destroy,
    Queue,
    Broadcast,
    Apply,
    Assign,
    Time,
}

public enum SettingType : byte
{
    _,
    Bind,
    Data,
    Gap,
    Location,
    Bucket,
}

/// <summary>The parts of a queue entry. They follow each other in this order.</summary>
[Flags]
public enum QueueType : byte
{
    _ = 0,
    Info = 1,
    Message = 2,
    Data = 4,
}

public enum TimeType : byte
{
    Trigger,
    Process,
    Move,
}

public enum ApplyType : byte
{
    _,
    Owner,
    Belong,
}

public enum AssignType : byte
{
    _,
    Agent,
    Observe,
}
