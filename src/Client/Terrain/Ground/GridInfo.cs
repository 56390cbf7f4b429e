namespace Kiv;

using Ashdrake.Elements;
using Game.Elements;
using Hexmarch;
using Vector3 = System.Numerics.Vector3;

/// <summary>What the battle's view knows of a cell.</summary>
public class GridInfo(Vector2Int offset)
{
    /// <summary>Where a building on the cell looks, in degrees.</summary>
    public int angle;

    /// <summary>The cell's middle in the world.</summary>
    public Vector3 position = HexCube.FromOffset(offset).ToPosition();
    public Vector2Int offset = offset;

    /// <summary>In steps.</summary>
    public int height;

    /// <summary>The centre of the territory that it belongs to, and whether a road of that territory runs through it.</summary>
    public Vector2Int belong;
    public bool road;

    /// <summary>How many buildings and units of the local side see it.</summary>
    public int view;

    /// <summary>It has come into sight or left it, and its elements have not been told yet.</summary>
    public bool change;

    public NodeElement? nodeElement;
    public BuildElement? buildElement;
    public readonly List<UnitElement> unitElements = [];

    /// <summary>Items, areas and free elements.</summary>
    public readonly List<DataElement> dataElements = [];

    /// <summary>The road lines that begin or end here.</summary>
    public List<Road> Roads => field ??= [];

    public override string ToString() => $"info: {position} {offset} {view} {change}";
}
