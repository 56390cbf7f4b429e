namespace Core.Utils;

using System.Runtime.InteropServices;
using Hexmarch;

/// <summary>
/// The grid of a territory map. Map cells lie around (0, 0), grid cells are counted from the grid's corner, whose
/// column is even so that both ways of counting agree about odd columns.
/// </summary>
public sealed class SizeGrid(Vector2Int center, Vector2Int size)
{
    /// <summary>For the owner: the grid lies around (0, 0), whatever stands here.</summary>
    public readonly Vector2Int center = center;
    public readonly Vector2Int size = size;

    /// <summary>The map cell that is (0, 0) here.</summary>
    public readonly Vector2Int start = cent(size);
    public readonly int BoundsMaxX = size.X - 1;
    public readonly int BoundsMinX = 0;
    public readonly int BoundsMaxY = size.Y - 1;
    public readonly int BoundsMinY = 0;

    /// <summary>Where a grid of this size starts.</summary>
    public static Vector2Int cent(Vector2Int p) => new(-(p.X / 2) & ~1, -(p.Y / 2));

    /// <summary>The first column and row count as outside: they belong to nobody.</summary>
    public bool InBounds(int x, int y) => x > BoundsMinX && x <= BoundsMaxX && y > BoundsMinY && y <= BoundsMaxY;

    /// <summary>From the map to the grid, in place.</summary>
    public void Tailor(ref Vector2Int point) => point -= start;

    public void Tailor(List<Vector2Int> points) => Tailor(CollectionsMarshal.AsSpan(points));

    public void Tailor(Span<Vector2Int> points)
    {
        foreach (ref var point in points)
            Tailor(ref point);
    }

    /// <summary>From the grid to the map, in place.</summary>
    public void Restore(ref Vector2Int point) => point += start;

    public void Restore(List<Vector2Int> points) => Restore(CollectionsMarshal.AsSpan(points));

    public void Restore(Span<Vector2Int> points)
    {
        foreach (ref var point in points)
            Restore(ref point);
    }

    public void Restore3(ref Vector3Int point) => point += new Vector3Int(start.X, start.Y, 0);

    /// <summary>A number for each map cell.</summary>
    public uint ToIndex(Vector2Int end) => unchecked((uint)(end.Y - start.Y + 2 * size.X * (end.X - start.X)));

    public uint[] ToIndex(Vector2Int[] ends) => Array.ConvertAll(ends, ToIndex);
}
