namespace Kiv;

using System.Drawing;
using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>Geometry helpers for scenes.</summary>
public static partial class EngineTools
{
    /// <summary>The distance of two neighbouring cells' centres, in units of length.</summary>
    private const float HexStep = 0.86f;

    public static float HexSpeed(float speed) => HexStep / speed;

    public static float LineSpeed(float speed) => 1 / speed;

    /// <summary>Adds or subtracts at most one full turn.</summary>
    public static float ComputeRotation(float value)
    {
        if (value > 360)
            return value - 360;
        if (value < 0)
            return value + 360;
        return value;
    }

    public static SeededRandom GetRandom(int seed) => new(seed);

    /// <summary>Rolls a probability in percent. At 0 no random number is drawn.</summary>
    public static bool IsOk(SeededRandom random, float ratio) => ratio > 0 && ratio > random.Next(0, 100);

    public static T GetComponentRequire<T>(SceneObject obj)
        where T : Component => obj.GetOrAdd<T>();

    public static Component GetComponentRequire(Type type, SceneObject obj) => obj.GetOrAdd(type);

    public static void Swap<T>(ref T a, ref T b) => (a, b) = (b, a);

    public static Colour ChangeAlpha(Colour colour, float alpha) => colour.WithAlpha(alpha);

    /// <summary>Whether two points are nearer than the radius, with distances rounded to hundredths.</summary>
    public static bool AllowRange(Vector3 p1, Vector3 p2, float radius) =>
        (float)Math.Round(Vector3.Distance(p1, p2), 2) < radius;

    public static bool Point2Sphere(Vector3 source, Vector3 target, float targetRadius) =>
        Vector3.Distance(source, target) <= targetRadius;

    public static bool Sphere2Sphere(Vector3 source, float sourceRadius, Vector3 target, float targetRadius) =>
        Point2Sphere(source, target, sourceRadius + targetRadius);

    public static bool Point2Box(Vector3 source, Vector3 target, float targetSize) =>
        Box2Box(source, 0, target, targetSize);

    public static bool Box2Box(Vector3 source, float sourceSize, Vector3 target, float targetSize)
    {
        var apart = Vector3.Abs(source - target);
        return Math.Max(apart.X, Math.Max(apart.Y, apart.Z)) <= (sourceSize + targetSize) / 2;
    }

    public static bool Sphere2Box(Vector3 source, float sourceRadius, Vector3 target, float targetSize)
    {
        var half = new Vector3(targetSize / 2);
        return Point2Sphere(source, Vector3.Clamp(source, target - half, target + half), sourceRadius);
    }

    public static bool Point2Shape(Vector2Int source, Vector2Int target, int width, int height) =>
        Math.Abs(source.X - target.X) <= width / 2 && Math.Abs(source.Y - target.Y) <= height / 2;

    /// <summary>
    /// Whether two rectangles overlap or touch. Each is given by a corner and its size, which may be negative.
    /// </summary>
    public static bool Overlaps(Rectangle first, Rectangle other)
    {
        return Touch(first.X, first.Width, other.X, other.Width) && Touch(first.Y, first.Height, other.Y, other.Height);

        static bool Touch(int a, int aSize, int b, int bSize) =>
            Math.Min(a, a + aSize) <= Math.Max(b, b + bSize) && Math.Min(b, b + bSize) <= Math.Max(a, a + aSize);
    }

    public static bool IsPointInPolygon(Vector2Int[] vertexs, Vector2 p) =>
        IsPointInPolygon(Array.ConvertAll(vertexs, cell => new Vector2(cell.X, cell.Y)), p);

    public static bool IsPointInPolygon(Vector2[] vertexs, Vector2 p) =>
        MapTools.IsPointInPolygon(MathTools.ToVector3(p), Array.ConvertAll(vertexs, MathTools.ToVector3));

    /// <summary>Whether the point lies inside the polygon: seen from there, its corners make up a full turn.</summary>
    public static bool IsInPlane(Vector3[] vecs, Vector3 pos)
    {
        var turn = 0f;
        for (var i = 0; i < vecs.Length; i++)
            turn += Vectors.Angle(vecs[i] - pos, vecs[(i + 1) % vecs.Length] - pos);
        return MathF.Abs(turn - 360) <= 0.1f;
    }

    /// <summary>Where the line of a ray meets a plane.</summary>
    public static Vector3 RayToPlane(Vector3 point, Vector3 direct, Vector3 planeNormal, Vector3 planePoint)
    {
        var way = direct.Normalised();
        return point + way * (Vector3.Dot(planeNormal, planePoint - point) / Vector3.Dot(planeNormal, way));
    }

    /// <summary>Where two lines on the ground cross; the origin for parallel ones.</summary>
    public static Vector3 LineToLine(Vector3 lineAStart, Vector3 lineAEnd, Vector3 lineBStart, Vector3 lineBEnd)
    {
        var a = lineAEnd - lineAStart;
        var b = lineBEnd - lineBStart;
        var cross = a.X * b.Z - a.Z * b.X;
        if (cross == 0)
            return Vector3.Zero;
        var between = lineBStart - lineAStart;
        var along = (between.X * b.Z - between.Z * b.X) / cross;
        return new(lineAStart.X + a.X * along, 0, lineAStart.Z + a.Z * along);
    }
}
