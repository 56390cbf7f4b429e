namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Geometry tests for map pieces on the ground plane.</summary>
public static partial class MapTools
{
    /// <summary>Whether two circles touch.</summary>
    public static bool C(Vector3 point1, float r1, Vector3 point2, float r2) => r1 + r2 >= Distance(point1, point2);

    public static float Distance(Vector3 first, Vector3 second) => Vector3.Distance(first, second);

    public static bool IsPointInPolygon(Vector3 point, Vector3[] polygon)
    {
        var inside = false;
        for (int i = 0, j = polygon.Length - 1; i < polygon.Length; j = i++)
        {
            var a = polygon[i];
            var b = polygon[j];
            if (point.Z < b.Z != point.Z < a.Z && point.X - a.X < (b.X - a.X) * (point.Z - a.Z) / (b.Z - a.Z))
                inside = !inside;
        }
        return inside;
    }

    /// <summary>Whether a corner of the first piece lies in the second.</summary>
    public static bool Collide(in MapIndex first, in MapIndex second)
    {
        foreach (var corner in first.node)
        {
            if (IsPointInPolygon(corner, second.node))
                return true;
        }

        return false;
    }

    /// <summary>Whether the projections of two outlines on an axis overlap.</summary>
    public static bool Overlaps(Vector3 axis, Vector3[] firstNodes, Vector3[] secondNodes)
    {
        var (min1, max1) = Project(firstNodes);
        var (min2, max2) = Project(secondNodes);
        return max1 > max2 ? min1 < max2 : min2 < max1;

        (float, float) Project(Vector3[] nodes) =>
            (nodes.Min(node => Vector3.Dot(node, axis)), nodes.Max(node => Vector3.Dot(node, axis)));
    }

    /// <summary>The nearest earlier piece; the first piece when there is none.</summary>
    public static void FindLatest(MapIndex[] r, int index, out MapIndex latest)
    {
        var from = r[index].Position;
        latest = index == 0 ? r[0] : r.Take(index).MinBy(piece => Distance(piece.Position, from));
    }

    public static void FindLatestPoint(Vector3 center, Vector3[] nodes, out Vector3 latest) =>
        latest = nodes.MinBy(node => Distance(node, center));

    public static float Angle(Vector3 link, Vector3 source, Vector3 target) => MathTools.GetAngle(source, link, target);

    public static Vector3 RotateRound(Vector3 position, Vector3 center, Vector3 axis, float angle) =>
        center
        + Vector3.Transform(
            position - center,
            Quaternion.CreateFromAxisAngle(axis.Normalised(), angle * Vectors.ToRadians)
        );

    /// <summary>The corner's quadrant if it is still free; 0 otherwise, and for a corner on an axis.</summary>
    public static int UpdateQuadrant(int quadrant, Vector3 tNode)
    {
        var side = (tNode.X, tNode.Z) switch
        {
            (> 0, > 0) => Quadrant.LT,
            (< 0, > 0) => Quadrant.RT,
            (> 0, < 0) => Quadrant.LB,
            (< 0, < 0) => Quadrant.RB,
            _ => 0,
        };
        return quadrant & side;
    }

    /// <summary>
    /// The intersection of two circles that lies towards the quadrant, truncated to integers. The origin when they do
    /// not intersect.
    /// </summary>
    public static Vector3 Insect(byte quadrant, Vector3 point1, float r1, Vector3 point2, float r2)
    {
        var d = Distance(point1, point2);
        if (!(d < r1 + r2) || !(d > MathF.Abs(r1 - r2)))
            return Vector3.Zero;

        var a = (r1 * r1 - r2 * r2 + d * d) / (2 * d);
        double dx = point2.X - point1.X;
        double dz = point2.Z - point1.Z;
        var (x, z) = (point1.X + a * dx / d, point1.Z + a * dz / d);
        var f = Math.Sqrt((double)r1 * r1 - (double)a * a) / d;
        var first = new Vector3((int)(x - f * dz), 0, (int)(z + f * dx));
        var second = new Vector3((int)(x + f * dz), 0, (int)(z - f * dx));
        var takesFirst = quadrant switch
        {
            Quadrant.LT => first.Z > second.Z || first.X > second.X,
            Quadrant.RT => first.Z > second.Z || first.X < second.X,
            Quadrant.LB => first.Z < second.Z || first.X > second.X,
            Quadrant.RB => first.Z < second.Z || first.X < second.X,
            _ => true,
        };
        return takesFirst ? first : second;
    }
}
