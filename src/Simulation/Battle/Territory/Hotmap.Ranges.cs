namespace Core.Utils;

using System.Numerics;
using Hexmarch;

/// <summary>Squares, rings and lines on the grid. A range is (x, y, radius) or, on a line, (middle, half width, anything).</summary>
public sealed partial class Hotmap
{
    /// <summary>The outlines of several squares together; their middles are map cells.</summary>
    public List<Vector3Int[]> AddMulti(IReadOnlyCollection<Vector3Int> positions)
    {
        var all = new HashSet<Vector2Int>();
        var borders = new List<Vector2Int>();
        foreach (var square in positions)
        {
            var (middle, r) = (new Vector2Int(square.X, square.Y) - _start, square.Z);
            for (var i = -r; i <= r; i++)
            {
                for (var j = -r; j <= r; j++)
                {
                    var cell = middle + new Vector2Int(i, j);
                    all.Add(cell);
                    if (Math.Max(Math.Abs(i), Math.Abs(j)) == r) borders.Add(cell);
                }
            }
        }
        return SortEdge(positions.Count > 1 ? FilterEdges(all, borders) : borders);
    }

    /// <summary>A closed ring of points around a place, quarter by quarter.</summary>
    public static List<Vector2> AddRange(Vector2 position, int r)
    {
        var arc = new List<Vector2>();
        for (float a = 0, b = r; a <= r;)
        {
            if (Math.Sqrt((double)b * b + (double)a * a) - r > 0.5) { b--; continue; }
            arc.Add(new(b, a));
            a++;
        }
        var back = Enumerable.Reverse(arc).ToList();
        return [.. Quarter(back, 1, 1), .. Quarter(arc, 1, -1), .. Quarter(back, -1, -1), .. Quarter(arc, -1, 1)];

        IEnumerable<Vector2> Quarter(List<Vector2> points, int x, int y) => points.Select(point => position + point * new Vector2(x, y));
    }

    /// <summary>Ranges on a line, in clusters of those that overlap.</summary>
    public static List<Vector3Int[]> MergeRange(IEnumerable<Vector3Int> positions)
    {
        var pool = positions.ToList();
        var clusters = new List<Vector3Int[]>();
        while (pool.Count > 0)
        {
            var cluster = new List<Vector3Int>();
            FindIntersection(pool[0], pool, cluster);
            clusters.Add([.. cluster]);
        }
        return clusters;
    }

    private static void FindIntersection(Vector3Int current, List<Vector3Int> all, List<Vector3Int> result)
    {
        result.Add(current);
        all.Remove(current);
        for (var i = 0; i < all.Count; i++)
            if (p2p(current, all[i])) FindIntersection(all[i], all, result);
    }

    /// <summary>Whether two ranges on a line overlap. One of a negative width overlaps nothing.</summary>
    public static bool p2p(Vector3Int sourcePosition, Vector3Int targetPosition) =>
        ((sourcePosition.Y | targetPosition.Y) & 1 << 30) == 0
        && sourcePosition.X - sourcePosition.Y <= targetPosition.X + targetPosition.Y
        && sourcePosition.X + sourcePosition.Y >= targetPosition.X - targetPosition.Y;

    /// <summary>The cells of a straight line, without its last one.</summary>
    public static List<Vector2Int> setLine(Vector2Int start, Vector2Int end)
    {
        var way = end - start;
        var count = Math.Max(Math.Abs(way.X), Math.Abs(way.Y));
        var step = new Vector2(way.X, way.Y) / count;
        var at = new Vector2(start.X, start.Y);
        var cells = new List<Vector2Int>();
        for (var i = 0; i < count; i++, at += step) cells.Add(new((int)Math.Round(at.X), (int)Math.Round(at.Y)));
        return cells;
    }
}
