namespace Hexmarch.Engine.Entities;

using System.Numerics;

/// <summary>
/// A convex collider shape: the hull of some points, grown by a radius. That covers spheres (one point), capsules (two)
/// and boxes (eight corners, no radius).
/// </summary>
[Saved]
public struct SolidShape
{
    /// <summary>Middle of a sphere or box, one end of a capsule.</summary>
    public Vector3 centre;

    /// <summary>The other end of a capsule, seen from the first.</summary>
    public Vector3 length;

    /// <summary>Edges of a box.</summary>
    public Vector3 size;
    public float radius;

    public static SolidShape Sphere(float radius, Vector3 centre = default) =>
        new() { radius = radius, centre = centre };

    public static SolidShape Box(Vector3 size, Vector3 centre = default) => new() { size = size, centre = centre };

    public static SolidShape Capsule(Vector3 from, Vector3 to, float radius) =>
        new()
        {
            centre = from,
            length = to - from,
            radius = radius,
        };

    /// <summary>Writes the corner points as they stand in the world, and tells how many there are.</summary>
    internal readonly int Corners(in Matrix4x4 place, Span<Vector3> corners)
    {
        var count = 1;
        if (size != Vector3.Zero)
            count = 8;
        else if (length != Vector3.Zero)
            count = 2;
        for (var i = 0; i < count; i++)
        {
            var corner =
                count == 8 ? size * new Vector3((i & 1) - 0.5f, (i >> 1 & 1) - 0.5f, (i >> 2) - 0.5f) : length * i;
            corners[i] = Vector3.Transform(centre + corner, place);
        }
        return count;
    }
}
