namespace Hexmarch.Engine;

using System.Numerics;
using NetTopologySuite.Algorithm;
using NetTopologySuite.Geometries;
using NetTopologySuite.Triangulate.Polygon;
using NetTopologySuite.Triangulate.Tri;

/// <summary>A connected piece of walkable ground, on the plane: every place in it can be reached from every other.</summary>
internal sealed class NavigationRegion
{
    /// <summary>An edge of the ground, with the walkable side on its left.</summary>
    private readonly record struct Edge(Vector2 From, Vector2 To)
    {
        public Vector2 Normal { get; } = new Vector2(From.Y - To.Y, To.X - From.X).Normalised();

        /// <summary>The normals of the edges before and after this one, where the ground bends around the corner.</summary>
        public Vector2? Before { get; init; }
        public Vector2? After { get; init; }

        public Vector2 Closest(Vector2 point)
        {
            var along = To - From;
            var part = Vector2.Dot(point - From, along) / along.LengthSquared();
            return Vector2.Lerp(From, To, Math.Clamp(part, 0, 1));
        }
    }

    /// <summary>Corners go anticlockwise; side i leads from corner i to the next.</summary>
    private sealed record Triangle(Vector2[] Corners)
    {
        public int[] Neighbours { get; } = [-1, -1, -1];

        public bool Holds(Vector2 point)
        {
            for (var i = 0; i < 3; i++)
            {
                var side = Corners[(i + 1) % 3] - Corners[i];
                if (Vector2.Cross(side, point - Corners[i]) < -Tolerance * side.Length())
                    return false;
            }
            return true;
        }
    }

    /// <summary>A place this near to an edge lies on it.</summary>
    private const float Tolerance = 0.005f;

    private readonly List<Triangle> _triangles = [];
    private readonly List<Edge> _edges = [];
    private readonly GroundSurface _surface;
    private readonly int _storey;

    public NavigationRegion(Polygon outline, GroundSurface surface, int storey)
    {
        _surface = surface;
        _storey = storey;
        AddEdges(outline.Shell, isHole: false);
        foreach (var hole in outline.Holes)
            AddEdges(hole, isHole: true);
        Triangulate(outline);
    }

    public bool Holds(Vector2 place) => Find(place) >= 0;

    /// <summary>The height of the ground, nearest to the given one where there are several.</summary>
    public float HeightAt(Vector2 place, float near)
    {
        _surface.Find(place, _storey, near, out var height);
        return height;
    }

    /// <summary>The kind of ground.</summary>
    public int AreaAt(Vector2 place, float near) =>
        _surface.Find(place, _storey, near, out _) is >= 0 and var triangle ? _surface.Triangles[triangle].Area : 0;

    public Vector2 ClosestEdge(Vector2 place, out Vector2 normal)
    {
        var edge = _edges.MinBy(edge => Vector2.DistanceSquared(edge.Closest(place), place));
        normal = edge.Normal;
        return edge.Closest(place);
    }

    /// <summary>
    /// A straight walk from a place in the region: true when an edge stops it, and where. Touching a corner, or going
    /// along an edge, stops nobody.
    /// </summary>
    public bool Cast(Vector2 from, Vector2 to, out Vector2 stop, out Vector2 normal)
    {
        stop = to;
        normal = default;
        var way = to - from;
        var first = float.MaxValue;
        foreach (var edge in _edges)
        {
            var across = edge.Normal;
            var start = Vector2.Dot(from - edge.From, across);
            var end = Vector2.Dot(to - edge.From, across);
            if (start < -Tolerance || end > -Tolerance)
                continue;
            var part = Math.Clamp(start / (start - end), 0, 1);
            if (part >= first || !IsMet(edge, from + way * part, to))
                continue;
            first = part;
            normal = across;
        }
        if (first > 1)
            return false;
        stop = from + way * first;
        return true;
    }

    private static bool IsMet(Edge edge, Vector2 point, Vector2 to)
    {
        var along = edge.To - edge.From;
        var length = along.Length();
        var at = Vector2.Dot(point - edge.From, along) / length;
        if (at < -Tolerance || at > length + Tolerance)
            return false;
        // At a corner that the ground bends around, only those who would go behind both edges are stopped.
        var other =
            at < Tolerance ? edge.Before
            : at > length - Tolerance ? edge.After
            : null;
        return other is null || Vector2.Dot(to - point, other.Value) < -Tolerance;
    }

    /// <summary>The corners of a short way between two places of the region, without the first.</summary>
    public List<Vector2> FindPath(Vector2 from, Vector2 to)
    {
        if (!Cast(from, to, out _, out _))
            return [to];
        var corners = Funnel.Pull(from, to, FindPortals(from, to));
        // The triangles on the way were not always the best ones.
        for (var i = 0; i + 1 < corners.Count; )
        {
            var before = i == 0 ? from : corners[i - 1];
            if (Cast(before, corners[i + 1], out _, out _))
                i++;
            else
                corners.RemoveAt(i);
        }
        return corners;
    }

    /// <summary>The sides, as left and right ends, of the triangles that a way passes: an A* search.</summary>
    private List<(Vector2 Left, Vector2 Right)> FindPortals(Vector2 from, Vector2 to)
    {
        var start = Find(from);
        var goal = Find(to);
        var best = new Dictionary<int, (float Length, Vector2 Entry, int Before)> { [start] = (0, from, -1) };
        var open = new PriorityQueue<int, float>();
        var closed = new HashSet<int>();
        open.Enqueue(start, 0);
        while (open.TryDequeue(out var current, out _) && current != goal)
        {
            if (!closed.Add(current))
                continue;
            var (length, entry, _) = best[current];
            for (var side = 0; side < 3; side++)
            {
                var next = _triangles[current].Neighbours[side];
                if (next < 0 || closed.Contains(next))
                    continue;
                var (left, right) = PortalOf(current, side);
                var crossing = new Edge(left, right).Closest((entry + to) / 2);
                var nextLength = length + Vector2.Distance(entry, crossing);
                if (best.TryGetValue(next, out var known) && known.Length <= nextLength)
                    continue;
                best[next] = (nextLength, crossing, current);
                open.Enqueue(next, nextLength + Vector2.Distance(crossing, to));
            }
        }

        var portals = new List<(Vector2, Vector2)>();
        for (var i = goal; best[i].Before >= 0; i = best[i].Before)
        {
            var before = best[i].Before;
            portals.Add(PortalOf(before, Array.IndexOf(_triangles[before].Neighbours, i)));
        }
        portals.Reverse();
        return portals;
    }

    private (Vector2 Left, Vector2 Right) PortalOf(int triangle, int side)
    {
        var corners = _triangles[triangle].Corners;
        return (corners[(side + 1) % 3], corners[side]);
    }

    private int Find(Vector2 place) => _triangles.FindIndex(triangle => triangle.Holds(place));

    private void AddEdges(LinearRing ring, bool isHole)
    {
        // The ground is on the left of the shell and of every hole.
        var isLeft = Orientation.IsCCW(ring.Coordinates) != isHole;
        Vector2[] corners = [.. ring.Coordinates.Skip(1).Select(ToVector)];
        if (!isLeft)
            Array.Reverse(corners);
        Edge[] edges = [.. corners.Select((corner, i) => new Edge(corner, corners[(i + 1) % corners.Length]))];
        for (var i = 0; i < edges.Length; i++)
        {
            var before = edges[(i + edges.Length - 1) % edges.Length];
            var after = edges[(i + 1) % edges.Length];
            _edges.Add(
                edges[i] with
                {
                    Before = BendsAround(before, edges[i]) ? before.Normal : null,
                    After = BendsAround(edges[i], after) ? after.Normal : null,
                }
            );
        }

        static bool BendsAround(Edge first, Edge second) =>
            Vector2.Cross(first.To - first.From, second.To - second.From) < 0;
    }

    private void Triangulate(Polygon outline)
    {
        var found = new ConstrainedDelaunayTriangulator(outline).GetTriangles();
        var numbers = new Dictionary<Tri, int>();
        foreach (var triangle in found)
            numbers.Add(triangle, numbers.Count);
        foreach (var triangle in found)
        {
            // The library's corners go clockwise, and its neighbour i lies beyond the side that begins at corner i.
            var own = new Triangle([.. new[] { 2, 1, 0 }.Select(i => ToVector(triangle.GetCoordinate(i)))]);
            for (var side = 0; side < 3; side++)
            {
                if (triangle.GetAdjacent((4 - side) % 3) is { } neighbour)
                    own.Neighbours[side] = numbers[neighbour];
            }
            _triangles.Add(own);
        }
    }

    private static Vector2 ToVector(Coordinate point) => new((float)point.X, (float)point.Y);
}
