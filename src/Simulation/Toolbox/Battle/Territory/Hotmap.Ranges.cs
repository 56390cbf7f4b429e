namespace Core.Utils;

using System.Numerics;
using Hexmarch;

/// <summary>
/// Squares, rings and clusters of ranges. A square is (x, y, radius); a range on a line is (centre, half-width,
/// unused).
/// </summary>
public sealed partial class Hotmap
{
    /// <summary>The outlines of the union of several squares, whose centres are map cells.</summary>
    public List<Vector3Int[]> AddMulti(IEnumerable<Vector3Int> positions)
    {
        var all = new HashSet<Vector2Int>();
        foreach (var square in positions)
            all.UnionWith(HotGrid.Fill(new Vector2Int(square.X, square.Y) - SG.start, square.Z));
        return Outline(all);
    }

    /// <summary>A closed ring of points around a position.</summary>
    public static List<Vector2> AddRange(Vector2 position, int r)
    {
        var arc = HotGrid.GetEdge(r);
        var back = Enumerable.Reverse(arc).ToList();
        return [.. Quarter(back, R1), .. Quarter(arc, R2), .. Quarter(back, R3), .. Quarter(arc, R4)];

        IEnumerable<Vector2> Quarter(List<Vector2> points, Vector2Int sign) =>
            points.Select(point => position + point * new Vector2(sign.X, sign.Y));
    }

    /// <summary>Clusters overlapping ranges on a line.</summary>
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

    /// <summary>Moves a range and, recursively, those that overlap it from the pool to the result.</summary>
    public static void FindIntersection(Vector3Int current, List<Vector3Int> all, List<Vector3Int> result)
    {
        result.Add(current);
        all.Remove(current);
        for (var i = 0; i < all.Count; i++)
        {
            if (p2p(current, all[i]))
                FindIntersection(all[i], all, result);
        }
    }

    /// <summary>Whether two ranges on a line overlap. A range of negative width overlaps nothing.</summary>
    public static bool p2p(Vector3Int sourcePosition, Vector3Int targetPosition) =>
        ((sourcePosition.Y | targetPosition.Y) & 1 << 30) == 0
        && sourcePosition.X - sourcePosition.Y <= targetPosition.X + targetPosition.Y
        && sourcePosition.X + sourcePosition.Y >= targetPosition.X - targetPosition.Y;
}
