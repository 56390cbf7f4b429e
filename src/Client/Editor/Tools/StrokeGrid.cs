namespace Kiv;

using Hexmarch;
using Kiv.Pathfinding;

/// <summary>The grid on which a stroke finds its way from the press to the pointer. Every cell is free at first.</summary>
public sealed class StrokeGrid
{
    /// <summary>No stroke passes.</summary>
    public const int Closed = 2;

    private const int Free = 1;
    private const int OpenQueueSize = 256;

    /// <summary>
    /// A weight just above 1 breaks ties towards the current path, which gives two straight segments.
    /// </summary>
    private const double HeuristicWeight = 1.001;

    private readonly int[,] navigable;
    private readonly JPS jps;
    private readonly Dijkstra core = new();

    public StrokeGrid(Vector2Int size)
    {
        HalfSize = new(Lowest(size.X), Lowest(size.Y));
        navigable = new int[size.X, size.Y];
        for (var x = 0; x < size.X; x++)
        {
            for (var y = 0; y < size.Y; y++)
                navigable[x, y] = Free;
        }
        jps = new(new HexJPSInstance(HexMetrics.OfGrid(HalfSize.X)), OpenQueueSize) { _grid = new(navigable) };

        static int Lowest(int cells) => MathTools.IsOdd(cells) ? -(cells - 1) / 2 : 1 - cells / 2;
    }

    /// <summary>The lowest column and row.</summary>
    public Vector2Int HalfSize { get; }

    /// <summary>The shortest way, both ends included; empty when there is none.</summary>
    public List<Vector2Int> FindRoadPath(Vector2Int from, Vector2Int to)
    {
        if (!Contains(from) || !Contains(to))
            return [];
        var path = new List<Node>();
        core.ToDijkstra(
            NodeOf(from),
            NodeOf(to),
            Free,
            path,
            (node, _) => node.MinCostToStart + HeuristicWeight * HexCube.Distance(node.Node.Point() + HalfSize, to)
        );
        return path.ConvertAll(node => node.Point() + HalfSize);
    }

    public void FillPositionMask(IEnumerable<Vector2Int> cells, int mask)
    {
        foreach (var cell in cells.Where(Contains))
            jps._grid.Update(cell - HalfSize, mask);
    }

    public void ResetPositionMask(IEnumerable<Vector2Int> cells) => FillPositionMask(cells, Free);

    /// <summary>Every second neighbour of a cell.</summary>
    public Vector2Int[] GetSJPosition(Vector2Int cell) =>
        [
            .. Enumerable
                .Range(0, jps._instance.DirectionCount() / 2)
                .Select(i => cell + jps._instance.GetDirection(cell - HalfSize, (byte)(2 * i))),
        ];

    private bool Contains(Vector2Int cell) => jps._grid.InBounds(cell.X - HalfSize.X, cell.Y - HalfSize.Y);

    private GridNode NodeOf(Vector2Int cell) => new() { _JPS = jps, _Point = cell - HalfSize };
}
