/*
 * Describes how a shared map is set up: its frame, the objects it holds at first, and named
 * positions. The SubmitData records flatten themselves into arrays in which the place of a value
 * gives its meaning, so reordering or dropping an element changes what a reader gets.
 * DefineNodeData and MapDefine build JSON with named members instead.
 */
namespace Kiv.MapData;

using Core;
using Hexmarch;
using static Kiv.MapData.Positional;

// The set-up of a shared map.

public sealed record DataNode(PositionInt? Position, byte Type) : SubmitData
{
    public object?[] Object() => [PositionInt.Object(Position), Type];
}

public sealed record ShowDataNode(string? Id, int DataType, string? Name, PositionInt? Position) : SubmitData
{
    /// <summary>
    /// Missing texts and a missing cell become empty values rather than being left out, so DataType
    /// stays at index 1 and the cell at index 3.
    /// </summary>
    public object?[] Object() => [Id ?? "", DataType, Name ?? "", PositionInt.Object(Position)];
}

public sealed record InlineDataNode(
    string? Id,
    int Identity,
    int DataType,
    PositionInt? Position,
    Dictionary<string, object?>? Params = null
) : SubmitData
{
    public object?[] Object() => [Id ?? "", Identity, DataType, PositionInt.Object(Position), Params ?? []];
}

public sealed record DataDefineNode(Vector2Int Position, string Key, int Identity) : SubmitData
{
    /// <summary>
    /// This cell cannot be missing, so it does not need PositionInt.Object, which turns null into
    /// an empty array.
    /// </summary>
    public object?[] Object() => [Cell(Position), Key, Identity];
}

public sealed record RangeDefineNode(Vector2Int Position, IReadOnlyList<Vector2Int>? Range) : SubmitData
{
    public object?[] Object() => [Cell(Position), Cells(Range)];
}

public sealed record DefineNodeData(int DataType, string Key, PositionInt Position)
{
    public Json Object() =>
        Json.Object()
            .With("dataType", DataType)
            .With("key", Key)
            .With("position", SerializeByte.Vector2String(Position.ToVector2Int()));
}

/// <summary>The frame of a map. Sizes are in cells.</summary>
public sealed record MapPath : SubmitData
{
    public Vector2Int Size { get; set; }
    public Vector2Int Center { get; set; }
    public Vector2Int Block { get; set; }
    public MapMode Mode { get; set; }
    public DataNode[]? DataNodes { get; set; }
    public IReadOnlyList<Vector2Int>? Boundary { get; set; }

    /// <summary>
    /// Built from the current values at each call, so the properties can be set in any order before
    /// that. The mode goes out as its number, so renumbering MapMode would change the output.
    /// </summary>
    public object?[] Object() => [Cell(Size), Cell(Center), Cell(Block), (byte)Mode, Array(DataNodes), Cells(Boundary)];
}

/// <summary>What a map holds at first.</summary>
public sealed record MapInit(ShowDataNode[]? Shows, InlineDataNode[]? Inlines, SubmitData? Extend) : SubmitData
{
    /// <summary>
    /// Extend can be any SubmitData and is packed, while the two node lists stay nested arrays.
    /// </summary>
    public object?[] Object() => [Array(Shows), Array(Inlines), Packed(Extend)];
}

public sealed class MapDefine
{
    public List<DefineNodeData> Nodes { get; } = [];

    public Json Object() => Json.Object().With("nodes", Json.List(Nodes.Select(node => node.Object())));
}

public sealed record MapPosition(string Id, string? Name, Vector2Int Position) : SubmitData
{
    public object?[] Object() => [Id, Name ?? "", Cell(Position)];
}
