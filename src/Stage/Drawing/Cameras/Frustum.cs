/*
 * Takes six planes out of a camera's matrix and tests spheres against them.
 */
namespace Hexmarch;

using System.Numerics;

/// <summary>The room that a camera sees, as six planes that face inwards.</summary>
internal readonly struct Frustum
{
    private readonly Vector4 _left, _right, _bottom, _top, _near, _far;

    public Frustum(in Matrix4x4 toScreen)
    {
        // System.Numerics multiplies row vectors, so each clip coordinate comes from a column;
        // transposing makes it a row.
        var m = Matrix4x4.Transpose(toScreen);
        var (x, y, z, w) = (Row(m, 0), Row(m, 1), Row(m, 2), Row(m, 3));
        (_left, _right, _bottom) = (Plane(w + x), Plane(w - x), Plane(w + y));
        (_top, _near, _far) = (Plane(w - y), Plane(w + z), Plane(w - z));

        static Vector4 Row(in Matrix4x4 m, int i) => new(m[i, 0], m[i, 1], m[i, 2], m[i, 3]);
        // With a normal of length 1 the dot product in Sees is a distance, comparable with a
        // radius.
        static Vector4 Plane(Vector4 plane) => plane / new Vector3(plane.X, plane.Y, plane.Z).Length();
    }

    /// <summary>
    /// False only when the sphere lies wholly behind one plane; near a corner it may pass though it
    /// is outside.
    /// </summary>
    public bool Sees(Vector3 centre, float radius)
    {
        var point = new Vector4(centre, 1);
        return Vector4.Dot(_left, point) >= -radius && Vector4.Dot(_right, point) >= -radius
            && Vector4.Dot(_bottom, point) >= -radius && Vector4.Dot(_top, point) >= -radius
            && Vector4.Dot(_near, point) >= -radius && Vector4.Dot(_far, point) >= -radius;
    }
}
