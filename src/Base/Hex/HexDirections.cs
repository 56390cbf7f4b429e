namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>The six neighbours in Row mode, the mode of every map: cells stand in columns.</summary>
public enum HexDirectionRow : byte
{
    NE,
    SE,
    S,
    SW,
    NW,
    N,
}

/// <summary>The six neighbours in Column mode: cells lie in rows.</summary>
public enum HexDirectionColumn : byte
{
    NE,
    E,
    SE,
    SW,
    W,
    NW,
}

/// <summary>Row mode: the six neighbours, then the six diagonal cells, two steps away between two neighbours.</summary>
public enum HexDirectionRowDouble : byte
{
    NE,
    SE,
    S,
    SW,
    NW,
    N,
    NNE,
    E,
    SSE,
    SSW,
    W,
    NNW,
}

/// <summary>The six diagonal cells in Row mode; NE is the cell between the neighbours N and NE.</summary>
public enum HexDirectionRowColumn : byte
{
    NE,
    E,
    SE,
    SW,
    W,
    NW,
}

/// <summary>The six diagonal cells in Column mode.</summary>
public enum HexDirectionColumnRow : byte
{
    NE,
    SE,
    S,
    SW,
    NW,
    N,
}

/// <summary>
/// Offsets from a cell to the cells around it, without converting to cube coordinates. A table has four rows: the
/// neighbours of a cell in an even and in an odd line, then the diagonal cells likewise. The line is the column (x AND
/// 1) in the Q tables (Row mode) and the row (y AND 1) in the R tables (Column mode).
/// </summary>
public static class HexDirectionExtensions
{
    /// <summary>An iteration order of the six neighbours.</summary>
    public static readonly HexDirectionRow[] HexDirectionRows =
    [
        HexDirectionRow.S,
        HexDirectionRow.SE,
        HexDirectionRow.NE,
        HexDirectionRow.N,
        HexDirectionRow.NW,
        HexDirectionRow.SW,
    ];

    /// <summary>
    /// The table that every map uses. Its two neighbour rows continue with the diagonal cells, for
    /// <see cref="HexDirectionRowDouble"/>.
    /// </summary>
    public static readonly Vector2Int[][] EVENQ =
    [
        [
            new(1, 0),
            new(1, 1),
            new(0, 1),
            new(-1, 1),
            new(-1, 0),
            new(0, -1),
            new(1, -1),
            new(2, 0),
            new(1, 2),
            new(-1, 2),
            new(-2, 0),
            new(-1, -1),
        ],
        [
            new(1, -1),
            new(1, 0),
            new(0, 1),
            new(-1, 0),
            new(-1, -1),
            new(0, -1),
            new(1, -2),
            new(2, 0),
            new(1, 1),
            new(-1, 1),
            new(-2, 0),
            new(-1, -2),
        ],
        [new(1, -1), new(2, 0), new(1, 2), new(-1, 2), new(-2, 0), new(-1, -1)],
        [new(1, -2), new(2, 0), new(1, 1), new(-1, 1), new(-2, 0), new(-1, -2)],
    ];

    public static readonly Vector2Int[][] ODDQ =
    [
        [new(1, -1), new(1, 0), new(0, 1), new(-1, 0), new(-1, -1), new(0, -1)],
        [new(1, 0), new(1, 1), new(0, 1), new(-1, 1), new(-1, 0), new(0, -1)],
        [new(1, -2), new(2, 0), new(1, 1), new(-1, 1), new(-2, 0), new(-1, -2)],
        [new(1, -1), new(2, 0), new(1, 2), new(-1, 2), new(-2, 0), new(-1, -1)],
    ];

    public static readonly Vector2Int[][] EVENR =
    [
        [new(1, -1), new(1, 0), new(1, 1), new(0, 1), new(-1, 0), new(0, -1)],
        [new(0, -1), new(1, 0), new(0, 1), new(-1, 1), new(-1, 0), new(-1, -1)],
        [new(2, -1), new(2, 1), new(0, 2), new(-1, 1), new(-1, -1), new(0, -2)],
        [new(1, -1), new(1, 1), new(0, 2), new(-2, 1), new(-2, -1), new(0, -2)],
    ];

    public static readonly Vector2Int[][] ODDR =
    [
        [new(0, -1), new(1, 0), new(0, 1), new(-1, 1), new(-1, 0), new(-1, -1)],
        [new(1, -1), new(1, 0), new(1, 1), new(0, 1), new(-1, 0), new(0, -1)],
        [new(1, -1), new(1, 1), new(0, 2), new(-2, 1), new(-2, -1), new(0, -2)],
        [new(2, -1), new(2, 1), new(0, 2), new(-1, 1), new(-1, -1), new(0, -2)],
    ];

    /// <summary>A cell's corners, for <see cref="HexMetrics.positionVERTEX"/>.</summary>
    public static readonly Vector2[] VERTEX =
    [
        new(0.66f, 0),
        new(0.33f, 0.5f),
        new(-0.33f, 0.5f),
        new(-0.66f, 0),
        new(-0.33f, -0.5f),
        new(0.33f, -0.5f),
    ];

    public static HexDirectionRow GetOpposite(this HexDirectionRow d) =>
        d <= HexDirectionRow.N ? (HexDirectionRow)(((byte)d + 3) % 6) : HexDirectionRow.N;

    /// <summary>
    /// How far a path turns in a cell that it enters and leaves in these directions, in sixths of a full turn.
    /// </summary>
    public static byte Offset(this HexDirectionRow enter, HexDirectionRow export) =>
        (byte)(((int)export - (int)enter + 6) % 6);

    /// <summary>The same in twelfths, for directions that include the diagonals.</summary>
    public static byte OffsetDouble(this HexDirectionRowDouble enter, HexDirectionRowDouble export) =>
        (byte)(((int)export - (int)enter + 12) % 12);
}
