namespace Game.Scripts;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>A terrain to try navigation on: it keeps a few obstacles around a moving object, one change a frame.</summary>
public class AutoNavMesh : TerrainBase
{
    public SceneObject target = null!;

    /// <summary>The template of an obstacle.</summary>
    public SceneObject Cube = null!;
    public int radius = 10,
        number = 5;

    private readonly List<(SceneObject Cube, NavigationSource Source)> cubeList = [];
    private SeededRandom _places = null!;

    protected override void WhenStarted()
    {
        _places = GetRandom();
        BuildNav();
        UpdateNavMeshLoop();
    }

    protected override void EachFrame()
    {
        var middle = new Vector3((int)target.Position.X, 0, (int)target.Position.Z);
        var far = cubeList.FindIndex(one => Vector3.Distance(one.Cube.Position, middle) > radius);
        if (far >= 0)
            Remove(far);
        else if (cubeList.Count < number)
            Add(middle);
    }

    private void Add(Vector3 middle)
    {
        var offset = new Vector3(_places.Next(-radius, radius), 0, _places.Next(-radius, radius));
        // Not on the object itself.
        if (offset.Length() < 2 || offset.Length() > radius)
            return;
        var cube = Cube.Clone(middle + offset, Quaternion.Identity, SceneObject);
        // Solid: the mesh comes later, and whoever has walked here meanwhile would be locked into a hollow one.
        var source = new NavigationSource(cube.Get<MeshRenderer>()?.Mesh, cube.Matrix, NavigationSource.Blocked);
        cubeList.Add((cube, source));
        AddNavMesh(source);
    }

    private void Remove(int index)
    {
        RemoveNavMesh(cubeList[index].Source);
        cubeList[index].Cube.Destroy();
        cubeList.RemoveAt(index);
    }
}
