/*
 * Rejects spheres that lie wholly outside a camera's view: the constructor takes six planes from a
 * matrix into clip space, and Sees measures the centre against them.
 */
namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A camera's view frustum, as six planes that face inwards.</summary>
internal readonly struct Frustum
{
    private readonly Vector4 _left;
    private readonly Vector4 _right;
    private readonly Vector4 _bottom;
    private readonly Vector4 _top;
    private readonly Vector4 _near;
    private readonly Vector4 _far;

    public Frustum(in Matrix4x4 toScreen)
    {
        // Vectors multiply from the left, so the matrix's columns yield clip x, y, z and w;
        // inside, each of x, y and z lies between -w and w.
        var m = Matrix4x4.Transpose(toScreen);
        _left = Plane(m.W + m.X);
        _right = Plane(m.W - m.X);
        _bottom = Plane(m.W + m.Y);
        _top = Plane(m.W - m.Y);
        _near = Plane(m.W + m.Z);
        _far = Plane(m.W - m.Z);

        // A normal of length 1 makes the dot product a distance, comparable with a radius.
        static Vector4 Plane(Vector4 plane) => plane / plane.AsVector3().Length();
    }

    public bool Sees(Vector3 centre, float radius)
    {
        var point = new Vector4(centre, 1);
        return Vector4.Dot(_left, point) >= -radius
            && Vector4.Dot(_right, point) >= -radius
            && Vector4.Dot(_bottom, point) >= -radius
            && Vector4.Dot(_top, point) >= -radius
            && Vector4.Dot(_near, point) >= -radius
            && Vector4.Dot(_far, point) >= -radius;
    }
}
