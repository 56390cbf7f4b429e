namespace Kiv.Pathfinding;

using System.Numerics;
using Hexmarch;

/// <summary>Enumerates the portals between areas.</summary>
public interface Map
{
    bool MoveNext();
    Node Current();

    /// <summary>Ends the enumeration; the next <see cref="MoveNext"/> restarts it.</summary>
    void Dispose();
}

/// <summary>A portal: a cell that belongs to at most two areas.</summary>
public sealed class MultiNode : LinkNode
{
    public readonly MultiArea?[] Areas = new MultiArea?[2];

    public void Bind(MultiArea area)
    {
        var slot = Array.IndexOf(Areas, null);
        if (slot < 0)
            throw new InvalidOperationException("Node only two area connect");
        Areas[slot] = area;
    }
}

/// <summary>A polygonal area of a large map. The polygon's highest column and row belong to the next area.</summary>
public sealed class MultiArea
{
    /// <summary>The kind of cells that belong to another area.</summary>
    private const int Beyond = -1;

    public readonly Vector2Int[] Polygon;

    /// <summary>
    /// The origin of the area's own grid. Its column is even, as on the map: odd columns are shifted, and have other
    /// neighbours.
    /// </summary>
    public readonly Vector2Int Start;
    internal readonly JPSGrid _grid;
    internal readonly List<MultiNode> _nodes = [];
    private readonly Vector3[] _outline;

    public MultiArea(Vector2Int[] polygon, Dictionary<int, Dictionary<int, int>> navigable)
    {
        Polygon = polygon;
        _outline = Array.ConvertAll(polygon, corner => new Vector3(corner.X, 0, corner.Y));
        var firstColumn = polygon.Min(corner => corner.X);
        Start = new(firstColumn & ~1, polygon.Min(corner => corner.Y));
        var cells = new int[polygon.Max(corner => corner.X) - Start.X, polygon.Max(corner => corner.Y) - Start.Y];
        for (var x = 0; x < cells.GetLength(0); x++)
        {
            var column = navigable.GetValueOrDefault(Start.X + x) ?? [];
            for (var y = 0; y < cells.GetLength(1); y++)
                cells[x, y] = Start.X + x < firstColumn ? Beyond : column.GetValueOrDefault(Start.Y + y);
        }

        _grid = new(cells);
    }

    public bool Contains(Vector2Int cell) => MapTools.IsPointInPolygon(new(cell.X, 0, cell.Y), _outline);
}

/// <summary>
/// Hierarchical pathfinding on a large map: first the portals between areas, then the cells between the portals.
/// </summary>
public sealed class MultiJPS(JPSInterface instance, Dictionary<int, Dictionary<int, int>> navigable) : Map
{
    private readonly List<MultiArea> _areas = [];
    private readonly Dictionary<Vector2Int, MultiNode> _nodes = [];
    private readonly Dijkstra _dijkstra = new();
    private readonly JPS _jps = new(instance, 256);
    private IEnumerator<MultiNode>? _enumerator;

    /// <summary>Adds an area with its portals. A portal that another area also has joins the two.</summary>
    public MultiArea AddArea(Vector2Int[] polygon, Vector2Int[] points)
    {
        var area = new MultiArea(polygon, navigable);
        _areas.Add(area);
        foreach (var point in points)
        {
            if (!_nodes.TryGetValue(point, out var node))
            {
                node = new() { _Point = point, _Status = GetStatus(point) };
                _nodes[point] = node;
            }
            area._nodes.Add(node);
            node.Bind(area);
            node.ConnectDuplex(area._nodes, 0);
        }
        return area;
    }

    /// <summary>Changes the kind of a cell, and of the portal on it if there is one.</summary>
    public void UpdateNode(Vector2Int point, int status)
    {
        if (!navigable.TryGetValue(point.X, out var column))
        {
            column = [];
            navigable[point.X] = column;
        }
        column[point.Y] = status;
        if (_nodes.TryGetValue(point, out var node))
            node._Status = status;
        if (AreaOf(point) is not { } area)
            return;
        var cell = point - area.Start;
        if (area._grid.InBounds(cell.X, cell.Y))
            area._grid.Update(cell, status);
    }

    /// <summary>
    /// The cells after the start up to the end; false when there is no path or a point lies in no area.
    /// </summary>
    public bool FindPath(
        Vector2Int start,
        Vector2Int end,
        int mask,
        [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out Vector2Int[]? rr
    )
    {
        rr = null;
        if (AreaOf(start) is not { } from || AreaOf(end) is not { } to)
            return false;
        var path = new List<Vector2Int>();
        var portals = new List<(MultiNode Node, MultiArea Area)>();
        if (from == to)
            portals.Add((new() { _Point = end }, from));
        else if (!NodePath(from, to, start, end, mask, portals))
            return false;

        var cells = new List<Vector2Int>();
        foreach (var (portal, area) in portals)
        {
            if (!_jps.FindPath(area._grid, start - area.Start, portal._Point - area.Start, mask, cells))
                return false;
            path.AddRange(cells.Select(cell => cell + area.Start));
            start = portal._Point;
        }
        rr = [.. path];
        return true;
    }

    /// <summary>
    /// Appends the portals to pass, with the end as the last one, each with the area through which it is reached.
    /// </summary>
    public bool NodePath(
        MultiArea startArea,
        MultiArea endArea,
        Vector2Int start,
        Vector2Int end,
        int mask,
        List<(MultiNode Node, MultiArea Area)> portals
    )
    {
        var first = Attach(startArea, start);
        var last = Attach(endArea, end);
        var path = new List<Node>();
        _dijkstra.ToDijkstra(first, last, mask, path, _dijkstra.AStarCost);
        Detach(first);
        Detach(last);

        for (var i = 1; i < path.Count; i++)
        {
            var from = (MultiNode)path[i - 1];
            var to = (MultiNode)path[i];
            var sharedArea = to.Areas.First(area => area is not null && from.Areas.Contains(area))!;
            portals.Add((to, sharedArea));
        }
        return path.Count > 0;
    }

    /// <summary>Returns the portal at a point, else a temporary node that is linked to the area's portals.</summary>
    private MultiNode Attach(MultiArea area, Vector2Int point)
    {
        if (_nodes.TryGetValue(point, out var portal))
            return portal;
        var node = new MultiNode { _Point = point, _Status = GetStatus(point) };
        node.Bind(area);
        node.ConnectDuplex(area._nodes, 0);
        return node;
    }

    private void Detach(MultiNode node)
    {
        if (!_nodes.ContainsKey(node._Point))
            node.DisconnectDuplex([.. node._Connections.Select(edge => (LinkNode)edge.ConnectedNode)]);
    }

    private MultiArea? AreaOf(Vector2Int point) => _areas.Find(area => area.Contains(point));

    private int GetStatus(Vector2Int point) =>
        navigable.TryGetValue(point.X, out var column) ? column.GetValueOrDefault(point.Y) : 0;

    public bool MoveNext() => (_enumerator ??= _nodes.Values.GetEnumerator()).MoveNext();

    public Node Current() => _enumerator!.Current;

    public void Dispose() => _enumerator = null;
}
