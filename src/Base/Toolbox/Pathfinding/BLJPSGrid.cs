namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>
/// A square grid that stores, for every row and column, where runs of cells of kind 0 begin (even entries) and end (odd
/// entries), so that a jump looks up its end instead of scanning. Each list ends with the grid's bound; the last row
/// and column are ignored.
/// </summary>
public sealed class BLJPSGrid : JPSGrid
{
    public const byte North = 1;
    public const byte East = 3;
    public const byte South = 5;
    public const byte West = 7;

    public readonly List<int>[] xBoundaryPoints;
    public readonly List<int>[] yBoundaryPoints;

    public BLJPSGrid(int[,] navigable)
        : base(navigable)
    {
        xBoundaryPoints = [.. Enumerable.Range(0, BoundsMaxY).Select(_ => new List<int>())];
        yBoundaryPoints = [.. Enumerable.Range(0, BoundsMaxX).Select(_ => new List<int>())];
        flushReProcess();
    }

    /// <summary>Rebuilds the lists that the caller cleared after changing cells of their rows and columns.</summary>
    public void flushReProcess()
    {
        for (var y = 0; y < xBoundaryPoints.Length; y++)
            Fill(xBoundaryPoints[y], BoundsMaxX, x => _N(x, y, 0));
        for (var x = 0; x < yBoundaryPoints.Length; x++)
            Fill(yBoundaryPoints[x], BoundsMaxY, y => _N(x, y, 0));
    }

    private static void Fill(List<int> line, int end, Func<int, bool> isFree)
    {
        if (line.Count > 0)
            return;
        var free = false;
        for (var index = 0; index < end; index++)
        {
            if (isFree(index) == free)
                continue;
            line.Add(index);
            free = !free;
        }
        line.Add(end);
    }

    /// <summary>The index i with v[i] &lt;= val &lt; v[i + 1].</summary>
    public static int binarySearch(List<int> v, int val)
    {
        var index = v.BinarySearch(val);
        return index >= 0 ? index : ~index - 1;
    }

    // Each returns where the cell's run ends in a direction, and where the next free run begins. Both are equal when
    // the cell is not free.
    public (int First, int Second) getEastEndPoshortReOpen(int x, int y) => Ahead(xBoundaryPoints, y, x, BoundsMaxX);

    public (int First, int Second) getSouthEndPoshortReOpen(int x, int y) => Ahead(yBoundaryPoints, x, y, BoundsMaxY);

    public (int First, int Second) getWestEndPoshortReOpen(int x, int y) => Behind(xBoundaryPoints, y, x);

    public (int First, int Second) getNorthEndPointReOpen(int x, int y) => Behind(yBoundaryPoints, x, y);

    private static (int, int) Ahead(List<int>[] lines, int line, int index, int end)
    {
        if (line < 0 || line >= lines.Length)
            return (end, end);
        var ends = lines[line];
        index = Math.Min(index, end - 1);
        if (index < ends[0])
            return (ends[0], ends[0]);
        var i = binarySearch(ends, index);
        if (i % 2 == 1)
            return (ends[i + 1], ends[i + 1]);
        return (ends[i + 1] - 1, i + 2 < ends.Count ? ends[i + 2] : end);
    }

    private static (int, int) Behind(List<int>[] lines, int line, int index)
    {
        if (line < 0 || line >= lines.Length)
            return (-1, -1);
        var ends = lines[line];
        index = Math.Min(index, ends[^1] - 1);
        if (index < ends[0])
            return (-1, -1);
        var i = binarySearch(ends, index);
        if (i % 2 == 1)
            return (ends[i] - 1, ends[i] - 1);
        return (ends[i], i > 0 ? ends[i - 1] - 1 : -1);
    }

    /// <summary>
    /// Jumps from a cell to the goal or to where a free run begins beside the path; null when nothing is there.
    /// </summary>
    public Vector2Int? GetJumpPoint(Vector2Int from, Vector2Int goal, byte dir, int mask)
    {
        var alongX = dir is East or West;
        var sign = dir is East or South ? 1 : -1;
        var start = from + (alongX ? new Vector2Int(sign, 0) : new Vector2Int(0, sign));
        if (dir is not (North or East or South or West) || !_N(start.X, start.Y, mask))
            return null;

        var (line, index) = alongX ? (start.Y, start.X) : (start.X, start.Y);
        var (goalLine, goalIndex) = alongX ? (goal.Y, goal.X) : (goal.X, goal.Y);
        var end = EndPoints(line).First;
        if (goalLine == line && sign * index <= sign * goalIndex && sign * goalIndex <= sign * end)
            return goal;

        var found = new[] { Beside(line - 1), Beside(line + 1) }
            .Where(beside => beside is not null)
            .OrderBy(beside => sign * beside)
            .FirstOrDefault();
        if (found is not { } turn)
            return null;
        return alongX ? new(turn, line) : new(line, turn);

        (int First, int Second) EndPoints(int at) =>
            dir switch
            {
                East => getEastEndPoshortReOpen(index, at),
                South => getSouthEndPoshortReOpen(at, index),
                West => getWestEndPoshortReOpen(index, at),
                _ => getNorthEndPointReOpen(at, index),
            };

        int? Beside(int at)
        {
            var farEdge = alongX ? BoundsMaxX : BoundsMaxY;
            var edge = sign < 0 ? -1 : farEdge;
            var (first, second) = EndPoints(at);
            if (first == edge)
                return null;
            var opensAgain = sign * first < sign * end && second != edge && sign * second - 2 < sign * end;
            var opens = first == second && sign * first - 2 < sign * end;
            return opensAgain || opens ? second - sign : null;
        }
    }
}
