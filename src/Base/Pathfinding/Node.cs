namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>A place that a search can stand on. Two nodes with the same point are the same place to it.</summary>
public interface Node
{
    /// <summary>The ways that lead on from here; a graph may build them at every call.</summary>
    List<Edge> Connections();
    Vector2Int Point();

    /// <summary>The kinds of this place as bits; 0 lets everybody pass.</summary>
    int Status();

    /// <summary>What the rest of the way to the end will cost, roughly.</summary>
    double Distance(Node end);
}

/// <summary>A way to a node, with its cost and its kinds as bits; no kind lets everybody pass.</summary>
public readonly record struct Edge(Node ConnectedNode, float Cost, int Status = 0);

/// <summary>Kinds of places as bits.</summary>
public static class PathMask
{
    public static int TypeToStatus(int type) => 1 << (type & 31);

    public static int MergeMasks(params int[] types)
    {
        var mask = 0;
        foreach (var type in types)
            mask |= TypeToStatus(type);
        return mask;
    }

    public static bool CanPass(int status, int mask) => status == 0 || mask == 0 || (status & mask) != 0;
}
