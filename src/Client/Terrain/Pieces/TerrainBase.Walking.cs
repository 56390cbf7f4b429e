namespace Kiv;

using System.Collections;
using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>The terrain's navigation mesh.</summary>
public partial class TerrainBase
{
    private List<NavigationSource> _navMeshBuildSources = [];
    private NavigationMesh? _navMeshData;
    private IDisposable? _navMeshDataInstance;

    /// <summary>Counts the builds: one that ends late must not replace a newer one.</summary>
    private int _begun,
        _ended;
    private bool _navNeedUpdate;

    /// <summary>The pieces to walk on; without any of its own, all that the scene shows.</summary>
    protected virtual List<NavigationSource> MakeNavMeshSources() =>
        SceneObject.FindAll<TerrainMesh>().ConvertAll(piece => piece.GetNavMesh());

    /// <summary>The box outside of which nothing counts; without a size everything does.</summary>
    protected virtual (Vector3 Centre, Vector3 Size) MakeNavMeshBounds() => default;

    /// <summary>May change the walker that the terrain's <see cref="NavigationSurface"/> names.</summary>
    protected virtual NavigationSettings MakeNavMeshSetting(NavigationSettings settings) => settings;

    /// <summary>A hook that may change the sources before each build.</summary>
    protected virtual void UpdateNavMeshData() { }

    public void GetNavMeshSources()
    {
        _navMeshBuildSources = MakeNavMeshSources();
        if (_navMeshBuildSources.Count == 0)
            _navMeshBuildSources = NavigationSurface.Collect();
    }

    public Task BuildNav()
    {
        GetNavMeshSources();
        return UpdateNavMesh();
    }

    public void AddNavMesh(NavigationSource source) => _navMeshBuildSources.Add(source);

    public void RemoveNavMesh(NavigationSource source) => _navMeshBuildSources.Remove(source);

    /// <summary>Rebuilds the navigation mesh on another thread; the old one serves until the new one is ready.</summary>
    public async Task UpdateNavMesh()
    {
        var number = ++_begun;
        UpdateNavMeshData();
        var settings = MakeNavMeshSetting(SceneObject.GetOrAdd<NavigationSurface>().Settings);
        var bounds = MakeNavMeshBounds();
        NavigationMesh mesh;
        try
        {
            mesh = await NavigationMesh.Build(_navMeshBuildSources, settings, SceneObject.Matrix, bounds);
        }
        catch (Exception exception)
        {
            // Nobody waits for most builds. The old mesh goes on serving.
            PlatformLog.Error(exception, "navigation mesh");
            return;
        }
        if (number <= _ended)
            return;
        _ended = number;
        _navMeshData = mesh;
        Show();
    }

    /// <summary>Puts the mesh where the terrain is now.</summary>
    public void Show()
    {
        _navMeshDataInstance?.Dispose();
        _navMeshDataInstance = _navMeshData is null ? null : Ground.Show(_navMeshData, SceneObject.Matrix);
    }

    /// <summary>Rebuilds continuously, for ground that changes all the time.</summary>
    public void UpdateNavMeshLoop()
    {
        if (_navNeedUpdate)
            return;
        _navNeedUpdate = true;
        StartRoutine(UpdateNavMeshAsyncLoop());
    }

    public IEnumerator UpdateNavMeshAsyncLoop()
    {
        while (_navNeedUpdate)
            yield return UpdateNavMesh();
    }

    /// <summary>Removes this terrain's navigation mesh from the world, also one that is still being built.</summary>
    public void Hide()
    {
        _navNeedUpdate = false;
        _ended = _begun;
        _navMeshDataInstance?.Dispose();
        _navMeshDataInstance = null;
    }
}
