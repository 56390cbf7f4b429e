namespace Core;

using Hexmarch;

/// <summary>A cell where roads start or end.</summary>
public sealed class RoadNode(Vector2Int point, int index)
{
    public Vector2Int Point { get; } = point;
    public List<RoadEdge> Edges { get; } = [];

    /// <summary>The node's index in its graph, so that a search can use arrays.</summary>
    internal int Index { get; } = index;
}

/// <summary>A road leaving a node: its end node, its length in steps and its type bit.</summary>
public readonly record struct RoadEdge(RoadNode Target, int Cost, int TypeMask);

/// <summary>Bit masks of road types.</summary>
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
