/*
 * Numbers the choices that rule records carry, one byte each. No member has an explicit value, so
 * its number is its place in the enum counted from 0, and a new member fits only at the end.
 * ScheduleContent casts its ScheduleLogic this way: Repeat goes out as 2.
 */
namespace Kiv.MapData;

// These travel as their numbers: never reorder them.

public enum MapMode : byte
{
    Square,
    RowHex,
    ColumnHex,
}

public enum EventMode : byte
{
    Node,
    Operate,
    Task,
    Schedule,
    Event,
}

public enum Operate : byte
{
    None,
    Create,
    BatchUpdate,
    Delete,
    Reset,
    Event,
}

public enum ScheduleLogic : byte
{
    None,
    Once,
    Repeat,
    RepeatEvery,
    Move,
    Touch,
    Query,
    SelfProcess,
    Custom,
}

public enum CheckIntMode : byte
{
    Equal,
    Greater,
    Less,
}

public enum CheckExistMode : byte
{
    Exist,
    NoExist,
}

public enum CheckSortedMode : byte
{
    Exist,
    NoExist,
    Greater,
    Less,
}

/// <summary>
/// The same name has other numbers elsewhere: Greater is 7 here, 1 in CheckIntMode and 2 in
/// CheckSortedMode. Convert between these enums by name, not by a cast.
/// </summary>
public enum CheckType : byte
{
    None,
    Exist,
    NoExist,
    PositionEqual,
    PositionUnEqual,
    Data,
    Equal,
    Greater,
    Less,
    ListEqual,
    ListGreater,
    ListLess,
    SetExist,
    SetNoExist,
    SortedExist,
    SortedNoExist,
    SortedGreater,
    SortedLess,
    SustainTimeExist,
    SustainTimeNoExist,
}

/// <summary>
/// There is no None here, so an unset value means ChangeData, number 0. RemoveFromLink is 45, and a
/// new member would take 46.
/// </summary>
public enum UpdateOperate : byte
{
    ChangeData,
    ChangeDataSync,
    ChangeDateTime,
    ChangePosition,
    ChangeIgnore,
    ChangeInherit,
    ChangeDataGreater,
    ChangeDataLesser,
    ChangeDataGreaterSync,
    ChangeDataLesserSync,
    IncrData,
    IncrDataSync,
    IncrDataGreater,
    IncrDataLesser,
    IncrDataGreaterSync,
    IncrDataLesserSync,
    ChangeList,
    ChangeListTime,
    IncrList,
    IncrListFrom,
    AddSet,
    RemoveSet,
    ResetSet,
    AddSorted,
    RemoveSorted,
    ResetSorted,
    AddTimeSorted,
    RemoveTimeSorted,
    ClearTimeSorted,
    ResetTimeSorted,
    PushSchedule,
    ResetSchedule,
    RemoveSchedule,
    ChangeParamSchedule,
    HoldSchedule,
    BindEvent,
    ClearEvent,
    AddTask,
    AddDepend,
    RemoveDepend,
    AddRelation,
    RemoveRelation,
    AddLink,
    RemoveLink,
    AddToLink,
    RemoveFromLink,
}
