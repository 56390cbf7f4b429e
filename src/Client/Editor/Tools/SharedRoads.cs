namespace Kiv;

using Hexmarch;

/// <summary>
/// Pieces of road join wherever they lie side by side, so a road that ran beside another would look like a ladder. It
/// shares the other one instead.
/// </summary>
public sealed class SharedRoads(MapDraft draft)
{
    private const float AlongRoad = 1,
        OverLand = 1.5f,
        BesideRoad = 6;

    /// <summary>How many cells of a new road would lie beside another.</summary>
    public int Rungs(List<Vector2Int> path) => path.Count(IsBesideRoad);

    /// <summary>The way that has the fewest rungs; empty when there is none over land.</summary>
    public List<Vector2Int> Find(Vector2Int from, Vector2Int to, IReadOnlyCollection<Vector2Int> closed)
    {
        var costs = new Dictionary<Vector2Int, float> { [from] = 0 };
        var before = new Dictionary<Vector2Int, Vector2Int>();
        var open = new PriorityQueue<Vector2Int, float>([(from, 0)]);
        while (open.TryDequeue(out var cell, out _))
        {
            if (cell == to)
                return Trace(before, from, to);
            foreach (
                var next in MapWalls.Around(cell).Where(next => next == to || (IsFree(next) && !closed.Contains(next)))
            )
            {
                var cost = costs[cell] + CostOf(next);
                if (costs.TryGetValue(next, out var known) && known <= cost)
                    continue;
                costs[next] = cost;
                before[next] = cell;
                open.Enqueue(next, cost + HexCube.Distance(next, to));
            }
        }
        return [];
    }

    private static List<Vector2Int> Trace(Dictionary<Vector2Int, Vector2Int> before, Vector2Int from, Vector2Int to)
    {
        var way = new List<Vector2Int> { to };
        while (way[^1] != from)
            way.Add(before[way[^1]]);
        way.Reverse();
        return way;
    }

    private float CostOf(Vector2Int cell)
    {
        if (IsRoad(cell))
            return AlongRoad;
        return IsBesideRoad(cell) ? BesideRoad : OverLand;
    }

    private bool IsFree(Vector2Int cell) =>
        draft.BlockAt(cell) is { } block && block.IsInland() && block.item is null or { node: false };

    private bool IsRoad(Vector2Int cell) => draft.BlockAt(cell).IsNormalRoad();

    private bool IsBesideRoad(Vector2Int cell) => !IsRoad(cell) && MapWalls.Around(cell).Any(IsRoad);
}
