namespace Kiv;

using Hexmarch;

/// <summary>Random map generation. One seed gives one map.</summary>
public static partial class MapTools
{
    /// <summary>
    /// Scatters building sites over an empty map of x by y cells around the origin, beginning at the start. Each site
    /// tries maxNode random neighbours; a candidate within the prohibited distance of another site is dropped.
    /// </summary>
    public static Vector2Int[] AutoFindNode(
        int x,
        int y,
        Vector2Int start,
        int maxNode,
        int findDistance,
        int prohibitDistance,
        int random
    )
    {
        var generator = new SeededRandom(random);
        var taken = new HashSet<Vector2Int> { start };
        var sites = new List<Vector2Int> { start };
        for (var i = 0; i < sites.Count; i++)
        {
            foreach (var candidate in FindNode(sites[i], findDistance, prohibitDistance, maxNode, generator))
            {
                if (!IsInside(candidate) || HexCube.DistanceRange(candidate, prohibitDistance).Any(taken.Contains))
                    continue;
                taken.Add(candidate);
                sites.Add(candidate);
            }
        }
        return [.. sites];

        bool IsInside(Vector2Int cell) => (uint)(cell.X + x / 2) < (uint)x && (uint)(cell.Y + y / 2) < (uint)y;
    }

    public static Vector2Int[] FindNode(Vector2Int node, int max, int min, int num, SeededRandom r)
    {
        var candidates = new Vector2Int[num];
        for (var i = 0; i < num; i++)
            candidates[i] = RandomNode(node, max, min, r);
        return candidates;
    }

    /// <summary>
    /// A cell whose distance on each axis is from min up to, not including, max. Always draws four random numbers.
    /// </summary>
    public static Vector2Int RandomNode(Vector2Int node, int max, int min, SeededRandom r)
    {
        var dx = Step();
        var dy = Step();
        return node + new Vector2Int(dx, dy);

        int Step()
        {
            var length = r.Next(min, max);
            return r.Next(0, 2) == 0 ? -length : length;
        }
    }
}
