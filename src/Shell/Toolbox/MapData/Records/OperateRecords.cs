/*
 * Writes a batch of operations on map objects as nested arrays, where the place of a value gives
 * its meaning. OperateContent is the envelope, and each OperateData in it pairs an operation code
 * with a packed record, which can be one of the create, reset, update or delete classes. Calling
 * Object() on the envelope writes the inner records in turn. The classes based on
 * CheckedOperateData keep their check groups from the first write, so their check builder must be
 * complete by then.
 */
namespace Kiv.MapData;

using Kiv.Halvex.Network;
using static Kiv.MapData.Positional;

/// <summary>A batch of operations on a map.</summary>
/// <param name="From">The acting object.</param>
public sealed record OperateContent(
    string? MapNoId,
    DefineData? From,
    DefineData? Target,
    OperateData[] Operates,
    OperateMessage? Message
) : CheckedContent, SubmitData
{
    public string? Key { get; init; }

    /// <summary>
    /// An absent object or message stays null in its slot, while a missing key or map id becomes
    /// empty text. The check groups are converted again at each call, unlike those of the operation
    /// classes.
    /// </summary>
    public object?[] Object() =>
        [Key ?? "", MapNoId ?? "", CheckGroups, From?.Object(), Target?.Object(), Array(Operates), Message?.Object()];
}

public sealed record OperateMessage(DefineData? Data, DataMessage Message, byte[]? Position) : SubmitData
{
    public object?[] Object() => [Data?.Object(), Message.Object(), Position ?? []];
}

public sealed record DataMessage(byte Event, SubmitData? Content, object?[]? Params) : SubmitData
{
    public object?[] Object() => [Event, Packed(Content), Params ?? []];
}

public sealed record OperateData(Operate Operate, SubmitData Content) : SubmitData
{
    /// <summary>
    /// Nothing here ties the code to the type of the content, so the caller has to pair them.
    /// </summary>
    public object?[] Object() => [(byte)Operate, Packed(Content)];
}

/// <summary>The first values of an object's fields, which know their names.</summary>
public interface NamedValues : SubmitData
{
    string[] Keys { get; }
}

public sealed class CreateOperateData : CheckedOperateData, SubmitData
{
    public DefineData? From { get; init; }
    public required DefineData Data { get; init; }
    public PositionInt? Position { get; init; }
    public string[]? InfoKey { get; init; }
    public required SubmitData Infos { get; init; }
    public string[]? ExtendKey { get; init; }
    public SubmitData? Extends { get; init; }
    public Dictionary<string, DependItem> Dependents { get; init; } = [];
    public EventItem[]? Events { get; init; }

    /// <summary>
    /// The keys of Dependents are not written. An item stored under "a" whose own Key is "b" goes
    /// out as "b", so the two should agree.
    /// </summary>
    public object?[] Object() =>
        [
            From?.Object(),
            Data.Object(),
            PositionInt.Object(Position),
            InfoKey,
            Infos.Object(),
            ExtendKey,
            Extends?.Object(),
            Array(Dependents.Values),
            Array(Events),
            CheckGroups,
        ];
}

public sealed class ResetOperateData : CheckedOperateData, SubmitData
{
    public DefineData? From { get; init; }
    public required DefineData Data { get; init; }
    public string[]? InfoKey { get; init; }
    public SubmitData? Infos { get; init; }
    public Dictionary<string, DependItem> Dependents { get; init; } = [];
    public EventItem[]? Events { get; init; }
    public string? Scene { get; init; }

    /// <summary>
    /// The places differ from those of CreateOperateData: with no position here, InfoKey is at
    /// index 2 instead of 3, and Scene follows the check groups.
    /// </summary>
    public object?[] Object() =>
        [
            From?.Object(),
            Data.Object(),
            InfoKey,
            Infos?.Object(),
            Array(Dependents.Values),
            Array(Events),
            CheckGroups,
            Scene,
        ];
}

/// <summary>Changes of the fields of one object.</summary>
public sealed class UpdateOperateData : CheckedOperateData, SubmitData
{
    public DefineData? From { get; init; }
    public required DefineData Data { get; init; }
    /// <summary>
    /// Operates and Message can still be replaced between writes, but the check groups stay as
    /// first written.
    /// </summary>
    public UpdateOperateContent[] Operates { get; set; } = [];
    public DataMessage? Message { get; set; }

    public object?[] Object() => [From?.Object(), Data.Object(), Array(Operates), Message?.Object(), CheckGroups];
}

public sealed record UpdateOperateContent(UpdateOperate Operate, string Key, int Index, object? Value) : SubmitData
{
    /// <summary>
    /// The operation comes first in the constructor but last in the array.
    /// </summary>
    public object?[] Object() => [Key, Index, Value, (byte)Operate];
}

public sealed class DeleteOperateData : CheckedOperateData, SubmitData
{
    public DefineData? From { get; init; }
    public required DataType DataType { get; init; }
    public object? Id { get; init; }

    /// <summary>
    /// The type code and the id are two elements of this array, not one nested identity, which puts
    /// the check groups at index 3.
    /// </summary>
    public object?[] Object() => [From?.Object(), DataType.Value, Positional.Id(Id), CheckGroups];
}

/// <summary>Binds an event bundle to an object, which must be set before it is written.</summary>
public sealed record EventOperateData(DefineData? Data, byte Event, EventMode Mode, byte[]? Content) : SubmitData
{
    public object?[] Object()
    {
        // Data may be null while the bundle is passed around; a copy made using "with" can bind
        // it. Writing it unbound throws instead of sending an event without an object.
        var data = Data ?? throw new InvalidOperationException("the event is bound to no object");
        return [data.Object(), Event, (byte)Mode, Content];
    }
}

public sealed record CreateRelationContent(DataType DataType, object? Id) : SubmitData
{
    public object?[] Object() => [DataType.Value, Positional.Id(Id)];
}

/// <summary>A named reference to another object.</summary>
public sealed record DependItem(string Key, BaseData Depend) : SubmitData
{
    /// <summary>
    /// Mirrors Object(): the key is at 0 and the nested identity at 1, so both must change
    /// together.
    /// </summary>
    public static DependItem Read(Items items) => new(items.Text(0), BaseData.Get(items.Nested(1)));

    public object?[] Object() => [Key, Depend.Object()];
}

public sealed record TaskContent(DefineData? From, byte Task, DuplexData Content) : CheckedContent, SubmitData
{
    /// <summary>
    /// The check groups come first here, whereas the operation classes place them at or near the
    /// end.
    /// </summary>
    public object?[] Object() => [CheckGroups, From?.Object(), Task, Packed(Content)];
}
