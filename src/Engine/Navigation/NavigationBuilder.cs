namespace Hexmarch.Engine;

using System.Numerics;
using NetTopologySuite.Geometries;
using NetTopologySuite.Operation.Buffer;
using NetTopologySuite.Operation.Overlay;
using NetTopologySuite.Operation.OverlayNG;
using NetTopologySuite.Simplify;
using static Kiv.MathTools;

/// <summary>
/// Makes the walkable ground of a navigation mesh. Triangles that one can step between form a storey. A storey's
/// outline is shrunk by the walker's radius and cut by the obstacles; each piece that remains is a region.
/// </summary>
/// <remarks>A way that winds above itself, such as a spiral stair, needs a mesh for each turn.</remarks>
internal sealed class NavigationBuilder
{
    /// <summary>A model of the scene, in the mesh's own space.</summary>
    public readonly record struct Solid(List<Vector3[]> Triangles, int Area);

    /// <summary>Along an edge, the ground beyond it is looked at this often.</summary>
    private const float EdgeStep = 0.2f;

    /// <summary>Cracks in the ground up to twice as wide as this are closed.</summary>
    private const float Crack = 0.01f;

    /// <summary>Overlays work on whole millimetres, which makes them robust.</summary>
    private static readonly PrecisionModel Millimetres = new(1000);
    private static readonly GeometryFactory Plan = new(Millimetres);
    private static readonly BufferParameters Corners = new(2, EndCapStyle.Square, JoinStyle.Mitre, mitreLimit: 2);

    private readonly NavigationSettings _settings;
    private readonly GroundSurface _surface;
    private readonly List<Vector3[]> _walls = [];

    /// <summary>What cuts the ground of each storey: outlines of obstacles, and edges of steps that are too high.</summary>
    private readonly Dictionary<int, List<Geometry>> _obstacles = [];

    private NavigationBuilder(List<Solid> solids, NavigationSettings settings)
    {
        _settings = settings;
        var steepest = MathF.Cos(settings.Slope * Vectors.ToRadians);
        var ground = new List<GroundTriangle>();
        foreach (var solid in solids.Where(solid => solid.Area != NavigationSource.Blocked))
        {
            foreach (var corners in solid.Triangles)
            {
                var triangle = new GroundTriangle(corners[0], corners[1], corners[2], solid.Area);
                if (triangle.Normal.Y >= steepest)
                    ground.Add(triangle);
                else
                    _walls.Add(corners);
            }
        }
        _surface = new(ground);
    }

    public static List<NavigationRegion> Build(List<Solid> solids, NavigationSettings settings)
    {
        var builder = new NavigationBuilder(solids, settings);
        builder.JoinStoreys();
        foreach (var corners in builder._walls)
            builder.AddObstacle([corners], settings.Climb);
        // Ground is in the way of those who walk below it.
        for (var i = 0; i < builder._surface.Triangles.Count; i++)
            builder.AddObstacle([builder._surface.Triangles[i].Corners], settings.Climb, builder._surface.Storeys[i]);
        foreach (var solid in solids.Where(solid => solid.Area == NavigationSource.Blocked))
            builder.AddObstacle(solid.Triangles, -settings.Climb);
        return builder.MakeRegions();
    }

    /// <summary>Gives a number to each storey, and notes the edges where one cannot step on.</summary>
    private void JoinStoreys()
    {
        var triangles = _surface.Triangles;
        var parents = Enumerable.Range(0, triangles.Count).ToArray();
        var cliffs = new Dictionary<(Vector2, Vector2), (int Triangle, int Beyond)>();
        var edges = new Dictionary<(Vector3, Vector3), int>();
        for (var i = 0; i < triangles.Count; i++)
        {
            foreach (var (from, to) in EdgesOf(triangles[i]))
                edges[(Rounded(from), Rounded(to))] = i;
        }
        for (var i = 0; i < triangles.Count; i++)
        {
            foreach (var (from, to) in EdgesOf(triangles[i]))
            {
                if (edges.TryGetValue((Rounded(to), Rounded(from)), out var neighbour))
                    parents[Root(i)] = Root(neighbour);
                else
                    LookBeyond(i, from, to);
            }
        }

        for (var i = 0; i < triangles.Count; i++)
            _surface.Storeys[i] = Root(i);
        foreach (var ((from, to), (triangle, beyond)) in cliffs)
        {
            if (Root(triangle) == Root(beyond))
                ObstaclesOf(Root(triangle)).Add(Plan.CreateLineString([ToPlan(from), ToPlan(to)]));
        }

        int Root(int i)
        {
            while (parents[i] != i)
                i = parents[i] = parents[parents[i]];
            return i;
        }

        void LookBeyond(int triangle, Vector3 from, Vector3 to)
        {
            var along = to - from;
            var outward = new Vector2(-along.Z, along.X).Normalised() * Crack;
            var steps = Math.Clamp((int)MathF.Ceiling(ToVector2(along).Length() / EdgeStep), 1, 100);
            for (var step = 0; step < steps; step++)
            {
                var at = from + along * ((step + 0.5f) / steps);
                var beyond = -1;
                var isOpen = false;
                foreach (var (other, height) in _surface.At(ToVector2(at) + outward))
                {
                    beyond = other;
                    if (MathF.Abs(height - at.Y) > _settings.Climb)
                        continue;
                    parents[Root(triangle)] = Root(other);
                    isOpen = true;
                }
                if (!isOpen && beyond >= 0)
                {
                    var start = ToVector2(from + along * step / steps);
                    cliffs[(start, ToVector2(from + along * (step + 1) / steps))] = (triangle, beyond);
                }
            }
        }
    }

    private static IEnumerable<(Vector3 From, Vector3 To)> EdgesOf(GroundTriangle triangle) =>
        [(triangle.A, triangle.B), (triangle.B, triangle.C), (triangle.C, triangle.A)];

    private static Vector3 Rounded(Vector3 point) => Vector3.Round(point * 200);

    /// <summary>Cuts what is between a walker's feet and head out of the ground below.</summary>
    private void AddObstacle(List<Vector3[]> triangles, float feet, int ownStorey = -1)
    {
        var grounds = new Dictionary<int, (float Low, float High)>();
        foreach (var corners in triangles)
        {
            var middle = (corners[0] + corners[1] + corners[2]) / 3;
            foreach (var point in corners.Append(middle))
            {
                // Corners are shared with what stands beside it.
                var place = Vector3.Lerp(point, middle, 0.02f);
                foreach (var (triangle, height) in _surface.At(ToVector2(place)))
                {
                    var storey = _surface.Storeys[triangle];
                    if (storey == ownStorey)
                        continue;
                    grounds.TryAdd(storey, (height, height));
                    var (low, high) = grounds[storey];
                    grounds[storey] = (MathF.Min(low, height), MathF.Max(high, height));
                }
            }
        }
        foreach (var (storey, (low, high)) in grounds)
        {
            var points = triangles.SelectMany(one => Slice(one, low + feet, high + _settings.Height)).Select(ToPlan);
            if (points.ToArray() is { Length: > 0 } outline)
                ObstaclesOf(storey).Add(Plan.CreateMultiPointFromCoords(outline).ConvexHull());
        }
    }

    /// <summary>The corners of the part of a triangle between two heights.</summary>
    private static List<Vector3> Slice(IReadOnlyList<Vector3> corners, float low, float high) =>
        Above(Above(corners, low, 1), high, -1);

    private static List<Vector3> Above(IReadOnlyList<Vector3> corners, float level, int up)
    {
        var kept = new List<Vector3>();
        for (var i = 0; i < corners.Count; i++)
        {
            var from = corners[i];
            var to = corners[(i + 1) % corners.Count];
            var fromHeight = (from.Y - level) * up;
            var toHeight = (to.Y - level) * up;
            if (fromHeight > 0)
                kept.Add(from);
            if (fromHeight > 0 != toHeight > 0)
                kept.Add(Vector3.Lerp(from, to, fromHeight / (fromHeight - toHeight)));
        }
        return kept;
    }

    private List<NavigationRegion> MakeRegions()
    {
        var regions = new List<NavigationRegion>();
        var radius = Math.Max(_settings.Radius, Crack);
        foreach (var storey in Enumerable.Range(0, _surface.Storeys.Length).GroupBy(i => _surface.Storeys[i]))
        {
            var outline = Union(storey.Select(i => OutlineOf(_surface.Triangles[i])));
            outline = outline.Buffer(Crack, Corners).Buffer(-Crack - radius, Corners);
            if (_obstacles.TryGetValue(storey.Key, out var obstacles))
            {
                var cut = Union(obstacles.Select(one => one.Buffer(radius, Corners)));
                outline = OverlayNG.Overlay(outline, cut, SpatialFunction.Difference, Millimetres);
            }
            // Rounding leaves corners with sides of a millimetre.
            outline = TopologyPreservingSimplifier.Simplify(outline, Crack / 2);
            for (var i = 0; i < outline.NumGeometries; i++)
            {
                if (outline.GetGeometryN(i) is Polygon { Area: > Crack } piece)
                    regions.Add(new(piece, _surface, storey.Key));
            }
        }
        return regions;
    }

    private static Geometry Union(IEnumerable<Geometry> parts) =>
        UnaryUnionNG.Union(parts, Plan, Millimetres) ?? Plan.CreatePolygon();

    private static Polygon OutlineOf(GroundTriangle triangle) =>
        Plan.CreatePolygon([ToPlan(triangle.A), ToPlan(triangle.B), ToPlan(triangle.C), ToPlan(triangle.A)]);

    private List<Geometry> ObstaclesOf(int storey)
    {
        if (!_obstacles.TryGetValue(storey, out var list))
            _obstacles.Add(storey, list = []);
        return list;
    }

    private static Coordinate ToPlan(Vector3 point) => ToPlan(ToVector2(point));

    private static Coordinate ToPlan(Vector2 point) =>
        new(Millimetres.MakePrecise(point.X), Millimetres.MakePrecise(point.Y));
}
