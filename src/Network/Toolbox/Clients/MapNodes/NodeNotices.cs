namespace Kiv.Halvex.Logic;

using Hexmarch;
using Kiv.Halvex.Network;

// What the feed of a shared map tells about a node. An id is a text, a number or a cell's bytes; a time is the server's.

/// <summary>A node was made, or has come into sight.</summary>
public sealed record ChessSingleData(byte DataType, object? Id, ChessData Data, long Time)
{
    public static ChessSingleData Read(Items items, long time) =>
        new(items.Byte(0), items[1], ChessData.Read(items.Nested(2)), time);
}

public record UpdateData(ushort Range, byte DataType, object? Id, UpdatePublicData Data, Vector2Int Position, long Time)
{
    public static UpdateData Read(Items items, long time) =>
        new(
            items.Range(0),
            items.Byte(1),
            items[2],
            UpdatePublicData.Read(items.OptionalArray(3)),
            items.Cell(4),
            time
        );
}

/// <summary>An update that carries two cells.</summary>
public sealed record MoveData : UpdateData
{
    private MoveData(UpdateData update)
        : base(update) => Current = update.Position;

    public Vector2Int Current { get; }

    public static new MoveData Read(Items items, long time) =>
        new(UpdateData.Read(items, time)) { Position = items.Cell(5) };
}

public sealed record DestroyData(
    ushort Range,
    byte DataType,
    object? Id,
    Vector2Int Position,
    EventMessage? Message,
    long Time
)
{
    public static DestroyData Read(Items items, long time)
    {
        var message = items.Count > 4 ? items.Record(4, EventMessage.Read) : null;
        return new(items.Range(0), items.Byte(1), items[2], items.Cell(3), message, time);
    }
}

/// <summary>A change of the node whose id is its cell.</summary>
public sealed record UpdateNode(ushort Range, byte DataType, Vector2Int Id, UpdatePublicData Data)
{
    public static UpdateNode Read(Items items) =>
        new(items.Range(0), items.Byte(1), items.Cell(2), UpdatePublicData.Read(items.OptionalArray(3)));
}

public sealed record ReceiveMessage(byte DataType, object? Id, EventMessage Message, long Time = 0)
{
    public static ReceiveMessage Read(Items items, long time) =>
        new(items.Byte(0), items[1], EventMessage.Read(items.Nested(2)), time);
}
