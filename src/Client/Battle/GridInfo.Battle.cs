namespace Kiv;

using Ashdrake.Elements;
using Game.Elements;
using Hexmarch;

public partial class GridInfo
{
    /// <summary>The centre of the territory that it belongs to, and whether a road of that territory runs through it.</summary>
    public Vector2Int belong;
    public bool road;

    /// <summary>How many buildings and units of the local side see it.</summary>
    public int view;

    /// <summary>It has come into sight or left it, and its elements have not been told yet.</summary>
    public bool change;

    public NodeElement? nodeElement;
    public BuildElement? buildElement;
    public List<UnitElement> unitElements => field ??= [];

    /// <summary>Items, areas and free elements.</summary>
    public List<DataElement> dataElements => field ??= [];

    /// <summary>The road lines that begin or end here.</summary>
    public List<Road> Roads => field ??= [];

    public override string ToString() => $"info: {position} {offset} {view} {change}";
}
