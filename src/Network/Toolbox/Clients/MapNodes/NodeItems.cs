namespace Kiv.Halvex.Logic;

using global::Core;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>The kinds of items that the records of shared maps are made of.</summary>
public static class NodeItems
{
    public static Vector2Int Cell(this Items items, int index) => SerializeByte.Byte2Vector(items.Bytes(index));

    public static ushort Range(this Items items, int index) =>
        items.Int(index) is >= 0 and <= ushort.MaxValue and var range
            ? (ushort)range
            : throw new InvalidDataException($"item {index} is no range");

    public static byte[]? OptionalBytes(this Items items, int index) =>
        items[index] is null ? null : items.Bytes(index);

    public static object?[]? OptionalArray(this Items items, int index) =>
        items[index] is null ? null : items.Array(index);

    /// <summary>A nested record; null for nil.</summary>
    public static T? Record<T>(this Items items, int index, Func<Items, T> read)
        where T : class => items[index] is null ? null : read(items.Nested(index));

    /// <summary>Every item, read by its index.</summary>
    public static T[] Each<T>(this Items items, Func<Items, int, T> read) =>
        [.. Enumerable.Range(0, items.Count).Select(index => read(items, index))];

    /// <summary>A nested array whose items are read by their index; null for nil.</summary>
    public static T[]? List<T>(this Items items, int index, Func<Items, int, T> read) =>
        items.Record(index, list => list.Each(read));

    /// <summary>A nested array of records; null for nil.</summary>
    public static T[]? Records<T>(this Items items, int index, Func<Items, T> read) =>
        items.List(index, (list, place) => read(list.Nested(place)));
}
