namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>
/// An alternative cell numbering: x is the offset column (Row mode) or row (Column mode), z the index along it.
/// </summary>
public readonly struct HexCoordinates(int x, int z, HexMetrics metrics)
{
    public readonly int x = x;
    public readonly int z = z;
    public readonly HexMetrics Metrics = metrics;

    public int Y => -x - z;

    /// <summary>The row in a plain axial numbering. This one mirrors it left of the origin.</summary>
    private int AxialRow => z + Math.Max(0, -x);

    public static HexCoordinates FromOffset(int x, int z, HexMetrics? metrics = null)
    {
        var layout = metrics ?? HexMetrics.Default;
        var (line, index) = layout.Mode == HexMode.Column ? (z, x) : (x, z);
        return new(line, index - Math.Abs(line) / 2, layout);
    }

    public static HexCoordinates FromOffset(Vector2Int offset, HexMetrics? metrics = null) =>
        FromOffset(offset.X, offset.Y, metrics);

    /// <summary>The cell that contains a point of the world.</summary>
    public static HexCoordinates FromPosition(Vector3 position, HexMetrics? metrics = null)
    {
        var layout = metrics ?? HexMetrics.Default;
        var (forward, sideways) = layout.Mode == HexMode.Column ? (position.Z, position.X) : (position.X, position.Z);
        var along = forward / (1.5f * layout.OuterRadius);
        var across = sideways / layout.InnerDiameter - along / 2;
        var cell = HexCube.HexRound(along, across, -along - across, layout);
        return new(cell.q, cell.r - Math.Max(0, -cell.q), layout);
    }

    public Vector2Int ToOffset()
    {
        var index = z + Math.Abs(x) / 2;
        return Metrics.Mode == HexMode.Column ? new(index, x) : new(x, index);
    }

    public Vector3 ToPosition()
    {
        var along = 1.5f * Metrics.OuterRadius * x;
        var across = (0.5f * Math.Abs(x) + z) * Metrics.InnerDiameter;
        return Metrics.Mode == HexMode.Column ? new(across, 0, along) : new(along, 0, across);
    }

    /// <summary>Steps to another cell of the same layout; 0 when the layouts differ.</summary>
    public int DistanceTo(HexCoordinates other)
    {
        if (other.Metrics != Metrics)
            return 0;
        var columns = x - other.x;
        var rows = AxialRow - other.AxialRow;
        return (Math.Abs(columns) + Math.Abs(columns + rows) + Math.Abs(rows)) / 2;
    }
}

/// <summary>Five points along one edge of a cell.</summary>
public readonly struct EdgeVertices(Vector3 corner1, Vector3 corner2, float outerStep = 0.25f)
{
    public readonly Vector3 v1 = corner1;
    public readonly Vector3 v2 = Vector3.Lerp(corner1, corner2, Math.Clamp(outerStep, 0, 1));
    public readonly Vector3 v3 = Vector3.Lerp(corner1, corner2, 0.5f);
    public readonly Vector3 v4 = Vector3.Lerp(corner1, corner2, Math.Clamp(1 - outerStep, 0, 1));
    public readonly Vector3 v5 = corner2;
}
