namespace Hexmarch.Engine;

using System.Numerics;
using static Kiv.MathTools;

/// <summary>
/// The walkable ground of the scene: all navigation meshes that are shown. Free movement asks it for paths. Without a
/// mesh nobody walks anywhere.
/// </summary>
public static class Ground
{
    private sealed record Shown(NavigationMesh Mesh, Matrix4x4 Place) : IDisposable
    {
        private readonly Matrix4x4 _toLocal = Matrix4x4.Invert(Place, out var inverse) ? inverse : Matrix4x4.Identity;

        public Vector3 ToLocal(Vector3 point) => Vector3.Transform(point, _toLocal);

        public Vector3 ToWorld(Vector3 point) => Vector3.Transform(point, Place);

        public void Dispose()
        {
            // A record equals its copies, but two terrains may show the same mesh at one place.
            var at = Meshes.FindIndex(shown => ReferenceEquals(shown, this));
            if (at < 0)
                return;
            Meshes.RemoveAt(at);
            Version++;
        }
    }

    /// <summary>Where somebody stands, in the space of a shown mesh.</summary>
    private readonly record struct Spot(Shown On, NavigationRegion Region, Vector3 Point);

    /// <summary>Somebody beside the ground still finds the way back onto it from this far.</summary>
    private const float Reach = 1;

    private static readonly List<Shown> Meshes = [];

    /// <summary>Grows with every change: paths planned before may lead through a wall.</summary>
    public static int Version { get; private set; }

    /// <summary>Adds a mesh to the world. Disposing the result removes it, and no other.</summary>
    public static IDisposable Show(NavigationMesh mesh, Matrix4x4 place)
    {
        var shown = new Shown(mesh, place);
        Meshes.Add(shown);
        Version++;
        return shown;
    }

    /// <summary>
    /// Fills the list with the corners of a path, both ends included. False when the goal cannot be reached.
    /// </summary>
    public static bool FindPath(Vector3 from, Vector3 to, List<Vector3> corners)
    {
        corners.Clear();
        foreach (var shown in Meshes)
        {
            var goal = shown.ToLocal(to);
            var start = shown.ToLocal(from);
            if (shown.Mesh.FindUnder(goal) is not { } region)
                continue;
            if ((shown.Mesh.FindUnder(start) ?? shown.Mesh.Find(start, Reach, out start)) != region)
                continue;
            corners.Add(from);
            var height = start.Y;
            foreach (var corner in region.FindPath(ToVector2(start), ToVector2(goal)))
            {
                height = region.HeightAt(corner, height);
                corners.Add(shown.ToWorld(new(corner.X, height, corner.Y)));
            }
            return true;
        }
        return false;
    }

    /// <summary>The walkable point nearest to this one, if there is one within the distance.</summary>
    public static bool FindNearest(Vector3 point, float within, out Vector3 nearest)
    {
        nearest = point;
        var isFound = false;
        foreach (var shown in Meshes)
        {
            if (shown.Mesh.Find(shown.ToLocal(point), within, out var found) is null)
                continue;
            nearest = shown.ToWorld(found);
            within = Vector3.Distance(point, nearest);
            isFound = true;
        }
        return isFound;
    }

    /// <summary>The nearest edge of the ground that the point lies on.</summary>
    public static bool FindClosestEdge(Vector3 point, out NavigationHit edge)
    {
        edge = default;
        if (Find(point) is not { } spot)
            return false;
        var closest = spot.Region.ClosestEdge(ToVector2(spot.Point), out var normal);
        edge = MakeHit(spot, closest, normal);
        return true;
    }

    /// <summary>A straight walk: gives the edge that stops it; false when none does.</summary>
    public static bool Cast(Vector3 from, Vector3 to, out NavigationHit edge)
    {
        edge = new(from, default, 0);
        if (Find(from) is not { } spot)
            return true;
        if (!spot.Region.Cast(ToVector2(spot.Point), ToVector2(spot.On.ToLocal(to)), out var stop, out var normal))
            return false;
        edge = MakeHit(spot, stop, normal);
        return true;
    }

    /// <summary>The height of the ground under somebody; their own height where there is none.</summary>
    public static float HeightAt(Vector3 point) =>
        Find(point) is { } spot
            ? spot.On.ToWorld(NavigationMesh.On(spot.Region, ToVector2(spot.Point), spot.Point.Y)).Y
            : point.Y;

    /// <summary>The kind of ground under somebody, as its source names it; 0 where there is none.</summary>
    public static int AreaAt(Vector3 point) =>
        Find(point) is { } spot ? spot.Region.AreaAt(ToVector2(spot.Point), spot.Point.Y) : 0;

    private static Spot? Find(Vector3 point)
    {
        foreach (var shown in Meshes)
        {
            var local = shown.ToLocal(point);
            if (shown.Mesh.FindUnder(local) is { } under)
                return new(shown, under, local);
        }
        foreach (var shown in Meshes)
        {
            if (shown.Mesh.Find(shown.ToLocal(point), Reach, out var near) is { } beside)
                return new(shown, beside, near);
        }
        return null;
    }

    private static NavigationHit MakeHit(Spot spot, Vector2 place, Vector2 normal)
    {
        var point = NavigationMesh.On(spot.Region, place, spot.Point.Y);
        return new(
            spot.On.ToWorld(point),
            Vector3.TransformNormal(ToVector3(normal), spot.On.Place),
            Vector2.Distance(ToVector2(spot.Point), place)
        );
    }
}
