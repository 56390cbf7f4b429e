namespace Kiv;

using Hexmarch;

/// <summary>Offsets, distances, ranges and rotations.</summary>
public partial record struct HexCube
{
    /// <summary>One step in each direction; in the default layout the order of <see cref="HexDirectionRow"/>.</summary>
    public static readonly HexCube[] directions =
    [
        new(1, -1, null),
        new(1, 0, null),
        new(0, 1, null),
        new(-1, 1, null),
        new(-1, 0, null),
        new(0, -1, null),
    ];

    /// <summary>Entry k rotates a cube about the origin by (k + 1) times 60 degrees, N towards NW.</summary>
    public static readonly Func<HexCube, HexCube>[] RotateMap =
    [
        cube => new(-cube.s, -cube.q, cube.Metrics),
        cube => new(cube.r, cube.s, cube.Metrics),
        cube => new(-cube.q, -cube.r, cube.Metrics),
        cube => new(cube.s, cube.q, cube.Metrics),
        cube => new(-cube.r, -cube.s, cube.Metrics),
    ];

    public static HexCube Direction(int d) => directions[d];

    public static HexCube Neighbor(HexCube hex, int d) => AddOffset(hex, directions[d]);

    public static HexCube AddOffset(HexCube target, HexCube other) =>
        new(target.q + other.q, target.r + other.r, target.Metrics);

    public static HexCube AddOffset(HexCube target, int q, int r, int s) =>
        new(target.q + q, target.r + r, target.Metrics);

    public static HexCube RemoveOffset(HexCube target, HexCube other) =>
        new(target.q - other.q, target.r - other.r, target.Metrics);

    public static HexCube RemoveOffset(HexCube target, int q, int r, int s) =>
        new(target.q - q, target.r - r, target.Metrics);

    /// <summary>
    /// The cube at a distance from the origin in direction d; the origin for a distance of 0 or less.
    /// </summary>
    public static HexCube Scale(int d, int distance, HexMetrics? metrics = null)
    {
        var steps = Math.Max(distance, 0);
        return new(directions[d].q * steps, directions[d].r * steps, metrics);
    }

    /// <summary>Steps between two cells.</summary>
    public static float Distance(HexCube a, HexCube b) =>
        (Math.Abs(a.q - b.q) + Math.Abs(a.r - b.r) + Math.Abs(a.s - b.s)) / 2;

    public static float Distance(Vector2Int a, Vector2Int b) => Distance(FromOffset(a), FromOffset(b));

    public static Vector2Int AddOffset(Vector2Int o, Vector2Int position, HexMetrics? metrics = null) =>
        AddOffset(FromOffset(position, metrics), FromOffset(o, metrics)).ToOffset();

    public static Vector2Int[] AddOffset(Vector2Int o, Vector2Int[] positions, HexMetrics? metrics = null) =>
        Array.ConvertAll(positions, position => AddOffset(o, position, metrics));

    public static Vector2Int RemoveOffset(Vector2Int o, Vector2Int position, HexMetrics? metrics = null) =>
        RemoveOffset(FromOffset(position, metrics), FromOffset(o, metrics)).ToOffset();

    public static Vector2Int[] RemoveOffset(Vector2Int o, Vector2Int[] positions, HexMetrics? metrics = null) =>
        Array.ConvertAll(positions, position => RemoveOffset(o, position, metrics));

    /// <summary>Rotates a cell about another by a multiple of 60 degrees.</summary>
    public static Vector2Int Rotate(Vector2Int o, Vector2Int position, int angle, HexMetrics? metrics = null)
    {
        var sixths = (angle / 60 % 6 + 6) % 6;
        if (sixths == 0)
            return position;
        var center = FromOffset(o, metrics);
        var relative = RemoveOffset(FromOffset(position, metrics), center);
        var rotated = RotateMap[sixths - 1](relative);
        return AddOffset(center, rotated).ToOffset();
    }

    public static Vector2Int[] Rotate(Vector2Int o, Vector2Int[] positions, int angle, HexMetrics? metrics = null) =>
        Array.ConvertAll(positions, position => Rotate(o, position, angle, metrics));

    /// <summary>All cells within a distance, the centre included; none for a negative distance.</summary>
    public static Vector2Int[] DistanceRange(Vector2Int center, int distance, HexMetrics? metrics = null)
    {
        if (distance < 0)
            return [];
        var cells = new Vector2Int[3 * distance * (distance + 1) + 1];
        var count = 0;
        foreach (var cell in Within(center, distance, metrics))
            cells[count++] = cell;
        return cells;
    }

    /// <summary>The same cells in the same order, without allocating: for searches that run every frame.</summary>
    public static HexRange Within(Vector2Int center, int distance, HexMetrics? metrics = null) =>
        new(FromOffset(center, metrics), distance);

    /// <summary>The cells within the distance of both a and b, in their order around b.</summary>
    public static Vector2Int[] DistanceRange(Vector2Int a, Vector2Int b, int distance, HexMetrics? metrics = null)
    {
        var center = FromOffset(a, metrics);
        return Array.FindAll(
            DistanceRange(b, distance, metrics),
            cell => Distance(center, FromOffset(cell, metrics)) <= distance
        );
    }

    /// <summary>The cells at exactly this distance; none for a distance of 0.</summary>
    public static Vector2Int[] DistanceRing(Vector2Int center, int distance, HexMetrics? metrics = null)
    {
        if (distance <= 0)
            return [];
        var current = AddOffset(FromOffset(center, metrics), Scale(4, distance));
        var cells = new Vector2Int[6 * distance];
        for (var i = 0; i < cells.Length; i++)
        {
            cells[i] = current.ToOffset();
            current = Neighbor(current, i / distance);
        }
        return cells;
    }

    /// <summary>The six neighbours, in the order of the layout's direction names.</summary>
    public static Vector2Int[] BaseRange(Vector2Int center, HexMetrics? metrics = null)
    {
        var column = (metrics ?? HexMetrics.Default).Mode == HexMode.Column;
        var cells = new Vector2Int[6];
        for (var d = 0; d < 6; d++)
        {
            if (column)
                AddDirection(center, (HexDirectionColumn)d, ref cells[d]);
            else
                AddDirection(center, (HexDirectionRow)d, ref cells[d]);
        }
        return cells;
    }
}
