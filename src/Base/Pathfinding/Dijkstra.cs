namespace Kiv.Pathfinding;

using Hexmarch;

/// <summary>The search state of a node.</summary>
public sealed class VisitedNode : QueuedNode
{
    public required Node Node;

    /// <summary>The cost of the cheapest path found so far; -1 while there is none.</summary>
    public double MinCostToStart = -1;

    /// <summary>The previous node on that path.</summary>
    public VisitedNode? NearestToStart;

    /// <summary>The node is closed: its edges have been expanded and are never expanded again.</summary>
    public bool Visited;

    /// <summary>The cost of the last step to here.</summary>
    public float Cost;
}

/// <summary>
/// Dijkstra pathfinding on any graph of nodes. With <see cref="AStarCost"/> it becomes A*; a heuristic that
/// overestimates then finds a path quickly, but not always the cheapest.
/// </summary>
public sealed class Dijkstra
{
    public readonly Func<VisitedNode, VisitedNode, double> AStarCost = static (node, end) =>
        node.MinCostToStart + node.Node.Distance(end.Node);
    public readonly Func<VisitedNode, VisitedNode, double> BaseCost = static (node, _) => node.MinCostToStart;

    private readonly List<Edge> _edges = [];

    /// <summary>
    /// Appends the path from start to end, both included, and returns its cost. Without a path the list is unchanged.
    /// Check the list and not the cost, since a path may cost 0.
    /// </summary>
    public float ToDijkstra(
        Node startNode,
        Node endNode,
        int mask,
        List<Node> shortestPath,
        Func<VisitedNode, VisitedNode, double> costFunc
    )
    {
        var start = new VisitedNode { Node = startNode, MinCostToStart = 0 };
        var end = new VisitedNode { Node = endNode };
        if (!Search(start, end, mask, costFunc))
            return 0;

        var from = shortestPath.Count;
        var cost = 0f;
        for (var node = end; node is not null; node = node.NearestToStart)
        {
            shortestPath.Add(node.Node);
            cost += node.Cost;
        }
        shortestPath.Reverse(from, shortestPath.Count - from);
        return cost;
    }

    private bool Search(VisitedNode start, VisitedNode end, int mask, Func<VisitedNode, VisitedNode, double> costFunc)
    {
        var queue = new NodePriorityQueue<VisitedNode>();
        queue.Enqueue(start, 0);
        var goal = end.Node.Point();
        var known = new Dictionary<Vector2Int, VisitedNode> { [start.Node.Point()] = start, [goal] = end };
        while (queue.Count > 0)
        {
            var current = queue.Dequeue();
            if (current.Node.Point() == goal)
                return true;

            // The sort is stable: the graph's edge order breaks ties between equally good paths.
            _edges.Clear();
            _edges.AddRange(current.Node.Connections());
            StableSort.Sort(_edges, static (a, b) => a.Cost.CompareTo(b.Cost));
            foreach (var edge in _edges)
            {
                var next = edge.ConnectedNode;
                if (!PathMask.CanPass(edge.Status, mask) || !PathMask.CanPass(next.Status(), mask))
                    continue;
                var point = next.Point();
                if (!known.TryGetValue(point, out var neighbour))
                {
                    neighbour = new() { Node = next };
                    known.Add(point, neighbour);
                }
                if (neighbour.Visited)
                    continue;

                var cost = current.MinCostToStart + edge.Cost;
                if (neighbour.MinCostToStart >= 0 && cost >= neighbour.MinCostToStart)
                    continue;
                neighbour.NearestToStart = current;
                neighbour.MinCostToStart = cost;
                neighbour.Cost = edge.Cost;
                var priority = costFunc(neighbour, end);
                if (NodePriorityQueue<VisitedNode>.Contains(neighbour))
                    queue.UpdatePriority(neighbour, priority);
                else
                    queue.Enqueue(neighbour, priority);
            }
            current.Visited = true;
        }
        return false;
    }
}
