namespace Core;

using System.Collections;
using System.Globalization;
using System.Numerics;
using global::Core.Utils;
using Hexmarch;

/// <summary>
/// Loads and exports the territories of a map and computes their borders. A map stores three lists with one entry per
/// territory, each a flat array x, y, x, y ...: its cells (centre first), the centres of its neighbours, and its edge
/// cells.
/// </summary>
public partial class AreaModule
{
    /// <summary>A larger coordinate means a corrupt map, which must not cause a huge allocation.</summary>
    private const int MaxCoordinate = short.MaxValue / 2;

    private XYMap<string>? _blockMap;

    /// <summary>Computes the borders. Null until territories are loaded.</summary>
    public Hotmap? Hotmap { get; private set; }

    /// <summary>Only cells present in this grid may belong to a territory.</summary>
    public void SetMap(XYMap<string>? blockMap) => _blockMap = blockMap;

    public void InitHotmap(Vector2Int center, Vector2Int size) => Hotmap = new(center, size);

    public void InitHotmap(Vector2Int center, Vector2Int size, Func<Vector2Int, bool> canHandler)
    {
        InitHotmap(center, size);
        Hotmap!.BindCan(canHandler);
    }

    /// <summary>Loads the three lists of a map. A corrupt or duplicate territory is logged and skipped.</summary>
    public void SetAreas(object?[]? a1, object?[]? a2, object?[]? a3)
    {
        var found = new List<AreaData>();
        var centers = new HashSet<Vector2Int>();
        for (var i = 0; i < (a1?.Length ?? 0); i++)
        {
            if (a1![i] is not IList { Count: > 1 } row)
                continue;
            try
            {
                var blocks = Cells(row);
                if (centers.Add(blocks[0]))
                {
                    var neighbors = Cells(a2?.ElementAtOrDefault(i));
                    var edges = Cells(a3?.ElementAtOrDefault(i));
                    found.Add(new(blocks[0], blocks, neighbors, edges));
                }
                else
                {
                    PlatformLog.Error($"[AreaModule] territory {i} has the same centre {blocks[0]} as an earlier one");
                }
            }
            catch (Exception e) when (e is FormatException or InvalidCastException or OverflowException)
            {
                PlatformLog.Error($"[AreaModule] territory {i} is damaged: {e.Message}");
            }
        }
        if (found.Count == 0)
            return;

        Hotmap ??= MakeHotmap([.. found.SelectMany(area => area.Blocks)]);
        foreach (var area in found)
            Hotmap.Append(area.Center);
        foreach (var area in found)
        {
            if (HasArea(area.Center))
                continue;
            AddArea(area.Center, area.Blocks, area.Neighbors, area.Edges);
            Hotmap.AddAndData(area.Center, area.Blocks, area.Neighbors, area.Edges);
        }
    }

    public void SetAreasFromObjects(object?[]? a1, object?[]? a2, object?[]? a3) => SetAreas(a1, a2, a3);

    /// <summary>The three lists in the map file's form, in the order in which the territories were added.</summary>
    public (int[][] a1, int[][] a2, int[][] a3) ExportAreas()
    {
        int[][] Rows(Func<AreaData, Vector2Int[]> cells) =>
            [.. _areas.Values.Select(area => cells(area).SelectMany(cell => new[] { cell.X, cell.Y }).ToArray())];
        return (Rows(area => area.Blocks), Rows(area => area.Neighbors), Rows(area => area.Edges));
    }

    /// <summary>Groups adjacent territories. The result is in grid coordinates, like the borders.</summary>
    public List<Vector2Int[]> MergeGroups(IReadOnlyCollection<Vector2Int> centers) => Hotmap?.MergeGroup(centers) ?? [];

    public List<Vector2Int[]> MergeOwnerGroups(string ownerId) => MergeGroups(GetOwnerAreas(ownerId));

    /// <summary>The border of a group from <see cref="MergeGroups"/>: the outer loop first, then the holes.</summary>
    public List<Vector3Int[]> MergeEdges(IReadOnlyCollection<Vector2Int> group) =>
        group.Count > 0 && Hotmap is { } map ? map.MergeEdge(group) : [];

    public List<Vector3Int[]> GetEdge(Vector2Int position) => Hotmap?.GetEdge(position) ?? [];

    public bool HasHotmapArea(Vector2Int position) => Hotmap?.GetArea(position) is not null;

    public Vector2Int[] FormatEdge(Vector3Int[] edges) => Hotmap?.FormatEdge(edges) ?? [];

    /// <summary>Converts a border to world points along the corners of its cells.</summary>
    public List<Vector3> EdgeToOutline(Vector3Int[] edges, bool isOutline, Vector3 offset) =>
        Hotmap?.EdgeToOutline(edges, isOutline, offset) ?? [];

    /// <summary>The group is given as territory centres in map coordinates.</summary>
    public List<Vector2Int> GetGroupBlocks(IEnumerable<Vector2Int> group) =>
        [.. Existing(group).SelectMany(area => area.Blocks)];

    /// <summary>The edge cells outside the group, which is given as centres in map coordinates.</summary>
    public List<Vector2Int> GetGroupEdges(IReadOnlyCollection<Vector2Int> group)
    {
        var inside = GetGroupBlocks(group).ToHashSet();
        return [.. Existing(group).SelectMany(area => area.Edges).Where(edge => !inside.Contains(edge))];
    }

    private Hotmap MakeHotmap(List<Vector2Int> blocks)
    {
        var size = new Vector2Int(
            blocks.Max(block => block.X) - blocks.Min(block => block.X) + 10,
            blocks.Max(block => block.Y) - blocks.Min(block => block.Y) + 10
        );
        var map = new Hotmap(Vector2Int.Zero, size);
        if (_blockMap is { } grid)
            map.BindCan(cell => grid.Has(cell, true));
        return map;
    }

    /// <summary>Reads a flat array of coordinate pairs. An unpaired last value is ignored.</summary>
    private static Vector2Int[] Cells(object? row)
    {
        if (row is not IList values)
            return [];
        var cells = new Vector2Int[values.Count / 2];
        for (var i = 0; i < cells.Length; i++)
            cells[i] = new(Coordinate(values[2 * i]), Coordinate(values[2 * i + 1]));
        return cells;
    }

    private static int Coordinate(object? value)
    {
        var number = Convert.ToInt32(value, CultureInfo.InvariantCulture);
        return Math.Abs((long)number) <= MaxCoordinate
            ? number
            : throw new FormatException($"{number} lies outside any map");
    }
}
