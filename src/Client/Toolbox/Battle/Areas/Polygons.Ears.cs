namespace Kiv;

using System.Numerics;
using Hexmarch;
using static PolygonTool.Triangulation;

// A polygon can also be cut into triangles ear by ear.
public static partial class Polygons
{
    /// <summary>Three indices for each triangle; nothing at all when an ear is not found in time.</summary>
    public static int[] Triangulate(IReadOnlyList<Vector3> points)
    {
        var left = Enumerable.Range(0, points.Count).ToList();
        var triangles = new List<int>();
        var at = points.Count - 1;
        int Place(int step) => (at + step) % left.Count;
        for (var budget = 2 * points.Count + 1; left.Count >= 3; budget -= 2)
        {
            var tries = budget;
            while (--tries > 0 && !IsEar(points, left[at], left[Place(1)], left[Place(2)], left))
                at = Place(2);
            if (tries <= 0)
                return [];
            triangles.AddRange(left[at], left[Place(1)], left[Place(2)]);
            var (corner, next) = (Place(1), Place(2));
            left.RemoveAt(corner);
            at = next % left.Count;
        }
        return [.. triangles];
    }

    /// <summary>The corner b turns the right way, and no other point lies in its triangle.</summary>
    public static bool IsEar(IReadOnlyList<Vector3> points, int a, int b, int c, IEnumerable<int> others)
    {
        var toCorner = (points[b] - points[a]) with { Y = 0 };
        var toLast = (points[c] - points[a]) with { Y = 0 };
        return Vectors.SignedAngle(toCorner, toLast, -Vector3.UnitY) > 0
            && !others.Any(i => i != a && i != b && i != c && IsIn(points[i], points[a], points[b], points[c]));
    }

    /// <summary>A point on an edge is inside.</summary>
    public static bool PointInTriangle(Vector2 point, Vector2 a, Vector2 b, Vector2 c) =>
        IsIn(MathTools.ToVector3(point), MathTools.ToVector3(a), MathTools.ToVector3(b), MathTools.ToVector3(c));
}
