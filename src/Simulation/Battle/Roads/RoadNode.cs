namespace Core;

using Hexmarch;

/// <summary>A place where roads begin or end.</summary>
public sealed class RoadNode(Vector2Int point, int index)
{
    public Vector2Int Point { get; } = point;
    public List<RoadEdge> Edges { get; } = [];

    /// <summary>Counts the nodes of a graph, so that a search can keep its notes in plain lists.</summary>
    internal int Index { get; } = index;
}

/// <summary>
/// A road as seen from where it begins: where it leads, how many steps it has and of which kind it is.
/// </summary>
public readonly record struct RoadEdge(RoadNode Target, int Cost, int TypeMask);

/// <summary>Kinds of roads as one number, a bit for each.</summary>
public static class RoadMask
{
    public const int All = int.MaxValue;

    public static int FromType(int type) => 1 << (type & 31);

    public static int FromTypes(ReadOnlySpan<int> types)
    {
        var mask = 0;
        foreach (var type in types)
            mask |= FromType(type);
        return mask;
    }

    public static bool CanPass(int edgeMask, int requiredMask) => (edgeMask & requiredMask) != 0;
}
