namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Angles and rotations in the ground plane, and points along lines and curves.</summary>
public static partial class MathTools
{
    /// <summary>The point on the ground plane.</summary>
    public static Vector2 ToVector2(Vector3 v) => new(v.X, v.Z);

    public static Vector3 ToVector3(Vector2 v) => new(v.X, 0, v.Y);

    /// <summary>The point on the screen plane.</summary>
    public static Vector2 ToUIVector2(Vector3 v) => new(v.X, v.Y);

    public static Vector3 ToUIVector3(Vector2 v) => new(v, 0);

    public static double Radians(float angle) => angle * Math.PI / 180;

    /// <summary>Subtracts at most one full turn.</summary>
    public static int FormatAngle(int angle) => angle < 360 ? angle : angle - 360;

    /// <summary>The angle at b, from 0 to 180.</summary>
    public static float GetAngle(Vector2Int a, Vector2Int b, Vector2Int c) =>
        GetAngle(new Vector3(a.X, a.Y, 0), new Vector3(b.X, b.Y, 0), new Vector3(c.X, c.Y, 0));

    public static float GetAngle(Vector3 a, Vector3 b, Vector3 c) => Vectors.Angle(a - b, c - b);

    /// <summary>The direction from b to a, from 0 to 360; 0 when the points are equal.</summary>
    public static float GetAngle(Vector2 a, Vector2 b)
    {
        var direction = (a - b).Normalised();
        var angle = MathF.Atan2(direction.Y, direction.X) * Vectors.ToDegrees;
        return angle < 0 ? angle + 360 : angle;
    }

    /// <summary>The horizontal angle of a as seen from b: 0 towards +x, 90 towards +z.</summary>
    public static float GetHAngle(Vector3 a, Vector3 b) => GetAngle(ToVector2(a), ToVector2(b));

    /// <summary>The elevation of a above b in degrees; 180 when the points are equal.</summary>
    public static float GetVAngle(Vector3 a, Vector3 b) =>
        180 - GetAngle(new Vector2(0, a.Y), new Vector2(Vector2.Distance(ToVector2(a), ToVector2(b)), b.Y));

    /// <summary>Rotates the point about the origin; the angle is in radians.</summary>
    public static Vector2 Rotate(Vector2 p, float angle)
    {
        var (sin, cos) = Math.SinCos(angle);
        return new((float)(p.X * cos - p.Y * sin), (float)(p.Y * cos + p.X * sin));
    }

    public static Vector3 Rotate(Vector3 p, float angle) => ToVector3(Rotate(ToVector2(p), angle));

    /// <summary>Rotates a about the vertical axis through c; the angle is in degrees.</summary>
    public static Vector3 RotationPoint(Vector3 c, Vector3 a, float angle)
    {
        var (sin, cos) = MathF.SinCos(angle * Vectors.ToRadians);
        var d = a - c;
        return c + new Vector3(d.X * cos + d.Z * sin, d.Y, -d.X * sin + d.Z * cos);
    }

    /// <summary>The vector from one to two on the ground, rotated by an angle in radians.</summary>
    public static Vector3 GetThreePoint(Vector3 one, Vector3 two, float a) => Rotate(two - one, a);

    public static Vector3 GetMiddle(Vector3 start, Vector3 end) => (start + end) * 0.5f;

    public static Vector3 Midpoint(Vector3 a, Vector3 b) => GetMiddle(a, b);

    /// <summary>The point at this distance along the line to the end.</summary>
    public static Vector3 GetPoint(Vector3 start, Vector3 end, float d) => start + (end - start).Normalised() * d;

    public static float Lerp(float a, float b, float t) => a + (b - a) * t;

    public static Vector2 Lerp(Vector2 a, Vector2 b, float t) => a + (b - a) * t;

    public static Vector3 Lerp(Vector3 a, Vector3 b, float t) => a + (b - a) * t;

    public static Vector4 Lerp(Vector4 a, Vector4 b, float t) => a + (b - a) * t;

    /// <summary>Where t lies between a and b, from 0 to 1.</summary>
    public static float Normalized(float a, float b, float t)
    {
        if (t < a)
            return 0;
        if (t > b)
            return 1;
        return (t - a) / (b - a);
    }

    public static Vector2 GetCenter(IReadOnlyList<Vector2> points) =>
        points.Aggregate(Vector2.Zero, static (sum, p) => sum + p) / points.Count;

    public static Vector3 GetCenter(IReadOnlyList<Vector3> points) =>
        points.Aggregate(Vector3.Zero, static (sum, p) => sum + p) / points.Count;

    public static bool Equal(Vector3 a, Vector3 b) => a == b;

    /// <summary>A point of the quadratic Bezier curve from a to c with the control point b.</summary>
    public static Vector3 SBLP(Vector3 a, Vector3 b, Vector3 c, float v) => Lerp(Lerp(a, b, v), Lerp(b, c, v), v);

    public static Vector3 CalculateCubicBezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2) =>
        (1 - t) * (1 - t) * p0 + 2 * (1 - t) * t * p1 + t * t * p2;

    /// <summary>The curve as a polyline with this number of segments.</summary>
    public static Vector3[] GetBezierList(Vector3 startPoint, Vector3 controlPoint, Vector3 endPoint, int segmentNum)
    {
        var points = new Vector3[segmentNum + 1];
        points[0] = startPoint;
        for (var i = 1; i <= segmentNum; i++)
            points[i] = CalculateCubicBezierPoint(i / (float)segmentNum, startPoint, controlPoint, endPoint);
        return points;
    }

    /// <summary>Rounds every corner of a closed outline; the first corner comes last.</summary>
    public static List<Vector3> SoftenOutline(Vector3[] l)
    {
        var soft = new List<Vector3>(l.Length);
        for (var i = 1; i <= l.Length; i++)
            soft.Add(SBLP(l[i - 1], l[i % l.Length], l[(i + 1) % l.Length], 0.5f));
        return soft;
    }

    /// <summary>A saw-tooth polyline towards the end. It stops one step short of the end.</summary>
    public static List<Vector3> SerrationLine(Vector3 start, Vector3 end, int times)
    {
        var step = (end - start).Normalised() * (Vector3.Distance(start, end) / times);
        var line = new List<Vector3> { start };
        for (var i = 1; i < times; i++)
        {
            var last = line[^1];
            line.Add(last + (IsOdd(i) ? new Vector3(0, 0, step.Z) : new Vector3(step.X, 0, 0)));
            line.Add(last + step);
        }
        return line;
    }
}
