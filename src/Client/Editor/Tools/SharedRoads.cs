namespace Kiv;

using Hexmarch;
using Kiv.Pathfinding;

/// <summary>
/// Pieces of road join wherever they lie side by side, so a road that ran beside another would become one wide place. It
/// shares the other one instead.
/// </summary>
public sealed class SharedRoads(MapDraft draft)
{
    private const float AlongRoad = 1,
        OverLand = 1.5f,
        BesideRoad = 6;

    private readonly Dijkstra _search = new();

    /// <summary>How many cells of a new road would lie beside another.</summary>
    public int Rungs(List<Vector2Int> path) => path.Count(IsBesideRoad);

    /// <summary>The way that has the fewest rungs; empty when there is none over land.</summary>
    public List<Vector2Int> Find(Vector2Int from, Vector2Int to, IReadOnlyCollection<Vector2Int> closed)
    {
        var way = new List<Node>();
        _search.ToDijkstra(new Cell(from, StepsFrom), new Cell(to, StepsFrom), 0, way, _search.AStarCost);
        return way.ConvertAll(cell => cell.Point());

        List<Edge> StepsFrom(Vector2Int cell) =>
            [
                .. MapWalls
                    .Around(cell)
                    .Where(next => next == to || (IsFree(next) && !closed.Contains(next)))
                    .Select(next => new Edge(new Cell(next, StepsFrom), CostOf(next), 0)),
            ];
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

    private sealed class Cell(Vector2Int place, Func<Vector2Int, List<Edge>> steps) : Node
    {
        public List<Edge> Connections() => steps(place);

        public Vector2Int Point() => place;

        public int Status() => 0;

        public double Distance(Node end) => HexCube.Distance(place, end.Point());
    }
}
