namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>
/// The directions of a grid, numbered in rotation order. A set of directions has bit d for direction d.
/// </summary>
public interface JPSInterface
{
    int DirectionCount();

    /// <summary>The offset from a cell to its neighbour.</summary>
    Vector2Int GetDirection(Vector2Int position, byte dir);
    float Distance(Vector2Int current, Vector2Int goal);

    /// <summary>The side directions that a jump scans at every step.</summary>
    byte[] ExtendDir(byte dir);

    /// <summary>The directions in which a path may always continue after it entered a cell in this direction.</summary>
    byte NaturalNeighbours(byte dir);

    /// <summary>
    /// The directions that open up at this cell because an obstacle ends; such a cell is a jump point.
    /// </summary>
    byte ForcedNeighbours(JPS jps, Vector2Int cell, byte dir, int mask);
}

/// <summary>The six directions of a hex layout.</summary>
public sealed class HexJPSInstance(HexMetrics metrics) : JPSInterface
{
    private static readonly byte[][] Sides =
    [
        [1, 5],
        [2, 0],
        [3, 1],
        [4, 2],
        [5, 3],
        [0, 4],
    ];

    public int DirectionCount() => 6;

    public Vector2Int GetDirection(Vector2Int position, byte dir) => metrics.ToNeighbour(position, dir);

    /// <summary>An overestimating heuristic, which makes the search head straight for its goal.</summary>
    public float Distance(Vector2Int current, Vector2Int goal) =>
        Math.Abs(current.X - goal.X) + Math.Abs(current.Y - goal.Y);

    public byte[] ExtendDir(byte dir) => Sides[dir];

    public byte NaturalNeighbours(byte dir) =>
        dir == JPS.AnyDirection ? JPS.AnyDirection : (byte)(1 << dir | 1 << (dir + 1) % 6 | 1 << (dir + 5) % 6);

    public byte ForcedNeighbours(JPS jps, Vector2Int cell, byte dir, int mask)
    {
        if (dir == JPS.AnyDirection)
            return 0;
        var dirs = 0;
        if (jps.ENTERABLE(cell, dir, 5, mask) && !jps.ENTERABLE(cell, dir, 4, mask))
            dirs |= 1 << (dir + 5) % 6;
        if (jps.ENTERABLE(cell, dir, 1, mask) && !jps.ENTERABLE(cell, dir, 2, mask))
            dirs |= 1 << (dir + 1) % 6;
        return (byte)dirs;
    }
}

/// <summary>The eight directions of a square grid; the odd ones are diagonal.</summary>
public sealed class SquareJPSInstance : JPSInterface
{
    private static readonly Vector2Int[] NeighbourOffsets =
    [
        new(0, 1),
        new(1, 1),
        new(1, 0),
        new(1, -1),
        new(0, -1),
        new(-1, -1),
        new(-1, 0),
        new(-1, 1),
    ];

    public int DirectionCount() => 8;

    public Vector2Int GetDirection(Vector2Int position, byte dir) => NeighbourOffsets[dir];

    public float Distance(Vector2Int current, Vector2Int goal)
    {
        var (dx, dy) = ((float)current.X - goal.X, (float)current.Y - goal.Y);
        return MathF.Sqrt(dx * dx + dy * dy);
    }

    public static bool IsDiagonal(byte dir) => (dir & 1) == 1;

    public byte[] ExtendDir(byte dir) => IsDiagonal(dir) ? [(byte)((dir + 1) % 8), (byte)(dir - 1)] : [];

    public byte NaturalNeighbours(byte dir)
    {
        if (dir == JPS.AnyDirection)
            return JPS.AnyDirection;
        var side = IsDiagonal(dir) ? 1 : 2;
        return (byte)(1 << dir | 1 << (dir + side) % 8 | 1 << (dir + 8 - side) % 8);
    }

    public byte ForcedNeighbours(JPS jps, Vector2Int cell, byte dir, int mask)
    {
        if (dir == JPS.AnyDirection)
            return 0;
        var side = IsDiagonal(dir) ? 2 : 1;
        var dirs = 0;
        if (jps.ENTERABLE(cell, dir, 8 - side, mask) && !jps.ENTERABLE(cell, dir, 7 - side, mask))
            dirs |= 1 << (dir + 8 - side) % 8;
        if (jps.ENTERABLE(cell, dir, side, mask) && !jps.ENTERABLE(cell, dir, side + 1, mask))
            dirs |= 1 << (dir + side) % 8;
        return (byte)dirs;
    }
}
