namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>A node of a pathfinding graph. Two nodes with the same point are equal.</summary>
public interface Node
{
    /// <summary>The outgoing edges; a graph may build them at every call.</summary>
    List<Edge> Connections();
    Vector2Int Point();

    /// <summary>The node's kinds as a bit mask; 0 passes every mask.</summary>
    int Status();

    /// <summary>The heuristic: an estimate of the remaining cost to the end.</summary>
    double Distance(Node end);
}

/// <summary>An edge to a node, with its cost and its kinds as a bit mask; 0 passes every mask.</summary>
public readonly record struct Edge(Node ConnectedNode, float Cost, int Status = 0);

/// <summary>Bit masks of node and edge kinds.</summary>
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
