namespace Hexmarch.Engine.Rendering;

using System.Numerics;

/// <summary>Geometry whose triangles are rebuilt for every camera and frame: ribbons, trails, particles.</summary>
internal interface IDynamicGeometry
{
    SceneObject SceneObject { get; }
    Material Material { get; }

    /// <summary>Writes its triangles in world space.</summary>
    void Write(QuadWriter pen, in CameraView sight);
}

/// <summary>A camera's position, axes, view-projection matrix, frustum and culling mask.</summary>
internal readonly record struct CameraView(
    Vector3 Eye,
    Vector3 Right,
    Vector3 Up,
    Matrix4x4 ToScreen,
    Frustum Frustum,
    uint Layers
);

/// <summary>Writes double-sided quads.</summary>
internal sealed class QuadWriter(StreamingVertexBuffer<Vertex> buffer)
{
    private const uint Upwards = 127 << 8;
    private uint _traits;

    /// <summary>For the following quads: 1 blends additively.</summary>
    public float Glow
    {
        set => _traits = Vertex.Pack(new(0, 0, 0, value));
    }

    /// <summary>
    /// On the picture, x runs from <paramref name="from"/> at the side a-b to <paramref name="to"/> at c-d, y from a to
    /// b.
    /// </summary>
    public void Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d, uint colourAB, uint colourCD, float from, float to)
    {
        var corners = buffer.Room(6);
        corners[0] = corners[3] = Corner(a, colourAB, from, 0);
        corners[1] = Corner(b, colourAB, from, 1);
        corners[2] = corners[4] = Corner(c, colourCD, to, 1);
        corners[5] = Corner(d, colourCD, to, 0);
        buffer.Take(6);
    }

    private Vertex Corner(Vector3 at, uint colour, float x, float y) =>
        new()
        {
            Position = at,
            Colour = colour,
            NormalAndPart = Upwards,
            Traits = _traits,
            TexturePoint = new(x, y),
        };
}
