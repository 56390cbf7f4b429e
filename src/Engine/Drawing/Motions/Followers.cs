namespace Hexmarch.Engine;

using System.Numerics;
using System.Runtime.CompilerServices;

/// <summary>
/// Small copies of a figure that walk behind it as a part of its own mesh, so that they cost the main thread nothing.
/// <c>Shaders/world.vert</c> moves them to their places.
/// </summary>
public static class Followers
{
    public const int Most = 2;

    /// <summary>A follower's vertices name their part with this added once or twice: there are fewer parts than that.</summary>
    private const int Step = 10;

    /// <summary>Where the last of them walks. The mesh must not be culled while he is in the picture.</summary>
    private static readonly Vector3 End = new(0, 0, -0.6f);

    private static readonly ConditionalWeakTable<Mesh, Mesh[]> Made = [];

    /// <summary>The figure's mesh with so many followers.</summary>
    public static Mesh Behind(Mesh figure, int number) =>
        number == 0 ? figure : Made.GetValue(figure, MakeAll)[Math.Min(number, Most) - 1];

    private static Mesh[] MakeAll(Mesh figure) => [Make(figure, 1), Make(figure, Most)];

    private static Mesh Make(Mesh figure, int number)
    {
        var mesh = new Mesh();
        for (var copy = 0; copy <= number; copy++)
        {
            var first = mesh.Traits.Count;
            mesh.Append(figure, Matrix4x4.Identity);
            for (var i = first; i < mesh.Traits.Count; i++)
                mesh.Traits[i] = mesh.Traits[i] with { Part = (Part)((int)mesh.Traits[i].Part + Step * copy) };
        }
        var end = new Mesh();
        end.Positions.Add(End);
        mesh.Append(end, Matrix4x4.Identity);
        mesh.Changed();
        return mesh;
    }
}
