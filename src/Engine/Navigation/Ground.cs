namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>The ground of the present scene, set by its terrain.</summary>
public static class Ground
{
    public static INavigationMesh Mesh { get; set; } = new OpenGround();

    /// <summary>Height of the ground below or above a point.</summary>
    public static Func<Vector3, float> HeightAt { get; set; } = static _ => 0;
}

/// <summary>Ground without edges: every path is a straight line.</summary>
public sealed class OpenGround : INavigationMesh
{
    public Task Build(IReadOnlyList<NavigationSource> sources) => Task.CompletedTask;

    public bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners)
    {
        corners.Clear();
        corners.Add(from);
        corners.Add(to);
        return true;
    }

    public bool FindNearest(Vector3 point, float within, out Vector3 nearest)
    {
        nearest = point;
        return true;
    }

    public bool FindClosestEdge(Vector3 point, out NavigationHit edge)
    {
        edge = default;
        return false;
    }

    public bool Cast(Vector3 from, Vector3 to, out NavigationHit edge) => FindClosestEdge(from, out edge);
}
