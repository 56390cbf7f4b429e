namespace Hexmarch.Engine.Entities;

using System.Numerics;

/// <summary>
/// The GJK distance between two convex point sets: the search walks over their Minkowski difference to the point
/// nearest the origin, with a simplex of at most four points.
/// </summary>
internal static class Distance
{
    /// <summary>The shortest vector from the second set to the first; zero when they overlap.</summary>
    public static Vector3 Between(ReadOnlySpan<Vector3> first, ReadOnlySpan<Vector3> second)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        var nearest = corners[0] = first[0] - second[0];
        var count = 1;
        for (var tries = 0; tries < 32; tries++)
        {
            var next = Farthest(first, -nearest) - Farthest(second, nearest);
            var length = nearest.LengthSquared();
            if (
                length < 1e-12f
                || length - Vector3.Dot(nearest, next) <= 1e-6f * length
                || corners[..count].Contains(next)
            )
            {
                break;
            }

            corners[count++] = next;
            nearest = NearestToZero(corners, ref count);
            if (count == 4)
                return Vector3.Zero;
        }
        return nearest;
    }

    public static Vector3 Farthest(ReadOnlySpan<Vector3> points, Vector3 direction)
    {
        var best = points[0];
        var farthest = Vector3.Dot(points[0], direction);
        foreach (var point in points[1..])
        {
            if (Vector3.Dot(point, direction) is var far && far > farthest)
            {
                best = point;
                farthest = far;
            }
        }

        return best;
    }

    /// <summary>
    /// Reduces the simplex to the points that the nearest point lies between; all four mean that the origin is inside.
    /// </summary>
    private static Vector3 NearestToZero(Span<Vector3> c, ref int count)
    {
        if (count == 2)
            return OnLine(c, ref count);
        if (count == 3)
            return OnTriangle(c, ref count);

        Span<Vector3> best = stackalloc Vector3[3];
        Span<Vector3> side = stackalloc Vector3[3];
        var nearest = Vector3.Zero;
        var bestCount = 4;
        for (var left = 0; left < 4; left++)
        {
            for (int i = 0, to = 0; i < 4; i++)
            {
                if (i != left)
                    side[to++] = c[i];
            }

            var normal = Vector3.Cross(side[1] - side[0], side[2] - side[0]);
            // The origin is outside this face when it and the omitted vertex lie on opposite sides of it.
            if (Vector3.Dot(normal, -side[0]) * Vector3.Dot(normal, c[left] - side[0]) > 0)
                continue;
            var sideCount = 3;
            var point = OnTriangle(side, ref sideCount);
            if (bestCount < 4 && point.LengthSquared() >= nearest.LengthSquared())
                continue;
            nearest = point;
            bestCount = sideCount;
            side.CopyTo(best);
        }
        if (bestCount < 4)
            best.CopyTo(c);
        count = bestCount;
        return nearest;
    }

    private static Vector3 OnLine(Span<Vector3> c, ref int count)
    {
        var way = c[1] - c[0];
        var t = -Vector3.Dot(c[0], way) / way.LengthSquared();
        if (t > 0 && t < 1)
            return c[0] + way * t;
        if (t >= 1)
            c[0] = c[1];
        count = 1;
        return c[0];
    }

    private static Vector3 OnTriangle(Span<Vector3> c, ref int count)
    {
        var a = c[0];
        var b = c[1];
        var d = c[2];
        var normal = Vector3.Cross(b - a, d - a);
        if (
            normal.LengthSquared() > 1e-14f
            && Vector3.Dot(Vector3.Cross(b - a, -a), normal) >= 0
            && Vector3.Dot(Vector3.Cross(d - b, -b), normal) >= 0
            && Vector3.Dot(Vector3.Cross(a - d, -d), normal) >= 0
        )
        {
            return normal * (Vector3.Dot(a, normal) / normal.LengthSquared());
        }

        Span<Vector3> line = stackalloc Vector3[2];
        Span<Vector3> best = stackalloc Vector3[2];
        var nearest = new Vector3(float.PositiveInfinity);
        var bestCount = 0;
        for (var i = 0; i < 3; i++)
        {
            line[0] = c[i];
            line[1] = c[(i + 1) % 3];
            var lineCount = 2;
            var point = OnLine(line, ref lineCount);
            if (point.LengthSquared() >= nearest.LengthSquared())
                continue;
            nearest = point;
            bestCount = lineCount;
            line.CopyTo(best);
        }
        best.CopyTo(c);
        count = bestCount;
        return nearest;
    }
}
