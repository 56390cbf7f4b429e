namespace Kiv;

using System.Numerics;
using global::Core;
using Hexmarch;

/// <summary>
/// Straight-line movement between cells: travel time and interpolated position. Matches use it for flying troops, so it
/// must be deterministic: every step is a separately rounded scalar operation. The platform's vectors may fuse or
/// reorder operations, which would desync two machines in the last bit.
/// </summary>
public static class VectorTools
{
    public static int Distance(Vector2Int start, Vector2Int end) => MathTools.Distance(start, end);

    /// <summary>The travel time between two points, given the time for one unit of length.</summary>
    public static float GetTime(Vector3 start, Vector3 end, float time)
    {
        var (dx, dy, dz) = (start.X - end.X, start.Y - end.Y, start.Z - end.Z);
        var partialSum = dx * dx + dy * dy;
        return MathF.Sqrt(partialSum + dz * dz) * time;
    }

    /// <summary>The travel time between the centres of two cells, in whole milliseconds.</summary>
    public static int GetTime(Vector2Int start, Vector2Int end, int time) =>
        new FixedFloat(GetTime(PositionOf(start), PositionOf(end), (float)time)).ToFloor();

    public static Vector3 Lerp(Vector3 start, Vector3 end, float time) =>
        new(LerpScalar(start.X, end.X, time), LerpScalar(start.Y, end.Y, time), LerpScalar(start.Z, end.Z, time));

    /// <summary>
    /// The interpolated position after this time; it extrapolates before the start and beyond the end.
    /// </summary>
    public static Vector3 GetVector3(Vector3 start, Vector3 end, float allTime, float time) =>
        Lerp(start, end, time / allTime);

    public static Vector3 GetVector3(Vector2Int start, Vector2Int end, float allTime, float time) =>
        GetVector3(PositionOf(start), PositionOf(end), allTime, time);

    /// <summary>The cell at the interpolated position.</summary>
    public static Vector2Int GetVector3ToVector2Int(Vector3 start, Vector3 end, float allTime, float time) =>
        HexCube.FromPosition(GetVector3(start, end, allTime, time)).ToOffset();

    public static Vector2Int GetVector3ToVector2Int(Vector2Int start, Vector2Int end, float allTime, float time) =>
        GetVector3ToVector2Int(PositionOf(start), PositionOf(end), allTime, time);

    private static Vector3 PositionOf(Vector2Int cell) => HexCube.FromOffset(cell).ToPosition();

    private static float LerpScalar(float start, float end, float t)
    {
        var offset = (end - start) * t;
        return start + offset;
    }
}
