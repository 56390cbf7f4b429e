namespace Kiv;

using System.Collections;

/// <summary>Rebuilding the navigation mesh from a routine of the scene.</summary>
public partial class TerrainBase
{
    /// <summary>Chooses what the next rebuild takes. Settings and bounds are asked for when it begins.</summary>
    public void GenerateNav() => GetNavMeshSources();

    /// <summary>One rebuild, which the routine waits for.</summary>
    public IEnumerator UpdateNavMeshAsync()
    {
        yield return UpdateNavMesh();
    }
}
