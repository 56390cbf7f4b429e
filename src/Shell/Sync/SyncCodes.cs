namespace Kiv.Halvex.Logic;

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

/// <summary>Whether an entity's data is current. Only then are local writes stored.</summary>
public enum SyncStatus : byte
{
    /// <summary>The data has been asked for.</summary>
    PreProcess,

    /// <summary>A message of another data version came before the answer.</summary>
    Process,
    Success,
}

public enum Synchronization : byte
{
    Off,

    /// <summary>The views are sent in every pass.</summary>
    Precise,

    /// <summary>The views are sent in full passes only.</summary>
    Simulate,
}
