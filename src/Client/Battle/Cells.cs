namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Where cells lie in the world.</summary>
internal static class Cells
{
    /// <summary>The cell's centre at height 0.</summary>
    public static Vector3 Centre(Vector2Int cell) => HexCube.FromOffset(cell).ToPosition();

    /// <summary>The cell's centre on the terrain.</summary>
    public static Vector3 OnGround(Vector2Int cell) => Centre(cell) with { Y = TerrainHeight.Y(cell) };

    /// <summary>One path from roads that each begin where the one before ends.</summary>
    public static Vector2Int[] Join(IEnumerable<Vector2Int[]?> roads)
    {
        var path = new List<Vector2Int>();
        foreach (var road in roads)
        {
            if (road is { Length: > 0 })
                path.AddRange(road.AsSpan(path.Count == 0 ? 0 : 1));
        }
        return [.. path];
    }
}
