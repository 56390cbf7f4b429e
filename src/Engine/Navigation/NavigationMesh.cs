namespace Hexmarch.Engine;

using System.Numerics;

/// <summary>A navigation mesh. Free movement asks it for paths, and terrains give it their ground.</summary>
public interface INavigationMesh
{
    /// <summary>Rebuilds the mesh from these sources, off the main thread.</summary>
    Task Build(IReadOnlyList<NavigationSource> sources);

    /// <summary>Fills the list with the corners of a path, both ends included. False when there is none.</summary>
    bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners);

    /// <summary>The walkable point nearest to this one, if there is one within the distance.</summary>
    bool FindNearest(Vector3 point, float within, out Vector3 nearest);

    bool FindClosestEdge(Vector3 point, out NavigationHit edge);

    /// <summary>A ray cast along the mesh: gives the edge that stops it; false when none does.</summary>
    bool Cast(Vector3 from, Vector3 to, out NavigationHit edge);
}

/// <summary>A source of the navigation mesh: a mesh with its world transform and its kind of ground.</summary>
public readonly record struct NavigationSource(Mesh? Mesh, Matrix4x4 Place, int Area);

/// <summary>A hit on an edge: position, normal and distance.</summary>
public readonly record struct NavigationHit(Vector3 Point, Vector3 Normal, float Distance);
