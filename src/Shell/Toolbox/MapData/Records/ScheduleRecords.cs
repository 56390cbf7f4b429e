/*
 * Turns timed rules into arrays whose slots are known only by their index. ScheduleContent is the
 * outer record: it carries the target and the timing, and one inner record packed as bytes. Move
 * and touch rules can nest in each other, and their Object methods then call one another.
 */
namespace Kiv.MapData;

using Hexmarch;
using static Kiv.MapData.Positional;

/// <summary>A timed rule on a target. The units of its times are the server's.</summary>
/// <param name="Content">The record that goes with the logic.</param>
public sealed record ScheduleContent(
    DefineData? From,
    DefineData Target,
    ScheduleLogic Schedule,
    string? Key,
    long Time,
    SubmitData Content,
    int Delay
) : CheckedContent, SubmitData
{
    /// <summary>
    /// Content becomes MessagePack bytes in slot 6, so it is decoded separately, while From and
    /// Target stay nested arrays. A null From still fills slot 1, which keeps the later indexes in
    /// place. Only the number in slot 3 tells which logic Content belongs to, so the caller must
    /// pair the two.
    /// </summary>
    public object?[] Object() =>
        [CheckGroups, From?.Object(), Target.Object(), (byte)Schedule, Key, Time, Packed(Content), Delay];
}

public sealed record OnceScheduleContent(EventData Event) : SubmitData
{
    public object?[] Object() => [Event.Object()];
}

public sealed record RepeatScheduleContent(long Repeat, long EndTime, EventData Event) : SubmitData
{
    public object?[] Object() => [Repeat, EndTime, Event.Object()];
}

/// <summary>Repeats changes on every object of a type.</summary>
public sealed record RepeatEveryScheduleContent(
    long Repeat,
    long EndTime,
    DataType DataType,
    UpdateOperateContent[] Operates
) : CheckedContent, SubmitData
{
    /// <summary>
    /// The operations keep their order, each as a nested array; null gives an empty array.
    /// </summary>
    public object?[] Object() => [CheckGroups, Repeat, EndTime, DataType.Value, Array(Operates)];
}

/// <summary>A movement along cells.</summary>
public sealed record MoveScheduleContent(LogicType Type) : SubmitData
{
    public IReadOnlyList<Vector2Int>? Plan { get; init; }
    public byte PlanIndex { get; init; }
    public IReadOnlyList<Vector2Int>? Positions { get; init; }
    public byte Index { get; init; }
    public int SelfMask { get; init; }
    public int OtherMask { get; init; }
    public IReadOnlyList<Vector2Int>? Filter { get; init; }
    public byte Status { get; init; }
    public SubmitData? Logic { get; init; }
    /// <summary>
    /// Unset, this is the cell (0, 0), which is sent like any other; only NoPosition leaves the
    /// slot without bytes.
    /// </summary>
    public Vector2Int LastPosition { get; init; }

    /// <summary>There is no last position.</summary>
    public bool NoPosition { get; init; }
    public TouchScheduleContent? Touch { get; init; }

    /// <summary>
    /// The order differs from the declaration: Type is the first parameter but goes to slot 8. Null
    /// lists become empty arrays and a null Logic becomes no bytes, but a null Touch stays null.
    /// </summary>
    public object?[] Object() =>
        [
            Cells(Plan),
            PlanIndex,
            Cells(Positions),
            Index,
            SelfMask,
            OtherMask,
            Cells(Filter),
            Status,
            Type.Value,
            Packed(Logic),
            Cell(NoPosition ? null : LastPosition),
            Touch?.Object(),
        ];
}

/// <summary>A rule for a contact.</summary>
public sealed record TouchScheduleContent(LogicType Type) : SubmitData
{
    public int Times { get; init; }
    public Vector2Int Position { get; init; }
    public bool NoPosition { get; init; }
    public SubmitData? Logic { get; init; }
    public TouchTarget? Target { get; init; }
    public MoveScheduleContent? Move { get; init; }

    public object?[] Object() =>
        [Times, Cell(NoPosition ? null : Position), Type.Value, Packed(Logic), Target?.Object(), Move?.Object()];
}

public sealed record TouchTarget(DataType DataType, object? Id) : SubmitData
{
    /// <summary>
    /// A cell id goes out as bytes; any other id, null included, passes unchanged.
    /// </summary>
    public object?[] Object() => [DataType.Value, Positional.Id(Id)];
}

public sealed record QueryScheduleContent(int AccountId, int Identity, byte Event, object?[]? Params) : SubmitData
{
    public object?[] Object() => [AccountId, Identity, Event, Params];
}
