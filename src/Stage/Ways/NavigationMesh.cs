namespace Hexmarch;

using System.Numerics;

/// <summary>Where things can walk. Free movement asks it for ways, and terrains tell it their ground.</summary>
public interface INavigationMesh
{
    /// <summary>Builds the ground anew from these pieces, beside the main thread.</summary>
    Task Build(IReadOnlyList<NavigationSource> sources);

    /// <summary>Fills the list with the corners of a way, both ends included. False when there is none.</summary>
    bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners);

    /// <summary>The walkable point nearest to this one, if there is one within the distance.</summary>
    bool FindNearest(Vector3 point, float within, out Vector3 nearest);

    bool FindClosestEdge(Vector3 point, out NavigationHit edge);

    /// <summary>Walks straight on and tells where an edge ends it; false when none does.</summary>
    bool Cast(Vector3 from, Vector3 to, out NavigationHit edge);
}

/// <summary>A piece of ground: a mesh as it stands in the world, and what kind of ground it is.</summary>
public readonly record struct NavigationSource(Mesh? Mesh, Matrix4x4 Place, int Area);

/// <summary>A point of an edge, the direction away from it, and how far off it is.</summary>
public readonly record struct NavigationHit(Vector3 Point, Vector3 Normal, float Distance);

/// <summary>Ground without edges: every way is a straight line.</summary>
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

/// <summary>The ground of the present scene, set by its terrain.</summary>
public static class Ground
{
    public static INavigationMesh Mesh { get; set; } = new OpenGround();

    /// <summary>Height of the ground below or above a point.</summary>
    public static Func<Vector3, float> HeightAt { get; set; } = static _ => 0;
}
