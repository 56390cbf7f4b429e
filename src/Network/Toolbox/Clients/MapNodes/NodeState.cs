namespace Kiv.Halvex.Logic;

using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>An event on a shared map. What its codes and values mean is the server's business.</summary>
/// <param name="Persistent">The node keeps it.</param>
public sealed record EventMessage(ushort Range, byte Event, byte[]? Content, object?[]? Params, bool Persistent)
{
    /// <summary>When it was read, in local milliseconds.</summary>
    public long Time { get; } = TimeTools.CurrentMill();

    public static EventMessage Read(Items items) =>
        new(items.Range(0), items.Byte(1), items.OptionalBytes(2), items.OptionalArray(3), items.Flag(4));

    public Vector2Int[] ParseParamsToVector2() => new Items(Params).Each(NodeItems.Cell);
}

/// <summary>One numbered value of an extend, which is a node's keyed collection.</summary>
public sealed record ExtendItem(int No, object? Value)
{
    public object? Value { get; set; } = Value;

    public static ExtendItem Read(Items items) => new(items.Int(0), items[1]);

    public static ExtendItem[] Array(Items pairs) => pairs.Each((list, index) => Read(list.Nested(index)));

    public static object?[] ToArray(IEnumerable<ExtendItem> items) => [.. items.Select(item => item.Object())];

    public object?[] Object() => [No, Value];
}

/// <summary>The full state of a node. Fields, extends and dependencies go by the numbers of the node's type.</summary>
public sealed record ChessData(
    ushort Range,
    Vector2Int Position,
    object?[]? Props,
    ExtendItem[]?[]? Extends,
    string[]?[]? ListId,
    int[]?[]? ListNo,
    byte[][]?[]? ListNode,
    EventMessage? Message
)
{
    public static ChessData Read(Items items) =>
        new(
            items.Range(0),
            items.Cell(1),
            items.OptionalArray(2),
            items.List(3, (slots, slot) => slots.Record(slot, ExtendItem.Array)),
            Lists(items, 4, (list, index) => list.Text(index)),
            Lists(items, 5, (list, index) => list.Int(index)),
            Lists(items, 6, (list, index) => list.Bytes(index)),
            items.Record(7, EventMessage.Read)
        );

    private static T[]?[]? Lists<T>(Items items, int index, Func<Items, int, T> read) =>
        items.List(index, (lists, dependency) => lists.List(dependency, read));
}
