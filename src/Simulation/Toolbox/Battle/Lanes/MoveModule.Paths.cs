namespace Core;

using System.Numerics;
using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>The small grid: world positions, distances, and pathfinding around occupied cells.</summary>
public partial class MoveModule
{
    private static readonly Vector2Int[] NeighborOffsets =
    [
        new(1, 0),
        new(0, 1),
        new(-1, 1),
        new(-1, 0),
        new(0, -1),
        new(1, -1),
    ];

    private int _maxPathfindNodes = 200;

    // The search's buffers, reused so that pathfinding allocates nothing.
    private readonly PriorityQueue<Vector2Int, (int Length, int Age)> _open = new();
    private readonly Dictionary<Vector2Int, (Vector2Int From, int Steps)> _reached = [];
    private readonly HashSet<Vector2Int> _closed = [];

    /// <summary>The most cells that a search expands before it returns its best partial path.</summary>
    public void SetMaxPathfindNodes(int nodes) => _maxPathfindNodes = Math.Clamp(nodes, 10, 10000);

    /// <summary>
    /// A* over free cells; the goal may be occupied. If the goal is not reached, returns the path to the nearest cell,
    /// or null if none is nearer than the start. On a tie the cell found last is expanded first.
    /// </summary>
    public Vector2Int[]? FindSmallGridPath(Vector2Int from, Vector2Int to, int faction)
    {
        if (from == to)
            return [from];
        _open.Clear();
        _reached.Clear();
        _closed.Clear();
        _open.Enqueue(from, default);
        _reached[from] = (from, 0);
        var age = 0;
        var nearest = from;
        var distance = int.MaxValue;
        while (_closed.Count < _maxPathfindNodes && _open.TryDequeue(out var cell, out _))
        {
            if (cell == to)
                return PathTo(to);
            if (!_closed.Add(cell))
                continue;
            if (SmallGridDistance(cell, to) < distance)
            {
                nearest = cell;
                distance = SmallGridDistance(cell, to);
            }
            var steps = _reached[cell].Steps + 1;
            foreach (var offset in NeighborOffsets)
            {
                var next = cell + offset;
                if (_closed.Contains(next) || next != to && !IsSmallGridMovable(next, faction))
                    continue;
                if (_reached.TryGetValue(next, out var known) && known.Steps <= steps)
                    continue;
                _reached[next] = (cell, steps);
                _open.Enqueue(next, (steps + SmallGridDistance(next, to), --age));
            }
        }
        return nearest == from ? null : PathTo(nearest);
    }

    private Vector2Int[] PathTo(Vector2Int cell)
    {
        var path = new Vector2Int[_reached[cell].Steps + 1];
        for (var i = path.Length - 1; i >= 0; i--, cell = _reached[cell].From)
            path[i] = cell;
        return path;
    }

    public Vector2Int BigGridToSmallGrid(Vector2Int bigGrid) => HexCube.FromOffset(bigGrid).ToVector2() * GridScale;

    public Vector2Int SmallGridToBigGrid(Vector2Int smallGrid) =>
        HexCube.FromCube(new(FloorDiv(smallGrid.X, GridScale), FloorDiv(smallGrid.Y, GridScale))).ToOffset();

    /// <summary>Rounds down, also below zero.</summary>
    public static int FloorDiv(int a, int b)
    {
        if (b == 0)
            return 0;
        return (a < 0 ? a - (b - 1) : a) / b;
    }

    public static List<Vector2Int> GetSmallGridNeighbors(Vector2Int smallGrid) =>
        [.. NeighborOffsets.Select(offset => smallGrid + offset)];

    public static int SmallGridDistance(Vector2Int a, Vector2Int b)
    {
        var dq = a.X - b.X;
        var dr = a.Y - b.Y;
        return (Math.Abs(dq) + Math.Abs(dr) + Math.Abs(dq + dr)) / 2;
    }

    public static float GetGridDistance(Vector2Int grid1, Vector2Int grid2) => HexCube.Distance(grid1, grid2);

    public Vector3 GetSmallGridWorld(Vector2Int smallGrid)
    {
        var layout = HexMetrics.Default;
        var (x, z) = WorldOffset(smallGrid);
        return new(layout.origin.X + (float)x, 0, layout.origin.Y + (float)z);
    }

    /// <summary>The drawing position of a troop, interpolated between small cells.</summary>
    public Vector3 GetUnitCurrentWorldPosition(Unit? unit)
    {
        if (unit is not IMoveUnit { MoveProp: var move })
            return Vector3.Zero;
        var from = GetSmallGridWorld(move.SmallGridCube);
        if (!move.Moving)
            return from;
        var fraction =
            move.moveTime < 1 ? 1 : Math.Clamp((Core.RunTime - move.moveStartTime) / (float)move.moveTime, 0, 1);
        return Vector3.Lerp(from, GetSmallGridWorld(move.CurrentMoveTargetSmallCube), fraction);
    }

    /// <summary>Step times depend on this, so it uses only operations that round deterministically.</summary>
    private float WorldDistance(Vector2Int a, Vector2Int b)
    {
        var (x, z) = WorldOffset(b - a);
        return (float)Math.Sqrt(x * x + z * z);
    }

    private (double X, double Z) WorldOffset(Vector2Int cell)
    {
        var layout = HexMetrics.Default;
        var to = layout.orientation;
        return (
            (to.f0 * cell.X + to.f1 * cell.Y) * layout.size.X / GridScale,
            (to.f2 * cell.X + to.f3 * cell.Y) * layout.size.Y / GridScale
        );
    }
}
