namespace Kiv;

using System.Runtime.CompilerServices;
using Hexmarch;
using Hexmarch.Engine;
using Vector3 = System.Numerics.Vector3;

/// <summary>
/// Removes the side faces of ground that is surrounded by ground of the same height, since they are never visible.
/// </summary>
internal static class HiddenFaceRemoval
{
    /// <summary>A side of a cell lies at least so far from its middle; banks and kerbs lie further in.</summary>
    private const float NearestSide = 0.42f;

    private static readonly ConditionalWeakTable<Mesh, Mesh> Surfaces = [];

    public static void Hide(SceneObject piece)
    {
        if (piece.Get<MeshRenderer>() is { Mesh: { } mesh } renderer)
            renderer.Mesh = Surfaces.GetValue(mesh, SurfaceOf);
    }

    /// <summary>
    /// The same mesh without the upright sides of the cell. A ramp rises above its cell and keeps those parts.
    /// </summary>
    private static Mesh SurfaceOf(Mesh mesh)
    {
        var surface = new Mesh();
        surface.Append(mesh, System.Numerics.Matrix4x4.Identity);
        surface.Triangles.Clear();
        foreach (var (a, b, c) in mesh.Triangles.Chunk(3).Select(corners => (corners[0], corners[1], corners[2])))
        {
            var face = Vector3
                .Cross(mesh.Positions[b] - mesh.Positions[a], mesh.Positions[c] - mesh.Positions[a])
                .Normalised();
            var isSide = MathF.Abs(face.Y) < 0.01f && MathF.Abs(Vector3.Dot(face, mesh.Positions[a])) > NearestSide;
            var top = MathF.Max(mesh.Positions[a].Y, MathF.Max(mesh.Positions[b].Y, mesh.Positions[c].Y));
            if (!isSide || top > 0.001f)
                surface.Triangles.AddRange([a, b, c]);
        }
        surface.DropUnused();
        surface.Changed();
        return surface;
    }
}
