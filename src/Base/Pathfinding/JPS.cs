namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>A jump point: a cell where the path may turn, and the straight line that led there.</summary>
public sealed class JPSNode(Vector2Int location, byte dir, JPSNode? parent, float distance) : QueuedNode
{
    public readonly Vector2Int Location = location;

    /// <summary>The direction of the line from the parent; <see cref="JPS.AnyDirection"/> at the start.</summary>
    public readonly byte Dir = dir;
    public readonly JPSNode? Parent = parent;

    /// <summary>Jumps from the start.</summary>
    public readonly int Step = parent is null ? 0 : parent.Step + 1;

    /// <summary>Length of the line's first step.</summary>
    public readonly float Distance = distance;

    public float Cost => Distance + Step;
}

/// <summary>
/// Jump point search: pathfinding that scans along straight lines and stops only where the path could turn. Cells count
/// as open when their kind equals the mask exactly.
/// </summary>
public sealed class JPS(JPSInterface instance, int cap)
{
    /// <summary>
    /// The direction of the start node, which may be left in any direction. As a bit set, all directions.
    /// </summary>
    public const byte AnyDirection = 255;

    public readonly JPSInterface _instance = instance;

    /// <summary>
    /// The grid of the latest search. A caller that searches with <see cref="GridNode"/>s must set it.
    /// </summary>
    public JPSGrid _grid = new(new int[0, 0]);

    /// <summary>Receives a trace of the search.</summary>
    public Action<string>? Trace;

    private readonly NodePriorityQueue<JPSNode> _open = new(cap);

    // The closed set is keyed by cell and direction, because each direction expands to different cells.
    private readonly HashSet<(Vector2Int, byte)> _reached = new(cap);

    /// <summary>
    /// Fills the result with the cells after the start up to the goal. When the start is the goal, the search succeeds
    /// with an empty path.
    /// </summary>
    public bool FindPath(JPSGrid grid, Vector2Int start, Vector2Int goal, int mask, List<Vector2Int> result)
    {
        _grid = grid;
        result.Clear();
        if (!IsOpen(start, mask) || !IsOpen(goal, mask))
            return false;
        if (start == goal)
            return true;

        _open.Clear();
        _reached.Clear();
        _open.Enqueue(new(start, AnyDirection, null, 0), 0);
        while (_open.Count > 0)
        {
            var current = _open.Dequeue();
            var dirs =
                _instance.NaturalNeighbours(current.Dir)
                | _instance.ForcedNeighbours(this, current.Location, current.Dir, mask);
            Trace?.Invoke($"{current.Location}:{current.Dir}:{dirs}");
            for (byte d = 0; d < _instance.DirectionCount(); d++)
            {
                if ((dirs & 1 << d) == 0)
                    continue;
                if (Jump(current.Location, d, _instance.ExtendDir(d), goal, mask) is not { } point)
                    continue;
                Trace?.Invoke($"index:{point},dir:{d}");
                var firstStep = _instance.Distance(
                    current.Location + _instance.GetDirection(current.Location, d),
                    current.Location
                );
                var next = new JPSNode(point, d, current, firstStep);
                if (point == goal)
                {
                    BuildPath(next, result);
                    return true;
                }
                if (_reached.Add((point, d)))
                    _open.Enqueue(next, next.Cost);
            }
        }
        return false;
    }

    /// <summary>Whether the neighbour in direction dir + n is open.</summary>
    public bool ENTERABLE(Vector2Int cell, byte dir, int n, int mask) =>
        IsOpen(cell + _instance.GetDirection(cell, (byte)((dir + n) % _instance.DirectionCount())), mask);

    /// <summary>
    /// Scans from a cell to the next jump point; null when an obstacle comes first. A cell from which a scan to one of
    /// the sides finds a jump point is one itself.
    /// </summary>
    private Vector2Int? Jump(Vector2Int from, byte dir, byte[] sides, Vector2Int goal, int mask)
    {
        for (
            var cell = from + _instance.GetDirection(from, dir);
            IsOpen(cell, mask);
            cell += _instance.GetDirection(cell, dir)
        )
        {
            if (IsJumpPoint(cell, dir, goal, mask))
                return cell;
            foreach (var side in sides)
            {
                if (Jump(cell, side, sides: [], goal, mask) is not null)
                    return cell;
            }
        }
        return null;
    }

    private bool IsJumpPoint(Vector2Int cell, byte dir, Vector2Int goal, int mask) =>
        cell == goal || _instance.ForcedNeighbours(this, cell, dir, mask) != 0;

    private bool IsOpen(Vector2Int cell, int mask) => _grid._N(cell.X, cell.Y, mask);

    private void BuildPath(JPSNode goal, List<Vector2Int> result)
    {
        var lines = new Stack<JPSNode>();
        for (var node = goal; node.Parent is not null; node = node.Parent)
            lines.Push(node);
        foreach (var line in lines)
        {
            var cell = line.Parent!.Location;
            while (cell != line.Location)
            {
                cell += _instance.GetDirection(cell, line.Dir);
                result.Add(cell);
            }
        }
    }
}
