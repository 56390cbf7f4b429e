namespace Hexmarch;

using System.Numerics;

/// <summary>
/// Joins everything below its object that never moves again into one mesh for each material, and switches the single
/// renderers off.
/// </summary>
public sealed class MeshCombiner : Component
{
    public void Combine()
    {
        Matrix4x4.Invert(SceneObject.Matrix, out var toHere);
        foreach (var alike in SceneObject.FindAll<MeshRenderer>()
                     .Where(one => one is { IsShown: true, Mesh: not null, Materials.Length: 1 }).ToLookup(one => one.Materials[0]))
        {
            var joined = new Mesh();
            foreach (var one in alike)
            {
                joined.Append(one.Mesh!, one.SceneObject.Matrix * toHere);
                one.IsEnabled = false;
            }
            joined.Changed();
            var whole = SceneObject.Add<MeshRenderer>();
            (whole.Mesh, whole.Materials) = (joined, [alike.Key]);
        }
    }
}
