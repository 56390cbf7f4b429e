namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Polygons on the ground plane.</summary>
public static partial class Polygons
{
    /// <summary>A mesh that is seen from above; without triangles when the outline cannot be filled.</summary>
    public static Mesh GenPolyMesh(IReadOnlyList<Vector3> points)
    {
        var mesh = new Mesh();
        mesh.Positions.AddRange(points);
        mesh.Triangles.AddRange(PolygonToTriangles(points, flipTriangle: true));
        mesh.RecalculateNormals();
        mesh.Changed();
        return mesh;
    }

    public static int[] PolygonToTriangles(IReadOnlyList<Vector3> points, bool flipTriangle)
    {
        var triangulation = new PolygonTool.Triangulation(points);
        triangulation.SetCompareAxle(PolygonTool.CompareAxle.Y);
        var triangles = triangulation.GetTriangles() ?? [];
        for (var i = 0; flipTriangle && i + 2 < triangles.Length; i += 3)
            (triangles[i + 1], triangles[i + 2]) = (triangles[i + 2], triangles[i + 1]);
        return triangles;
    }

    /// <summary>As seen from below: from above, with x to the right and z up, such a ring turns clockwise.</summary>
    public static bool IsCounterClockwise(IReadOnlyList<Vector3> points)
    {
        var sum = 0f;
        for (var i = 0; i < points.Count; i++)
        {
            var next = points[(i + 1) % points.Count];
            sum += (next.X - points[i].X) * (points[i].Z + next.Z);
        }
        return sum > 0;
    }
}
