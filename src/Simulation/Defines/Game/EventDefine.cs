namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

public enum EventTriggerType : byte { Time, Message, Condition, Bindling }
public enum TimeTriggerMode : byte { Delay, Periodic, OneShot }
public enum ConditionSourceType : byte { EntityAttr, EntityHealth, EntityCount, GameTime, Custom }

public enum EventActionType : byte
{
    CreateUnit, CreateBuild, CreateArea, ExecuteDirect, AddBuff, RemoveBuff, SendMessage, ModifyAttr, Notify, DestroyEntity, Bindling,
}

/// <summary>One scripted event of a map: when it fires and what it does. Times are in milliseconds.</summary>
public sealed class EventDefine : DefineBase
{
    public EventTriggerType TriggerType { get; set; }
    public TimeTriggerMode TimeMode { get; set; }
    public int TimeDelay { get; set; }
    public int TimeAbsolute { get; set; }

    /// <summary>0: without end.</summary>
    public int RepeatCount { get; set; }

    public MessageEvent MessageEvent { get; set; }
    public string? MessageKey { get; set; }
    public byte MessageEntityType { get; set; }
    public string MessageEntityKey { get; set; } = "";
    public int MessageIdentity { get; set; }
    public int BindlingValue { get; set; }

    public ConditionSourceType ConditionSource { get; set; }
    public string? ConditionKey { get; set; }
    public byte ConditionEntityType { get; set; }
    public string ConditionEntityKey { get; set; } = "";
    public string ConditionField { get; set; } = "";
    public ConditionCompare ConditionCompare { get; set; }
    public int ConditionValue { get; set; }
    public int ConditionCheckInterval { get; set; }

    public EventActionType ActionType { get; set; }
    public object?[]? ActionParams { get; set; }
    public int Group { get; set; }
    public bool Enabled { get; set; } = true;

    /// <summary>Shown to the player when the event fires.</summary>
    public string? Text { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        TriggerType = (EventTriggerType)row.Byte(2);
        TimeMode = (TimeTriggerMode)row.Byte(3);
        TimeDelay = row.Int(4);
        TimeAbsolute = row.Int(5);
        RepeatCount = row.Int(6);
        MessageEvent = (MessageEvent)row.Byte(7);
        MessageEntityType = row.Byte(8);
        MessageEntityKey = row.Text(9);
        MessageIdentity = row.Int(10);
        ConditionSource = (ConditionSourceType)row.Byte(11);
        ConditionEntityType = row.Byte(12);
        ConditionEntityKey = row.Text(13);
        ConditionField = row.Text(14);
        ConditionCompare = (ConditionCompare)row.Byte(15);
        ConditionValue = row.Int(16);
        ConditionCheckInterval = row.Int(17);
        ActionType = (EventActionType)row.Byte(18);
        ActionParams = row.Optional(19, TableValue.List);
        Group = row.Optional(20, TableValue.Int);
        if (row.Length > 21) Enabled = row.Bool(21);
        BindlingValue = row.Optional(22, TableValue.Int);
    }
}
