namespace Kiv;

using System.Collections;
using Hexmarch.Engine;

/// <summary>The terrain's navigation mesh.</summary>
public partial class TerrainBase
{
    private List<NavigationSource> _navMeshBuildSources = [];
    private bool _isBuilt;
    private bool _navNeedUpdate;

    /// <summary>The pieces to walk on; without any of its own, all that stand on the terrain's object.</summary>
    protected virtual List<NavigationSource> MakeNavMeshSources() => [];

    /// <summary>A hook that may change the sources before each build.</summary>
    protected virtual void UpdateNavMeshData() { }

    public void GetNavMeshSources()
    {
        _navMeshBuildSources = MakeNavMeshSources();
        if (_navMeshBuildSources.Count == 0)
            _navMeshBuildSources = SceneObject.FindAll<TerrainMesh>().ConvertAll(piece => piece.GetNavMesh());
    }

    public Task BuildNav()
    {
        GetNavMeshSources();
        return UpdateNavMesh();
    }

    public void AddNavMesh(NavigationSource source) => _navMeshBuildSources.Add(source);

    public void RemoveNavMesh(NavigationSource source) => _navMeshBuildSources.Remove(source);

    /// <summary>Rebuilds the navigation mesh in the background.</summary>
    public Task UpdateNavMesh()
    {
        _isBuilt = true;
        UpdateNavMeshData();
        return Ground.Mesh.Build(_navMeshBuildSources);
    }

    /// <summary>Rebuilds continuously, for ground that changes all the time.</summary>
    public void UpdateNavMeshLoop()
    {
        if (_navNeedUpdate)
            return;
        _navNeedUpdate = true;
        StartRoutine(Loop());

        IEnumerator Loop()
        {
            while (_navNeedUpdate)
                yield return UpdateNavMesh();
        }
    }

    /// <summary>Removes the navigation mesh.</summary>
    public void Hide()
    {
        _navNeedUpdate = false;
        if (_isBuilt)
            Ground.Mesh.Build([]);
        _isBuilt = false;
    }
}
