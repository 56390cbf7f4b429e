namespace Hexmarch.Engine;

using System.Numerics;
using static Kiv.MathTools;

/// <summary>
/// Where walkers of one size can go, made from the models of a scene. It never changes: a scene that changes makes a new
/// one. <see cref="Ground.Show"/> puts it into the world.
/// </summary>
public sealed class NavigationMesh
{
    private readonly List<NavigationRegion> _regions;
    private readonly NavigationSettings _settings;

    private NavigationMesh(List<NavigationRegion> regions, NavigationSettings settings)
    {
        _regions = regions;
        _settings = settings;
    }

    /// <summary>
    /// Builds a mesh on another thread. The models are read before this returns, so they may change at once.
    /// </summary>
    /// <param name="place">The mesh's own place, such as a terrain's: it can be shown at another one later.</param>
    /// <param name="bounds">Only models that reach into this box count; without a size all do.</param>
    public static Task<NavigationMesh> Build(
        IEnumerable<NavigationSource> sources,
        NavigationSettings settings,
        Matrix4x4 place,
        (Vector3 Centre, Vector3 Size) bounds = default
    )
    {
        Matrix4x4.Invert(place, out var toLocal);
        var solids = new List<NavigationBuilder.Solid>();
        foreach (var (mesh, placement, area) in sources)
        {
            if (mesh is null)
                continue;
            var positions = mesh.Positions.ConvertAll(position => Vector3.Transform(position, placement));
            var triangles = new List<Vector3[]>();
            for (var i = 0; i + 2 < mesh.Triangles.Count; i += 3)
            {
                Vector3[] corners = [.. mesh.Triangles.Slice(i, 3).Select(corner => positions[corner])];
                if (IsWithin(corners, bounds))
                    triangles.Add([.. corners.Select(corner => Vector3.Transform(corner, toLocal))]);
            }
            if (triangles.Count > 0)
                solids.Add(new(triangles, area));
        }
        return Task.Run(() => new NavigationMesh(NavigationBuilder.Build(solids, settings), settings));
    }

    private static bool IsWithin(Vector3[] corners, (Vector3 Centre, Vector3 Size) bounds)
    {
        if (bounds.Size == Vector3.Zero)
            return true;
        var low = corners.Aggregate(Vector3.Min) - bounds.Centre;
        var high = corners.Aggregate(Vector3.Max) - bounds.Centre;
        var half = bounds.Size / 2;
        return low.X <= half.X
            && low.Y <= half.Y
            && low.Z <= half.Z
            && high.X >= -half.X
            && high.Y >= -half.Y
            && high.Z >= -half.Z;
    }

    /// <summary>The nearest place to stand on within a distance, and the connected ground that it belongs to.</summary>
    internal NavigationRegion? Find(Vector3 point, float within, out Vector3 nearest)
    {
        NavigationRegion? found = null;
        nearest = point;
        var place = ToVector2(point);
        foreach (var region in _regions)
        {
            var at = region.Holds(place) ? place : region.ClosestEdge(place, out _);
            if (Vector2.Distance(at, place) > within)
                continue;
            var candidate = On(region, at, point.Y);
            var distance = Vector3.Distance(candidate, point);
            if (distance > within)
                continue;
            within = distance;
            nearest = candidate;
            found = region;
        }
        return found;
    }

    /// <summary>The ground under somebody who stands here: the point may be off by the height of a walker.</summary>
    internal NavigationRegion? FindUnder(Vector3 point)
    {
        var place = ToVector2(point);
        return
            _regions
                .Where(region => region.Holds(place))
                .MinBy(region => MathF.Abs(region.HeightAt(place, point.Y) - point.Y))
                is { } found
            && MathF.Abs(found.HeightAt(place, point.Y) - point.Y) <= _settings.Height
            ? found
            : null;
    }

    internal static Vector3 On(NavigationRegion region, Vector2 place, float near) =>
        new(place.X, region.HeightAt(place, near), place.Y);
}
