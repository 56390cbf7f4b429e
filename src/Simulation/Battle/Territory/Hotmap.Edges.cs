namespace Core.Utils;

using System.Numerics;
using Hexmarch;
using Kiv;

/// <summary>
/// Outlines of territories. A loop holds the cells along an edge as (x, y, direction), the direction being the step that led
/// to the cell.
/// </summary>
public sealed partial class Hotmap
{
    /// <summary>The outline of one territory, and those of the holes in it. None for a cell that is no seed or has no edge.</summary>
    public List<Vector3Int[]>? GetEdge(Vector2Int position)
    {
        if (Find(position)?.Edge is not { } edge) return null;
        var loops = SortEdge(edge.Items);
        if (loops.Count == 0) Mark(edge.Items);
        return loops;
    }

    /// <summary>The outlines of several territories together; the seeds are those that <see cref="MergeGroup"/> gave.</summary>
    public List<Vector3Int[]> MergeEdge(IReadOnlyCollection<Vector2Int> positions)
    {
        var all = new HashSet<Vector2Int>();
        var edges = new List<Vector2Int>();
        foreach (var position in positions)
        {
            if (!_seeds.TryGetValue(position, out var i) || _regions[i].Cells is not { } cells) continue;
            all.UnionWith(cells);
            if (_regions[i].Edge is { } edge) edges.AddRange(edge.Items.Count > 0 ? edge.Items : cells);
        }
        return SortEdge(FilterEdges(all, edges));
    }

    /// <summary>The outlines of any set of grid cells.</summary>
    public List<Vector3Int[]> GenerateEdge(IReadOnlyCollection<Vector2Int> positions) => SortEdge(FilterEdges([.. positions], positions));

    public Vector2Int[] FormatEdge(Vector3Int[] edges) => Array.ConvertAll(edges, cell => new Vector2Int(cell.X, cell.Y) + _start);

    /// <summary>Leaves out the cells in the middle, which all their neighbours surround.</summary>
    private static List<Vector2Int> FilterEdges(HashSet<Vector2Int> all, IEnumerable<Vector2Int> edges)
    {
        return [.. edges.Where(cell => !IsInside(cell)).Distinct()];

        bool IsInside(Vector2Int cell)
        {
            for (var d = 0; d < 6; d++)
                if (!all.Contains(Step(cell, d))) return false;
            return true;
        }
    }

    /// <summary>Follows edge cells into closed loops, the outer one first. Nothing when a loop does not close.</summary>
    private List<Vector3Int[]> SortEdge(List<Vector2Int> edge)
    {
        var loops = new List<Vector3Int[]>();
        if (edge.Count == 0) return loops;
        var cells = new HashSet<Vector2Int>(edge);
        var left = new HashSet<Vector2Int>(edge);
        var start = TopEdge(left);
        var current = start;
        var loop = new List<Vector3Int> { new(start.X, start.Y, -1) };
        var direction = -2;
        for (var idle = 0; ; idle++)
        {
            direction = FindStep(current, direction, cells, isOuter: loops.Count == 0);
            // A loop may pass cells again, but not for ever.
            if (direction < 0 || idle > 6 * cells.Count + 6)
            {
                LogTools.Error("排序完毕，无法链接顶点");
                return [];
            }
            current = Step(current, direction);
            if (current != start)
            {
                loop.Add(new(current.X, current.Y, direction));
                if (left.Remove(current)) idle = 0;
                continue;
            }
            loop[0] = loop[0] with { Z = direction };
            loops.Add([.. loop]);
            if (left.Count == 0) return loops;
            current = start = TopEdge(left);
            loop = [new(start.X, start.Y, -1)];
            idle = 0;
        }
    }

    /// <summary>Takes out the cell with the highest row, and of several the one with the highest column.</summary>
    private static Vector2Int TopEdge(HashSet<Vector2Int> cells)
    {
        var top = cells.MaxBy(cell => (cell.Y, cell.X));
        cells.Remove(top);
        return top;
    }

    /// <summary>
    /// The next step along the edge: the first one beside the way back, on one hand for the outline, on the other along the
    /// blocked cells of a hole. -1 for none.
    /// </summary>
    private int FindStep(Vector2Int cell, int direction, HashSet<Vector2Int> cells, bool isOuter)
    {
        var back = (direction + 3) % 6;
        for (var j = 1; j <= 6; j++)
        {
            var next = ((isOuter ? back - j : back + j) + 6) % 6;
            if (!cells.Contains(Step(cell, next))) continue;
            if (isOuter || !IsAllowed(Step(cell, (next + 5) % 6)) || !IsAllowed(Step(cell, (next + 1) % 6))) return next;
        }
        return -1;
    }

    /// <summary>
    /// The points of the world along a loop, from corner to corner of its cells, for drawing: on the far side of the cells
    /// with isOutline, else on the near one.
    /// </summary>
    public List<Vector3> EdgeToOutline(Vector3Int[] positions, bool isOutline, Vector3 offset)
    {
        var corners = HexMetrics.Default.positionVERTEX;
        var points = new List<Vector3>();
        var turn = isOutline ? 5 : 1;
        for (var i = 0; i < positions.Length; i++)
        {
            var center = offset + HexCube.FromOffset(new Vector2Int(positions[i].X, positions[i].Y) + _start).ToPosition();
            var (entered, next) = ((positions[i].Z + 3) % 6, positions[(i + 1) % positions.Length].Z);
            var corner = (entered + turn) % 6;
            for (var passed = 1; corner != next; corner = (corner + turn) % 6, passed++)
            {
                if (passed == 6) throw new ArgumentException($"点位错误：{corner}->{next}");
                points.Add(center + new Vector3(corners[corner].X, 0, corners[corner].Y));
            }
        }
        return points;
    }
}
