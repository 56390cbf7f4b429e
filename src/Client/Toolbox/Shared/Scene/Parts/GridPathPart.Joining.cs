namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Joining a new path to the one that is being walked, and leaving the cells.</summary>
public partial class GridPathPart
{
    /// <summary>The place of a cell in a path; 0 when it is not on it.</summary>
    public static int FindIndex(Vector2Int cell, Vector2Int[] path) => Math.Max(Array.IndexOf(path, cell), 0);

    /// <summary>Where a path meets the beginning of another one, or -1.</summary>
    public static int FindOffset(Vector2Int[] path, Vector2Int[] other) =>
        other.Length == 0 ? -1 : Array.IndexOf(path, other[0]);

    /// <summary>Replaces a path from this place on. Without a place, the new path is all that is left.</summary>
    public static Vector2Int[] Splicing(Vector2Int[] path, Vector2Int[] other, int place) =>
        place < 0 ? other : [.. path[..place], .. other];

    /// <summary>Moves the element straight to a point.</summary>
    public void SetPosition(Vector3 point)
    {
        var speed = GetSpeed();
        SetStatus(MoveStatus.Position);
        World.Set(Self.GetEntity(), new MoveData { position = point, speed = speed });
    }
}
