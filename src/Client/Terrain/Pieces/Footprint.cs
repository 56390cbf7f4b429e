namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>The room that things take on the ground, for navigation meshes.</summary>
public static class Footprint
{
    /// <summary>Grass and flowers are no lower.</summary>
    private const float Lowest = 0.12f;

    /// <summary>A cell of open ground.</summary>
    public static NavigationSource OfCell(Vector3 place) =>
        new(TerrainMesh.GridMesh, Matrix4x4.CreateTranslation(place), 0);

    /// <summary>A hexagon for each model of the thing: far fewer triangles than the model, and as wide.</summary>
    public static IEnumerable<NavigationSource> Of(SceneObject thing)
    {
        var cell = TerrainMesh.GridMesh.Bounds.Half;
        foreach (var model in thing.FindAll<MeshRenderer>())
        {
            if (!model.IsShown || model.Mesh is not { } mesh)
                continue;
            var (centre, half) = mesh.Bounds;
            var place = model.SceneObject.Matrix;
            if (Vector3.Transform(centre + half, place).Y - thing.Position.Y < Lowest)
                continue;
            var size = Matrix4x4.CreateScale(half.X / cell.X, 1, half.Z / cell.Z);
            var offset = Matrix4x4.CreateTranslation(centre with { Y = 0 });
            yield return new(TerrainMesh.GridMesh, size * offset * place, NavigationSource.Blocked);
        }
    }
}
