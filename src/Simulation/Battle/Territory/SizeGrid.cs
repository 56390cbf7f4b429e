namespace Core.Utils;

using System.Runtime.InteropServices;
using Hexmarch;

/// <summary>
/// Converts between map coordinates, centred on (0, 0), and grid coordinates, counted from the grid's corner. The
/// corner's column is even, so both agree on which columns are odd.
/// </summary>
public sealed class SizeGrid(Vector2Int center, Vector2Int size)
{
    /// <summary>Not used in any computation: the grid is always centred on (0, 0).</summary>
    public readonly Vector2Int center = center;
    public readonly Vector2Int size = size;

    /// <summary>The map coordinates of grid cell (0, 0).</summary>
    public readonly Vector2Int start = cent(size);
    public readonly int BoundsMaxX = size.X - 1;
    public readonly int BoundsMinX = 0;
    public readonly int BoundsMaxY = size.Y - 1;
    public readonly int BoundsMinY = 0;

    /// <summary>Where a grid of this size starts.</summary>
    public static Vector2Int cent(Vector2Int p) => new(-(p.X / 2) & ~1, -(p.Y / 2));

    /// <summary>The first column and row count as outside.</summary>
    public bool InBounds(int x, int y) => x > BoundsMinX && x <= BoundsMaxX && y > BoundsMinY && y <= BoundsMaxY;

    /// <summary>Converts map to grid coordinates in place.</summary>
    public void Tailor(ref Vector2Int point) => point -= start;

    public void Tailor(List<Vector2Int> points) => Tailor(CollectionsMarshal.AsSpan(points));

    public void Tailor(Span<Vector2Int> points)
    {
        foreach (ref var point in points)
            Tailor(ref point);
    }

    /// <summary>Converts grid to map coordinates in place.</summary>
    public void Restore(ref Vector2Int point) => point += start;

    public void Restore(List<Vector2Int> points) => Restore(CollectionsMarshal.AsSpan(points));

    public void Restore(Span<Vector2Int> points)
    {
        foreach (ref var point in points)
            Restore(ref point);
    }

    public void Restore3(ref Vector3Int point) => point += new Vector3Int(start.X, start.Y, 0);

    /// <summary>A unique index of a map cell.</summary>
    public uint ToIndex(Vector2Int end) => unchecked((uint)(end.Y - start.Y + 2 * size.X * (end.X - start.X)));

    public uint[] ToIndex(Vector2Int[] ends) => Array.ConvertAll(ends, ToIndex);
}
