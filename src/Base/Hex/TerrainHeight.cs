namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>
/// The height of the ground. The current terrain registers itself here; without one the ground is flat.
/// </summary>
public static class TerrainHeight
{
    /// <summary>
    /// Returns the height of a cell. A terrain that is destroyed clears this only if it is still its own provider.
    /// </summary>
    public static Func<Vector2Int, float>? Provider;

    /// <summary>How much the middle of a path is lifted where it climbs or drops between two cells.</summary>
    public static float SlopeArc = 0.1f;

    public static float Y(Vector2Int cell) => Provider?.Invoke(cell) ?? 0;

    public static float Y(Vector3 world) => Provider?.Invoke(HexCube.FromPosition(world).ToOffset()) ?? 0;

    public static Vector3 Lift(Vector3 world) => world with { Y = world.Y + Y(world) };
}
