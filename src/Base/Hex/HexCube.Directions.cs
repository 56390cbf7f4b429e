namespace Kiv;

using Hexmarch;

/// <summary>The direction from one cell to another, and the neighbours of offset cells by direction name.</summary>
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

    public static readonly HexDirectionRow[] AllHexDirectionRow = HexDirectionExtensions.HexDirectionRows;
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
    /// Whether an attacker in the centre reaches a unit that moves in targetDir. The direction matters only at maximum
    /// range on the six axes through the centre: there the unit must be approaching.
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
    /// The stored directions (see <see cref="GetInDirection"/>) in which a unit on one of the six axes approaches the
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
    /// The direction that a unit stores for its step from a to its neighbour b. It is mirrored across the rows: a unit
    /// that walks N stores S, and <see cref="InRange"/> expects that. NE when the cells are not neighbours.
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

    /// <summary>
    /// The direction at the start of a step. A step is straight, so it equals the direction at its end.
    /// </summary>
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

    // The direction's enum type selects the table. WithDirection returns the offset, AddDirection the cell itself.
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
