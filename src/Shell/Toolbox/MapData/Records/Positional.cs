namespace Kiv.MapData;

using Core;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>How the members of the rule records are written. Their order and packing are the wire format.</summary>
public static class Positional
{
    /// <summary>The arrays of some records; empty for none.</summary>
    public static object?[] Array(IEnumerable<SubmitData>? records) =>
        [.. (records ?? []).Select(record => record.Object())];

    public static object?[] TwoArray(IEnumerable<IEnumerable<SubmitData>>? groups) => [.. (groups ?? []).Select(Array)];

    /// <summary>A record's array as MessagePack bytes; no bytes for no record.</summary>
    public static byte[] Packed(SubmitData? record) => record is null ? [] : Wire.Encode(record.Object());

    /// <summary>No bytes for no cell.</summary>
    public static byte[] Cell(Vector2Int? cell) => cell is { } known ? SerializeByte.Vector2Byte(known) : [];

    public static object?[] Cells(IEnumerable<Vector2Int>? cells) => [.. (cells ?? []).Select(cell => Cell(cell))];

    /// <summary>An id that is a cell travels as its bytes.</summary>
    public static object? Id(object? id) => id is Vector2Int cell ? Cell(cell) : id;
}
