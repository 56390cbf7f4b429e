namespace Kiv;

using System.Globalization;
using System.Numerics;
using Hexmarch;

/// <summary>
/// One cell of the hex grid in cube coordinates q, r and s = -q - r. Maps, rules and the view store offset cells
/// (column, row) and convert them to cubes for arithmetic and for world positions. A null layout in a call means
/// <see cref="HexMetrics.Default"/>, the layout of every map.
/// </summary>
public partial record struct HexCube
{
    public const int EVEN = 1;
    public const int ODD = -1;

    public int q;
    public int r;

    /// <summary>The cell's layout; null in the default value, which means "no cell".</summary>
    public HexMetrics? Metrics;

    public HexCube(int q, int r, int s, HexMetrics? metrics = null)
    {
        this.q = q;
        this.r = r;
        Metrics = metrics ?? HexMetrics.Default;
    }

    internal HexCube(int q, int r, HexMetrics? metrics)
        : this(q, r, -q - r, metrics) { }

    public readonly int Q => q;
    public readonly int R => r;
    public readonly int S => -q - r;
    public readonly int s => -q - r;

    public readonly bool IsExist() => Metrics is not null;

    public readonly Vector2Int ToOffset() => (Metrics ?? HexMetrics.Default).CubeToOffset(this);

    public readonly Vector2Int ToVector2() => new(q, r);

    /// <summary>The cell's centre on the ground.</summary>
    public readonly Vector3 ToPosition()
    {
        var layout = Metrics ?? HexMetrics.Default;
        var to = layout.orientation;
        return new(
            layout.origin.X + (float)((to.f0 * q + to.f1 * r) * layout.size.X),
            0,
            layout.origin.Y + (float)((to.f2 * q + to.f3 * r) * layout.size.Y)
        );
    }

    public void Move(HexCube cube)
    {
        q = q + cube.q;
        r = r + cube.r;
    }

    public override readonly string ToString() => string.Create(CultureInfo.InvariantCulture, $"({q}, {r}, {s})");

    public static HexCube FromOffset(Vector2Int offset, HexMetrics? metrics = null) =>
        (metrics ?? HexMetrics.Default).OffsetToCube(offset);

    public static HexCube FromCube(Vector2Int v, HexMetrics? metrics = null) => new(v.X, v.Y, metrics);

    /// <summary>The cell that contains a point of the world.</summary>
    public static HexCube FromPosition(Vector3 p, HexMetrics? metrics = null)
    {
        var layout = metrics ?? HexMetrics.Default;
        var from = layout.orientation;
        var a = (p.X - layout.origin.X) / layout.size.X;
        var b = (p.Z - layout.origin.Y) / layout.size.Y;
        var q = from.b0 * a + from.b1 * b;
        var r = from.b2 * a + from.b3 * b;
        return HexRound(q, r, -q - r, layout);
    }

    /// <summary>
    /// Rounds fractional coordinates to the nearest cell: the one with the largest rounding error is derived from the
    /// other two.
    /// </summary>
    public static HexCube HexRound(double q, double r, double s, HexMetrics? metrics = null)
    {
        var nearQ = Math.Round(q, MidpointRounding.ToEven);
        var nearR = Math.Round(r, MidpointRounding.ToEven);
        var nearS = Math.Round(s, MidpointRounding.ToEven);
        var dq = Math.Abs(nearQ - q);
        var dr = Math.Abs(nearR - r);
        var ds = Math.Abs(nearS - s);
        if (dq > dr && dq > ds)
            nearQ = -nearR - nearS;
        else if (dr > ds)
            nearR = -nearQ - nearS;
        return new((int)nearQ, (int)nearR, metrics);
    }

    // Half of an odd line number is rounded up in the EVEN layouts and down in the ODD ones.
    public static Vector2Int ToEventQ(HexCube cube) => new(cube.q, cube.r + HalfUp(cube.q));

    public static Vector2Int ToOddQ(HexCube cube) => new(cube.q, cube.r + (cube.q >> 1));

    public static Vector2Int ToEvenR(HexCube cube) => new(cube.q + HalfUp(cube.r), cube.r);

    public static Vector2Int ToOddR(HexCube cube) => new(cube.q + (cube.r >> 1), cube.r);

    public static HexCube EvenQToCube(Vector2Int offset, HexMetrics? metrics = null) =>
        new(offset.X, offset.Y - HalfUp(offset.X), metrics);

    public static HexCube OddQToCube(Vector2Int offset, HexMetrics? metrics = null) =>
        new(offset.X, offset.Y - (offset.X >> 1), metrics);

    public static HexCube EvenRToCube(Vector2Int offset, HexMetrics? metrics = null) =>
        new(offset.X - HalfUp(offset.Y), offset.Y, metrics);

    public static HexCube OddRToCube(Vector2Int offset, HexMetrics? metrics = null) =>
        new(offset.X - (offset.Y >> 1), offset.Y, metrics);

    private static int HalfUp(int v) => (v + (v & 1)) / 2;
}
