namespace Core;

using Hexmarch;

/// <summary>Pathfinding over the road graph.</summary>
public sealed partial class RoadModule
{
    public Vector2Int[] FindPath(Vector2Int a, Vector2Int b) => FindPath(a, b, AllRoadTypes);

    public Vector2Int[] FindPath(Vector2Int start, Vector2Int end, int roadType) =>
        Search(start, end, RoadMask.FromType(roadType));

    public Vector2Int[] FindPath(Vector2Int start, Vector2Int end, int[] roadTypes) =>
        Search(start, end, RoadMask.FromTypes(roadTypes));

    /// <summary>The shortest path to the nearest wanted node. All cells between its ends are such that it may pass.</summary>
    public Vector2Int[] FindPath(
        Vector2Int start,
        int[] roadTypes,
        Predicate<Vector2Int> isWanted,
        Predicate<Vector2Int> mayPass
    )
    {
        return Search(start, isWanted, RoadMask.FromTypes(roadTypes), MayTake);

        bool MayTake(Vector2Int from, Vector2Int to) =>
            (from == start || mayPass(from)) && Array.TrueForAll(GetRoad(from, to, roadTypes)![1..^1], mayPass);
    }

    /// <summary>The roads of the shortest path, in order.</summary>
    public Vector2Int[]?[] FindRoads(Vector2Int start, Vector2Int end) => FindRoads(start, end, AllRoadTypes);

    public Vector2Int[]?[] FindRoads(Vector2Int start, Vector2Int end, int roadType) =>
        FindRoads(start, end, [roadType]);

    public Vector2Int[]?[] FindRoads(Vector2Int start, Vector2Int end, int[] roadTypes) =>
        GetRoadSegments(FindPath(start, end, roadTypes), roadTypes);

    /// <summary>The road from each cell to the next; null where there is no road.</summary>
    public Vector2Int[]?[] GetRoads(Vector2Int[]? cells) => GetRoadSegments(cells, AllRoadTypes);

    public Vector2Int[]?[] GetRoadSegments(Vector2Int[]? cells, int[] roadTypes)
    {
        if (cells is not { Length: >= 2 })
            return [];
        var roads = new Vector2Int[]?[cells.Length - 1];
        for (var i = 0; i < roads.Length; i++)
            roads[i] = GetRoad(cells[i], cells[i + 1], roadTypes);
        return roads;
    }

    /// <summary>All cells of the path through these nodes. A pair without a road adds no cells.</summary>
    public Vector2Int[] GetRoad(Vector2Int[]? cells) => GetRoad(cells, AllRoadTypes);

    public Vector2Int[] GetRoad(Vector2Int[]? cells, int roadType) => GetRoad(cells, [roadType]);

    public Vector2Int[] GetFullPath(Vector2Int[]? nodePath, int roadType) => GetRoad(nodePath, roadType);

    public Vector2Int[] GetRoads(Vector2Int[]? cells, int[] roadTypes) => GetRoad(cells, roadTypes);

    public Vector2Int[] GetRoad(Vector2Int[]? cells, int[] roadTypes)
    {
        if (cells is not { Length: >= 2 })
            return cells ?? [];
        var path = new List<Vector2Int> { cells[0] };
        foreach (var road in GetRoadSegments(cells, roadTypes))
        {
            if (road is not null)
                path.AddRange(road.AsSpan(1));
        }
        return [.. path];
    }

    private Vector2Int[] Search(Vector2Int start, Vector2Int end, int mask) =>
        HasNode(end) ? Search(start, node => node == end, mask) : [];

    /// <summary>
    /// Dijkstra's search. Returns the nodes of the shortest path including both ends, or an empty array. The sort
    /// breaks ties between equally long paths, so changing the sort or when it runs would cause a desync.
    /// </summary>
    /// <param name="mayTake">whether the road from one node to the next is open; all are if it is not given</param>
    private Vector2Int[] Search(
        Vector2Int start,
        Predicate<Vector2Int> isWanted,
        int mask,
        Func<Vector2Int, Vector2Int, bool>? mayTake = null
    )
    {
        if (GetNode(start) is not { } from)
            return [];
        if (mask < 0)
            mask = RoadMask.All;

        var distance = new int[_nodes.Count];
        var previous = new RoadNode?[_nodes.Count];
        var isOpen = new bool[_nodes.Count];
        Array.Fill(distance, int.MaxValue);
        distance[from.Index] = 0;
        List<RoadNode> open = [from];
        RoadNode? goal = null;
        Comparison<RoadNode> byDistance = (a, b) => distance[a.Index].CompareTo(distance[b.Index]);
        while (open.Count > 0)
        {
            SettledSort.Sort(open, byDistance);
            var node = open[0];
            open.RemoveAt(0);
            isOpen[node.Index] = false;
            if (isWanted(node.Point))
            {
                goal = node;
                break;
            }
            foreach (var edge in node.Edges)
            {
                if (!RoadMask.CanPass(edge.TypeMask, mask))
                    continue;
                if (mayTake?.Invoke(node.Point, edge.Target.Point) == false)
                    continue;
                var newDistance = distance[node.Index] + edge.Cost;
                var target = edge.Target.Index;
                if (newDistance >= distance[target])
                    continue;
                distance[target] = newDistance;
                previous[target] = node;
                if (isOpen[target])
                    continue;
                isOpen[target] = true;
                open.Add(edge.Target);
            }
        }
        var path = new List<Vector2Int>();
        for (var node = goal; node is not null; node = previous[node.Index])
            path.Add(node.Point);
        path.Reverse();
        return [.. path];
    }
}
