/*
 * Describes scripted map events as flat table rows, together with the enums for their choices. The
 * settings for time, message, condition and bindling triggers sit side by side in one row, and
 * TriggerType tells which kind the event is. ActionType and ActionParams state the outcome. The
 * class only stores these values; it neither checks a trigger nor runs an action.
 */
namespace Game.Defines;

using global::Core.Defines;

public enum EventTriggerType : byte
{
    /// <summary>
    /// Members here and in the enums below are numbered from 0 by their order, so Condition is 2.
    /// Inserting one shifts the codes after it.
    /// </summary>
    Time,
    Message,
    Condition,
    Bindling,
}

public enum TimeTriggerMode : byte
{
    Delay,
    Periodic,
    OneShot,
}

public enum ConditionSourceType : byte
{
    EntityAttr,
    EntityHealth,
    EntityCount,
    GameTime,
    Custom,
}

public enum EventActionType : byte
{
    CreateUnit,
    CreateBuild,
    CreateArea,
    ExecuteDirect,
    AddBuff,
    RemoveBuff,
    SendMessage,
    ModifyAttr,
    Notify,
    DestroyEntity,
    Bindling,
}

/// <summary>One scripted event of a map: when it fires and what it does. Times are in milliseconds.</summary>
[KeyColumn(1)]
public sealed class EventDefine : DefineBase
{
    [Column(2)]
    public EventTriggerType TriggerType { get; set; }

    [Column(3)]
    public TimeTriggerMode TimeMode { get; set; }

    [Column(4)]
    public int TimeDelay { get; set; }

    [Column(5)]
    public int TimeAbsolute { get; set; }

    /// <summary>0 means unlimited.</summary>
    [Column(6)]
    public int RepeatCount { get; set; }

    [Column(7)]
    public MessageEvent MessageEvent { get; set; }
    /// <summary>
    /// Like ConditionKey and Text, this has no Column, so it is tied to no table cell and stays
    /// null until other code assigns it.
    /// </summary>
    public string? MessageKey { get; set; }

    [Column(8)]
    public byte MessageEntityType { get; set; }

    [Column(9)]
    public string MessageEntityKey { get; set; } = "";

    [Column(10)]
    public int MessageIdentity { get; set; }

    /// <summary>
    /// The number picks the cell, not the place in the class: this is column 22, after Enabled at
    /// 21.
    /// </summary>
    [Column(22, Optional = true)]
    public int BindlingValue { get; set; }

    [Column(11)]
    public ConditionSourceType ConditionSource { get; set; }
    public string? ConditionKey { get; set; }

    [Column(12)]
    public byte ConditionEntityType { get; set; }

    [Column(13)]
    public string ConditionEntityKey { get; set; } = "";

    [Column(14)]
    public string ConditionField { get; set; } = "";

    /// <summary>
    /// Shares its codes with StrategyRequire: 3 is Gte, which holds for 5 against 5.
    /// </summary>
    [Column(15)]
    public ConditionCompare ConditionCompare { get; set; }

    [Column(16)]
    public int ConditionValue { get; set; }

    [Column(17)]
    public int ConditionCheckInterval { get; set; }

    [Column(18)]
    public EventActionType ActionType { get; set; }

    [Column(19, Optional = true)]
    public object?[]? ActionParams { get; set; }

    [Column(20, Optional = true)]
    public int Group { get; set; }

    /// <summary>
    /// Starts as true, so an event is on unless something turns it off.
    /// </summary>
    [Column(21, Optional = true)]
    public bool Enabled { get; set; } = true;

    /// <summary>Shown to the player when the event fires.</summary>
    public string? Text { get; set; }
}
