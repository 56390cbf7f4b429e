namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Row: flat-topped cells stand in columns. Column: pointy-topped cells lie in rows.</summary>
public enum HexMode
{
    Row,
    Column,
}

/// <summary>Which columns (Row mode) or rows (Column mode) are shifted by half a cell.</summary>
public enum HexOffset
{
    EVEN,
    ODD,
}

/// <summary>The matrices from cube coordinates to the ground plane (f) and back (b), for cells of size 1.</summary>
public sealed class HexOrientation(
    double f0,
    double f1,
    double f2,
    double f3,
    double b0,
    double b1,
    double b2,
    double b3,
    double start_angle
)
{
    private const double Root3 = 1.7320508075688772;

    public static readonly HexOrientation LayoutPointy = new(
        Root3,
        Root3 / 2,
        0,
        1.5,
        Root3 / 3,
        -1.0 / 3,
        0,
        2.0 / 3,
        0.5
    );
    public static readonly HexOrientation LayoutFlat = new(
        1.5,
        0,
        Root3 / 2,
        Root3,
        2.0 / 3,
        0,
        -1.0 / 3,
        Root3 / 3,
        0
    );

    public readonly double b0 = b0;
    public readonly double b1 = b1;
    public readonly double b2 = b2;
    public readonly double b3 = b3;
    public readonly double f0 = f0;
    public readonly double f1 = f1;
    public readonly double f2 = f2;
    public readonly double f3 = f3;
    public readonly double start_angle = start_angle;
}

/// <summary>
/// A hex layout: the size and orientation of cells, and their offset numbering. Every map uses <see cref="Default"/>.
/// </summary>
public sealed class HexMetrics
{
    public const float outerToInner = 0.8660254f;
    public const float innerToOuter = 1.1547005f;

    public static readonly HexMetrics Default = new(0.5f, 0.5f, HexMode.Row, HexOffset.EVEN);
    private static readonly HexMetrics Shifted = new(0.5f, 0.5f, HexMode.Row, HexOffset.ODD);

    /// <summary>Where the centre of cube (0, 0) lies, as the world's x and z.</summary>
    public readonly Vector2 origin;
    public readonly Vector2 size;

    /// <summary>From a cell's centre to its corners, as the world's x and z.</summary>
    public readonly Vector2[] positionVERTEX;

    public HexMetrics(float width, float height, HexMode mode, HexOffset offset)
    {
        size = new(width, height);
        Mode = mode;
        Offset = offset;
        var x = OffsetToCube(new(1, 0)).ToPosition().X;
        var z = OffsetToCube(new(0, 1)).ToPosition().Z;
        positionVERTEX = Array.ConvertAll(HexDirectionExtensions.VERTEX, corner => corner * new Vector2(x, z));
    }

    /// <summary>
    /// The layout of a pathfinding grid, whose indexes start at (0, 0). When the map's lowest column is odd, even
    /// indexes are odd columns, so the other columns are the shifted ones.
    /// </summary>
    public static HexMetrics OfGrid(int lowestColumn) => (lowestColumn & 1) == 0 ? Default : Shifted;

    public HexMode Mode { get; }
    public HexOffset Offset { get; }
    public HexOrientation orientation =>
        Mode == HexMode.Column ? HexOrientation.LayoutPointy : HexOrientation.LayoutFlat;

    public float OuterRadius => size.X;
    public float InnerRadius => OuterRadius * outerToInner;
    public float InnerDiameter => 2 * InnerRadius;

    /// <summary>No layout joins its left and right ends.</summary>
    public bool Wrapping => false;

    public Vector2Int CubeToOffset(HexCube cube) =>
        (Mode, Offset) switch
        {
            (HexMode.Row, HexOffset.EVEN) => HexCube.ToEventQ(cube),
            (HexMode.Row, _) => HexCube.ToOddQ(cube),
            (_, HexOffset.EVEN) => HexCube.ToEvenR(cube),
            _ => HexCube.ToOddR(cube),
        };

    public HexCube OffsetToCube(Vector2Int cell) =>
        (Mode, Offset) switch
        {
            (HexMode.Row, HexOffset.EVEN) => HexCube.EvenQToCube(cell, this),
            (HexMode.Row, _) => HexCube.OddQToCube(cell, this),
            (_, HexOffset.EVEN) => HexCube.EvenRToCube(cell, this),
            _ => HexCube.OddRToCube(cell, this),
        };

    /// <summary>From a cell to its neighbour in cube direction d.</summary>
    public Vector2Int ToNeighbour(Vector2Int cell, int d) =>
        (Mode, Offset) switch
        {
            (HexMode.Row, HexOffset.EVEN) => HexDirectionExtensions.EVENQ[cell.X & 1][d],
            (HexMode.Row, _) => HexDirectionExtensions.ODDQ[cell.X & 1][d],
            (_, HexOffset.EVEN) => HexDirectionExtensions.EVENR[cell.Y & 1][d],
            _ => HexDirectionExtensions.ODDR[cell.Y & 1][d],
        };
}
