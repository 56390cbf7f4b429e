namespace Game.Modules;

using Hexmarch;

// The road graph, and the breadth-first searches over it.
public sealed partial class CastleLogicModule
{
    /// <summary>The building cells to which no road leads from any gate, in the order given.</summary>
    public static List<Vector2Int> FindUnreachableBuildings(
        IEnumerable<Vector2Int> gates,
        IEnumerable<Vector2Int>? buildingCells,
        IEnumerable<IReadOnlyList<Vector2Int>>? roadPaths
    )
    {
        var graph = GraphOf(roadPaths ?? []);
        var reached = gates.ToHashSet();
        var open = new Queue<Vector2Int>(reached);
        while (open.TryDequeue(out var cell))
        {
            foreach (var next in graph.GetValueOrDefault(cell, []).Where(reached.Add))
                open.Enqueue(next);
        }
        return [.. (buildingCells ?? []).Where(cell => !reached.Contains(cell))];
    }

    private static Dictionary<Vector2Int, List<Vector2Int>> GraphOf(IEnumerable<IReadOnlyList<Vector2Int>> roadPaths)
    {
        var graph = new Dictionary<Vector2Int, List<Vector2Int>>();
        foreach (var path in roadPaths)
        {
            for (var i = 1; i < path.Count; i++)
            {
                Link(path[i - 1], path[i]);
                Link(path[i], path[i - 1]);
            }
        }
        return graph;

        void Link(Vector2Int from, Vector2Int to)
        {
            graph.TryAdd(from, []);
            if (!graph[from].Contains(to))
                graph[from].Add(to);
        }
    }

    private static List<Vector2Int> Rebuild(Dictionary<Vector2Int, Vector2Int> before, Vector2Int from, Vector2Int to)
    {
        List<Vector2Int> path = [];
        for (var cell = to; cell != from; cell = before[cell])
            path.Add(cell);
        path.Reverse();
        return path;
    }

    private bool RetargetNearest(CTroop troop)
    {
        troop.Path = BfsNearestLiveBuild(troop.Pos);
        troop.TargetBuildId = troop.Path is null ? -1 : _buildAt[troop.Path[^1]];
        troop.PathIndex = 0;
        troop.MoveAccum = 0;
        return troop.Path is not null;
    }

    /// <summary>The start is never a target. Fallen buildings are passed like road.</summary>
    private List<Vector2Int>? BfsNearestLiveBuild(Vector2Int from)
    {
        var before = new Dictionary<Vector2Int, Vector2Int> { [from] = from };
        var open = new Queue<Vector2Int>([from]);
        while (open.TryDequeue(out var cell))
        {
            if (cell != from && _buildAt.TryGetValue(cell, out var id) && !_builds[id].Destroyed)
                return Rebuild(before, from, cell);
            foreach (var next in _roadAdj.GetValueOrDefault(cell, []))
            {
                if (before.TryAdd(next, cell))
                    open.Enqueue(next);
            }
        }
        return null;
    }
}
