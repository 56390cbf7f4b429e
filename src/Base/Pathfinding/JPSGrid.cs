namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>
/// The cell kinds of a map, indexed from (0, 0). The array is not copied, so the caller's writes take effect at once.
/// Indexes may be shifted from map cells; see <see cref="HexMetrics.OfGrid"/>.
/// </summary>
public class JPSGrid(int[,] navigable)
{
    protected readonly int[,] _navigable = navigable;

    public readonly int BoundsMinX;
    public readonly int BoundsMinY;
    public readonly int BoundsMaxX = navigable.GetLength(0) - 1;
    public readonly int BoundsMaxY = navigable.GetLength(1) - 1;

    public bool InBounds(int x, int y) => BoundsMinX <= x && x <= BoundsMaxX && BoundsMinY <= y && y <= BoundsMaxY;

    /// <summary>Whether the cell is in bounds and of exactly this kind.</summary>
    public bool _N(int x, int y, int mask) => InBounds(x, y) && _navigable[x, y] == mask;

    public int _S(int x, int y) => _navigable[x, y];

    public void Update(Vector2Int point, int status) => _navigable[point.X, point.Y] = status;

    // Here odd ROWS are shifted, unlike on the maps.
    private static readonly Vector2Int[][] NeighbourOffsets =
    [
        [new(1, 0), new(0, -1), new(-1, -1), new(-1, 0), new(-1, 1), new(0, 1)],
        [new(1, 0), new(1, -1), new(0, -1), new(-1, 0), new(0, 1), new(1, 1)],
    ];

    /// <summary>
    /// The shortest path over cells whose kind is at least the mask, both ends included; empty when there is none.
    /// </summary>
    public List<Vector2Int> FindPath(Vector2Int start, Vector2Int end, int mask)
    {
        var cameFrom = new Dictionary<Vector2Int, Vector2Int> { [start] = start };
        var queue = new Queue<Vector2Int>([start]);
        while (queue.TryDequeue(out var cell))
        {
            if (cell == end)
                return BuildPath(cameFrom, end);
            foreach (var offset in NeighbourOffsets[cell.Y & 1])
            {
                var next = cell + offset;
                if (InBounds(next.X, next.Y) && _navigable[next.X, next.Y] >= mask && cameFrom.TryAdd(next, cell))
                    queue.Enqueue(next);
            }
        }
        return [];
    }

    private static List<Vector2Int> BuildPath(Dictionary<Vector2Int, Vector2Int> cameFrom, Vector2Int end)
    {
        List<Vector2Int> path = [end];
        for (var cell = end; cameFrom[cell] != cell; cell = cameFrom[cell])
            path.Add(cameFrom[cell]);
        path.Reverse();
        return path;
    }
}

/// <summary>Any cell of a search's grid as a node for <see cref="Dijkstra"/>: used to lay roads and walls.</summary>
public sealed class GridNode : Node
{
    public required JPS _JPS;
    public required Vector2Int _Point;

    public List<Edge> Connections()
    {
        var edges = new List<Edge>(_JPS._instance.DirectionCount());
        for (byte d = 0; d < _JPS._instance.DirectionCount(); d++)
        {
            var next = _Point + _JPS._instance.GetDirection(_Point, d);
            if (_JPS._grid.InBounds(next.X, next.Y))
                edges.Add(new(new GridNode { _JPS = _JPS, _Point = next }, 1));
        }
        return edges;
    }

    public Vector2Int Point() => _Point;

    public int Status() => _JPS._grid._S(_Point.X, _Point.Y);

    public double Distance(Node end) => _JPS._instance.Distance(_Point, end.Point());
}
