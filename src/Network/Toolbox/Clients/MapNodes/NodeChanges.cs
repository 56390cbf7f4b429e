namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <param name="Key">The number of the field.</param>
public sealed record UpdateProp(byte Key, object? Value);

/// <summary>The new items of an extend slot.</summary>
public sealed record ResetExtend(byte Index, ExtendItem?[]? List);

public sealed record UpdateExtend(byte Index, int Key, int No, object? Value);

/// <summary>A change of a dependency list.</summary>
/// <param name="Key">The index of the dependency.</param>
/// <param name="Logic">True adds the value, false removes it.</param>
public sealed record UpdateList<T>(int Key, bool Logic, T Value);

/// <summary>All changes of one extend slot: its new items if it was reset, and then single changes.</summary>
public sealed class UpdateExtendTotal
{
    public ExtendItem?[]? Reset { get; set; }
    public List<UpdateExtend> List { get; } = [];
}

/// <summary>A change of a node.</summary>
public sealed record UpdatePublicData
{
    /// <summary>False when the notice carried no change.</summary>
    public bool IsExist { get; init; } = true;
    public UpdateProp[] Props { get; init; } = [];
    public ResetExtend[] Reset { get; init; } = [];
    public UpdateExtend[] Extend { get; init; } = [];
    public UpdateList<string>[] ListId { get; init; } = [];
    public UpdateList<int>[] ListNo { get; init; } = [];
    public UpdateList<byte[]?>[] ListNode { get; init; } = [];
    public EventMessage? Message { get; init; }

    public static UpdatePublicData Read(object?[]? values)
    {
        if (values is null)
            return new() { IsExist = false };
        var items = new Items(values);
        return new()
        {
            Props = items.Records(0, prop => new UpdateProp(prop.Byte(0), prop[1])) ?? [],
            Reset = items.Records(1, ReadReset) ?? [],
            Extend = items.Records(2, one => new UpdateExtend(one.Byte(0), one.Int(1), one.Int(2), one[3])) ?? [],
            ListId = ReadListChanges(items, 3, change => change.Text(2)),
            ListNo = ReadListChanges(items, 4, change => change.Int(2)),
            ListNode = ReadListChanges(items, 5, change => change.OptionalBytes(2)),
            Message = items.Record(6, EventMessage.Read),
        };
    }

    /// <summary>The changes by extend slot, in the order in which the slots first occur.</summary>
    public OrderedDictionary<byte, UpdateExtendTotal> ParseExtend()
    {
        OrderedDictionary<byte, UpdateExtendTotal> slots = [];
        foreach (var reset in Reset)
            Slot(reset.Index).Reset = reset.List ?? [];
        foreach (var change in Extend)
            Slot(change.Index).List.Add(change);
        return slots;

        UpdateExtendTotal Slot(byte index) => slots.TryGetValue(index, out var known) ? known : slots[index] = new();
    }

    private static ResetExtend ReadReset(Items reset) =>
        new(reset.Byte(0), reset.List(1, (list, index) => list.Record(index, ExtendItem.Read)));

    private static UpdateList<T>[] ReadListChanges<T>(Items items, int index, Func<Items, T> readValue) =>
        items.Records(index, change => new UpdateList<T>(change.Int(0), change.Bool(1), readValue(change))) ?? [];
}
