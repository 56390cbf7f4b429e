namespace Kiv;

using System.Numerics;
using Hexmarch;

/// <summary>Lays the border of a territory on the terrain.</summary>
internal static class Borders
{
    /// <summary>Above the grass and the roads.</summary>
    private const float Lift = 0.03f;

    /// <summary>
    /// Moves a ring of cell corners into the land that it encloses, so that two neighbours each show their own colour, and
    /// raises it onto that land. The teeth of the cells are rounded off.
    /// </summary>
    /// <param name="isOuter">false for the ring around a hole</param>
    public static List<Vector3> Inside(IReadOnlyList<Vector3> corners, float inset, bool isOuter)
    {
        List<Vector3> ring = [.. corners];
        if (Polygons.IsCounterClockwise(ring) != isOuter)
            ring.Reverse();

        var border = new List<Vector3>(ring.Count);
        for (var i = 0; i < ring.Count; i++)
        {
            var before = ring[(i + ring.Count - 1) % ring.Count];
            var after = ring[(i + 1) % ring.Count];
            var inwards = Vector3.Cross(Vector3.UnitY, after - before).Normalised();
            var point = (before + 2 * ring[i] + after) / 4 + inwards * inset;
            var arriving = HeightBeside(before, ring[i]);
            var leaving = HeightBeside(ring[i], after);
            border.Add(point with { Y = Math.Max(arriving, leaving) + Lift });
        }

        // A ribbon fades towards its left as seen from above.
        border.Reverse();
        return border;
    }

    /// <summary>The height of the cell to the right of an edge.</summary>
    private static float HeightBeside(Vector3 from, Vector3 to) =>
        TerrainHeight.Y((from + to) / 2 + Vector3.Cross(Vector3.UnitY, to - from) * 0.5f);
}
