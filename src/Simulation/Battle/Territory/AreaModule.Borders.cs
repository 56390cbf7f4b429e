namespace Core;

using System.Collections;
using System.Globalization;
using System.Numerics;
using global::Core.Utils;
using Hexmarch;

/// <summary>
/// Reading and writing the territories of a map, and their borders. A map stores three lists with one entry a
/// territory, each a flat row x, y, x, y ...: its cells with the centre first, the centres of its neighbours, and its
/// edge cells.
/// </summary>
public partial class AreaModule
{
    /// <summary>No map is larger; what lies farther out is damage that must not fill the memory.</summary>
    private const int Farthest = short.MaxValue / 2;

    private XYMap<string>? _blockMap;

    /// <summary>Knows the borders; there is none before the map's territories are.</summary>
    public Hotmap? Hotmap { get; private set; }

    /// <summary>Only cells that stand in this grid may belong to a territory.</summary>
    public void SetMap(XYMap<string>? blockMap) => _blockMap = blockMap;

    public void InitHotmap(Vector2Int center, Vector2Int size) => Hotmap = new(center, size);

    public void InitHotmap(Vector2Int center, Vector2Int size, Func<Vector2Int, bool> canHandler)
    {
        InitHotmap(center, size);
        Hotmap!.BindCan(canHandler);
    }

    /// <summary>Takes the three lists of a map. A damaged or repeated territory is logged and left out.</summary>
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
                    found.Add(
                        new(blocks[0], blocks, Cells(a2?.ElementAtOrDefault(i)), Cells(a3?.ElementAtOrDefault(i)))
                    );
                }
                else
                    PlatformLog.Error($"[AreaModule] territory {i} has the same centre {blocks[0]} as an earlier one");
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

    /// <summary>The three lists as a map stores them, in the order in which the territories came.</summary>
    public (int[][] a1, int[][] a2, int[][] a3) ExportAreas()
    {
        int[][] Rows(Func<AreaData, Vector2Int[]> cells) =>
            [.. _areas.Values.Select(area => cells(area).SelectMany(cell => new[] { cell.X, cell.Y }).ToArray())];
        return (Rows(area => area.Blocks), Rows(area => area.Neighbors), Rows(area => area.Edges));
    }

    /// <summary>
    /// The territories in groups that touch. Groups name their territories by grid cells, as borders do.
    /// </summary>
    public List<Vector2Int[]> MergeGroups(IReadOnlyCollection<Vector2Int> centers) => Hotmap?.MergeGroup(centers) ?? [];

    public List<Vector2Int[]> MergeOwnerGroups(string ownerId) => MergeGroups(GetOwnerAreas(ownerId));

    /// <summary>
    /// The border around a group that <see cref="MergeGroups"/> gave: the outer ring first, then the holes.
    /// </summary>
    public List<Vector3Int[]> MergeEdges(IReadOnlyCollection<Vector2Int> group) =>
        group.Count > 0 && Hotmap is { } map ? map.MergeEdge(group) : [];

    public List<Vector3Int[]> GetEdge(Vector2Int position) => Hotmap?.GetEdge(position) ?? [];

    public bool HasHotmapArea(Vector2Int position) => Hotmap?.GetArea(position) is not null;

    public Vector2Int[] FormatEdge(Vector3Int[] edges) => Hotmap?.FormatEdge(edges) ?? [];

    /// <summary>A border as points in the world along the corners of its cells.</summary>
    public List<Vector3> EdgeToOutline(Vector3Int[] edges, bool isOutline, Vector3 offset) =>
        Hotmap?.EdgeToOutline(edges, isOutline, offset) ?? [];

    /// <summary>Here a group names its territories by their centres on the map.</summary>
    public List<Vector2Int> GetGroupBlocks(IEnumerable<Vector2Int> group) =>
        [.. Existing(group).SelectMany(area => area.Blocks)];

    /// <summary>The edge cells that lie outside the group, named by centres on the map too.</summary>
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

    /// <summary>The cells of a flat row; a last value without partner is left out.</summary>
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
        return Math.Abs((long)number) <= Farthest
            ? number
            : throw new FormatException($"{number} lies outside any map");
    }
}
