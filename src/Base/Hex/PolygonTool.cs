namespace Kiv;

using System.Numerics;

public static class PolygonTool
{
    /// <summary>The axis along which a polygon is projected.</summary>
    public enum CompareAxle
    {
        X,
        Y,
        Z,
    }

    /// <summary>
    /// Ear-clipping triangulation of a simple polygon. On the ground its points must run anticlockwise, with x to the
    /// right and z upward.
    /// </summary>
    public sealed class Triangulation(IReadOnlyList<Vector3> polygonVertexs)
    {
        private const float Rounding = 1e-4f;

        private CompareAxle _compareAxle = CompareAxle.Y;

        public void SetCompareAxle(CompareAxle axle) => _compareAxle = axle;

        /// <summary>Three vertex indices for each triangle; null when the polygon cannot be triangulated.</summary>
        public int[]? GetTriangles()
        {
            var points = polygonVertexs.Select(Project).ToArray();
            var ring = Enumerable.Range(0, points.Length).ToList();
            var triangles = new List<int>();
            while (ring.Count > 2)
            {
                var ear = FindEar(ring, points);
                if (ear < 0)
                    return null;
                triangles.AddRange([
                    ring[(ear + ring.Count - 1) % ring.Count],
                    ring[ear],
                    ring[(ear + 1) % ring.Count],
                ]);
                ring.RemoveAt(ear);
            }
            return [.. triangles];
        }

        /// <summary>
        /// An ear is a convex corner whose triangle contains no other vertex. One on its border is avoided while it can be: a
        /// straight stretch of the outline may leave nothing else.
        /// </summary>
        private static int FindEar(List<int> ring, Vector2[] points)
        {
            var ear = FindEar(ring, points, margin: 0);
            return ear >= 0 ? ear : FindEar(ring, points, margin: Rounding);
        }

        /// <param name="margin">how far inside a triangle a vertex does not matter yet, as twice the area that it spans with a side</param>
        private static int FindEar(List<int> ring, Vector2[] points, float margin)
        {
            var count = ring.Count;
            for (var i = 0; i < count; i++)
            {
                var previous = points[ring[(i + count - 1) % count]];
                var corner = points[ring[i]];
                var next = points[ring[(i + 1) % count]];
                if (Cross(corner - previous, next - corner) > 0)
                    continue;
                var isEar = true;
                for (var other = 2; isEar && other < count - 1; other++)
                    isEar = !IsIn(points[ring[(i + other) % count]], previous, corner, next, margin);
                if (isEar)
                    return i;
            }
            return -1;
        }

        /// <summary>Whether a point of the ground lies in a triangle or on its border.</summary>
        public static bool IsIn(Vector3 p, Vector3 a, Vector3 b, Vector3 c) =>
            IsIn(new Vector2(p.X, p.Z), new(a.X, a.Z), new(b.X, b.Z), new(c.X, c.Z), margin: 0);

        private static bool IsIn(Vector2 p, Vector2 a, Vector2 b, Vector2 c, float margin)
        {
            var first = Cross(p - a, p - b);
            var second = Cross(p - b, p - c);
            var third = Cross(p - c, p - a);
            return (first >= margin && second >= margin && third >= margin)
                || (first <= -margin && second <= -margin && third <= -margin);
        }

        private static float Cross(Vector2 u, Vector2 w) => u.Y * w.X - u.X * w.Y;

        private Vector2 Project(Vector3 point) =>
            _compareAxle switch
            {
                CompareAxle.X => new(point.Z, point.Y),
                CompareAxle.Y => new(point.X, point.Z),
                _ => new(point.Y, point.X),
            };
    }
}
