namespace Kiv;

using Hexmarch;

/// <summary>
/// Which way one cell lies from another, and the neighbours of offset cells by the name of the direction.
/// </summary>
public partial record struct HexCube
{
    /// <summary>
    /// The direction by its difference in q and r, each plus 2: 0 to 5 the neighbours, 6 to 11 the diagonal cells
    /// (<see cref="HexDirectionRowDouble"/>), -1 for any other.
    /// </summary>
    public static readonly int[,] directionMap =
    {
        { -1, -1, -1, 10, -1 },
        { -1, 11, 4, 3, 9 },
        { -1, 5, -1, 2, -1 },
        { 6, 0, 1, 8, -1 },
        { -1, 7, -1, -1, -1 },
    };

    public static readonly HexDirectionRow[] AllHexDirectionRow =
    [
        HexDirectionRow.S,
        HexDirectionRow.SE,
        HexDirectionRow.NE,
        HexDirectionRow.N,
        HexDirectionRow.NW,
        HexDirectionRow.SW,
    ];
    public static readonly HexDirectionRow[] NHexDirectionRow =
    [
        HexDirectionRow.N,
        HexDirectionRow.NE,
        HexDirectionRow.NW,
    ];
    public static readonly HexDirectionRow[] SHexDirectionRow =
    [
        HexDirectionRow.S,
        HexDirectionRow.SE,
        HexDirectionRow.SW,
    ];
    public static readonly HexDirectionRow[] SWHexDirectionRow =
    [
        HexDirectionRow.SW,
        HexDirectionRow.S,
        HexDirectionRow.NW,
    ];
    public static readonly HexDirectionRow[] NEHexDirectionRow =
    [
        HexDirectionRow.NE,
        HexDirectionRow.N,
        HexDirectionRow.SE,
    ];
    public static readonly HexDirectionRow[] NWHexDirectionRow =
    [
        HexDirectionRow.NW,
        HexDirectionRow.N,
        HexDirectionRow.SW,
    ];
    public static readonly HexDirectionRow[] SEHexDirectionRow =
    [
        HexDirectionRow.SE,
        HexDirectionRow.S,
        HexDirectionRow.NE,
    ];

    /// <summary>The direction of a neighbour or diagonal cell, -1 for a cell that is neither.</summary>
    public static int ToDirectionAll(HexCube source, HexCube target)
    {
        var dq = target.q - source.q;
        var dr = target.r - source.r;
        return Math.Abs(dq) <= 2 && Math.Abs(dr) <= 2 ? directionMap[dq + 2, dr + 2] : -1;
    }

    public static byte ToDirection(HexCube source, HexCube target)
    {
        var direction = ToDirectionAll(source, target);
        return direction >= 0 ? (byte)direction : throw new InvalidOperationException("Direction error");
    }

    /// <summary>
    /// Whether an attacker in the centre reaches a unit that moves in targetDir. Only at the very end of the range and
    /// on the six lines through the centre does it matter which way the unit goes: it must come nearer.
    /// </summary>
    public static bool InRange(Vector2Int center, Vector2Int target, int range, HexDirectionRow targetDir)
    {
        if (target == center)
            return true;
        var from = FromOffset(center);
        var to = FromOffset(target);
        if (Distance(from, to) < range)
            return true;
        var dq = to.q - from.q;
        var dr = to.r - from.r;
        var ds = to.s - from.s;
        if (dq != 0 && dr != 0 && ds != 0)
            return true;
        return Array.IndexOf(GetValidDirectionsToCenter(dq, dr, ds), targetDir) >= 0;
    }

    /// <summary>
    /// The stored directions (see <see cref="GetInDirection"/>) that lead a unit on one of the six lines towards the
    /// centre.
    /// </summary>
    public static HexDirectionRow[] GetValidDirectionsToCenter(int dq, int dr, int ds)
    {
        if (dq == 0)
            return dr <= 0 ? NHexDirectionRow : SHexDirectionRow;
        if (dr != 0 && ds != 0)
            return AllHexDirectionRow;
        if (dr == 0)
            return dq > 0 ? SWHexDirectionRow : NEHexDirectionRow;
        return dq > 0 ? NWHexDirectionRow : SEHexDirectionRow;
    }

    /// <summary>
    /// The direction a unit keeps for its step from a to its neighbour b: the step mirrored across the rows, so that a
    /// unit walking N keeps S. <see cref="InRange"/> reads it that way. NE when the cells are no neighbours.
    /// </summary>
    public static HexDirectionRow GetInDirection(Vector2Int a, Vector2Int b)
    {
        var step = b - a;
        var around = HexDirectionExtensions.EVENQ[a.X & 1];
        for (var d = 0; d < 6; d++)
        {
            if (around[d] == step)
                return Mirrored[d];
        }

        return HexDirectionRow.NE;
    }

    /// <summary>The same direction when the step starts: a unit travels one way from cell to cell.</summary>
    public static HexDirectionRow GetOutDirection(Vector2Int a, Vector2Int b) => GetInDirection(a, b);

    private static readonly HexDirectionRow[] Mirrored =
    [
        HexDirectionRow.SE,
        HexDirectionRow.NE,
        HexDirectionRow.N,
        HexDirectionRow.NW,
        HexDirectionRow.SW,
        HexDirectionRow.S,
    ];

    // The enumeration of the direction chooses the table; target becomes the offset (With) or the cell itself (Add).
    public static void WithDirection(int x, int y, HexDirectionRow d, out Vector2Int target) =>
        target = HexDirectionExtensions.EVENQ[x & 1][(int)d];

    public static void WithDirection(int x, int y, HexDirectionRowColumn d, out Vector2Int target) =>
        target = HexDirectionExtensions.EVENQ[2 + (x & 1)][(int)d];

    public static void WithDirection(int x, int y, HexDirectionColumn d, out Vector2Int target) =>
        target = HexDirectionExtensions.EVENR[y & 1][(int)d];

    public static void WithDirection(int x, int y, HexDirectionColumnRow d, out Vector2Int target) =>
        target = HexDirectionExtensions.EVENR[2 + (y & 1)][(int)d];

    public static void WithDirection(Vector2Int offset, HexDirectionRow d, out Vector2Int target) =>
        WithDirection(offset.X, offset.Y, d, out target);

    public static void WithDirection(Vector2Int offset, HexDirectionRowColumn d, out Vector2Int target) =>
        WithDirection(offset.X, offset.Y, d, out target);

    public static void WithDirection(Vector2Int offset, HexDirectionColumn d, out Vector2Int target) =>
        WithDirection(offset.X, offset.Y, d, out target);

    public static void WithDirection(Vector2Int offset, HexDirectionColumnRow d, out Vector2Int target) =>
        WithDirection(offset.X, offset.Y, d, out target);

    /// <summary>The offset from a cell in an even column.</summary>
    public static void WithDirectionDouble(HexDirectionRowDouble d, out Vector2Int target) =>
        target = HexDirectionExtensions.EVENQ[0][(int)d];

    public static void AddDirection(Vector2Int offset, HexDirectionRow d, ref Vector2Int target)
    {
        WithDirection(offset, d, out target);
        target += offset;
    }

    public static void AddDirection(Vector2Int offset, HexDirectionRowColumn d, ref Vector2Int target)
    {
        WithDirection(offset, d, out target);
        target += offset;
    }

    public static void AddDirection(Vector2Int offset, HexDirectionColumn d, ref Vector2Int target)
    {
        WithDirection(offset, d, out target);
        target += offset;
    }

    public static void AddDirection(Vector2Int offset, HexDirectionColumnRow d, ref Vector2Int target)
    {
        WithDirection(offset, d, out target);
        target += offset;
    }

    /// <summary>The neighbour of a map cell.</summary>
    public static Vector2Int GetPoint(Vector2Int source, HexDirectionRow d) =>
        source + HexDirectionExtensions.EVENQ[source.X & 1][(int)d];
}
