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

    /// <summary>The roads of the shortest path, one after the other.</summary>
    public Vector2Int[]?[] FindRoads(Vector2Int start, Vector2Int end) => FindRoads(start, end, AllRoadTypes);

    public Vector2Int[]?[] FindRoads(Vector2Int start, Vector2Int end, int roadType) =>
        FindRoads(start, end, [roadType]);

    public Vector2Int[]?[] FindRoads(Vector2Int start, Vector2Int end, int[] roadTypes) =>
        GetRoadSegments(FindPath(start, end, roadTypes), roadTypes);

    /// <summary>The road from each cell to the next one; none where there is none.</summary>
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

    /// <summary>Every cell of the path along these places. Where no road leads on, it jumps.</summary>
    public Vector2Int[] GetRoad(Vector2Int[]? cells) => GetRoad(cells, AllRoadTypes);

    public Vector2Int[] GetRoad(Vector2Int[]? cells, int roadType) => GetRoad(cells, [roadType]);

    public Vector2Int[] GetFullPath(Vector2Int[]? nodePath, int roadType) => GetRoad(nodePath, roadType);

    public Vector2Int[] GetRoads(Vector2Int[]? cells, int[] roadTypes) => GetRoad(cells, roadTypes);

    public Vector2Int[] GetRoad(Vector2Int[]? cells, int[] roadTypes)
    {
        if (cells is not { Length: >= 2 })
            return cells ?? [];
        var way = new List<Vector2Int> { cells[0] };
        foreach (var road in GetRoadSegments(cells, roadTypes))
            way.AddRange(road.AsSpan(road is null ? 0 : 1));
        return [.. way];
    }

    /// <summary>
    /// The junctions of the shortest path, both ends included; empty when there is none. <para>Ties between equally
    /// long paths are decided by the sort. All peers must march the same road, so changing the sort or the moment at
    /// which it runs would cause a desync.</para>
    /// </summary>
    private Vector2Int[] Search(Vector2Int start, Vector2Int end, int mask)
    {
        if (GetNode(start) is not { } from || GetNode(end) is not { } goal)
            return [];
        if (mask < 0)
            mask = RoadMask.All;

        var distance = new int[_nodes.Count];
        var before = new RoadNode?[_nodes.Count];
        var isOpen = new bool[_nodes.Count];
        Array.Fill(distance, int.MaxValue);
        distance[from.Index] = 0;
        List<RoadNode> open = [from];
        Comparison<RoadNode> nearer = (a, b) => distance[a.Index].CompareTo(distance[b.Index]);
        while (open.Count > 0)
        {
            SettledSort.Sort(open, nearer);
            var node = open[0];
            open.RemoveAt(0);
            isOpen[node.Index] = false;
            if (node == goal)
                break;
            foreach (var edge in node.Edges)
            {
                if (!RoadMask.CanPass(edge.TypeMask, mask))
                    continue;
                var way = unchecked(distance[node.Index] + edge.Cost);
                var target = edge.Target.Index;
                if (way >= distance[target])
                    continue;
                distance[target] = way;
                before[target] = node;
                if (isOpen[target])
                    continue;
                isOpen[target] = true;
                open.Add(edge.Target);
            }
        }
        if (before[goal.Index] is null && goal != from)
            return [];

        var path = new List<Vector2Int>();
        for (var node = goal; node is not null; node = before[node.Index])
            path.Add(node.Point);
        path.Reverse();
        return [.. path];
    }
}
