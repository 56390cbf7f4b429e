namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>
/// Static batching: joins all meshes below its object into one mesh for each material, and disables the single
/// renderers.
/// </summary>
public sealed class MeshCombiner : Component
{
    /// <summary>How much a paint's shade differs from thing to thing, as in <c>Shaders/world.vert</c>.</summary>
    private const float Shades = 0.35f;

    public void Combine()
    {
        Matrix4x4.Invert(SceneObject.Matrix, out var toHere);
        foreach (
            var alike in SceneObject
                .FindAll<MeshRenderer>()
                .Where(one => one is { IsShown: true, Mesh: not null, Materials.Length: 1 })
                .ToLookup(one => one.Materials[0])
        )
        {
            var joined = new Mesh();
            joined.Reserve(alike.Sum(one => one.Mesh!.Positions.Count), alike.Sum(one => one.Mesh!.Triangles.Count));
            foreach (var one in alike)
            {
                var first = joined.Positions.Count;
                joined.Append(one.Mesh!, one.SceneObject.Matrix * toHere);
                KeepShade(joined, first, one.SceneObject.Position);
                one.IsEnabled = false;
            }
            joined.Changed();
            var whole = SceneObject.Add<MeshRenderer>();
            whole.Mesh = joined;
            whole.Materials = [alike.Key];
        }
    }

    /// <summary>
    /// The shader derives an object's shade from its position, and combined meshes share one position.
    /// </summary>
    private static void KeepShade(Mesh joined, int first, Vector3 place)
    {
        var spot =
            MathF.Sin(MathF.Floor(place.X * 8 + 0.5f) * 12.9898f + MathF.Floor(place.Z * 8 + 0.5f) * 78.233f)
            * 43758.5453f;
        var chance = spot - MathF.Floor(spot) - 0.5f;
        for (var i = first; i < joined.Traits.Count && joined.Colours.Count > 0; i++)
        {
            if (joined.Traits[i].Variety == 0)
                continue;
            joined.Colours[i] = joined.Colours[i].Lit(1 + chance * joined.Traits[i].Variety * Shades);
            joined.Traits[i] = joined.Traits[i] with { Variety = 0 };
        }
    }
}
