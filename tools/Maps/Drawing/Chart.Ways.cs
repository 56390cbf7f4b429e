namespace Hexmarch.Maps;

using Kiv;

/// <summary>
/// Roads and rivers. Their pieces join wherever two of them lie side by side, so a way keeps a cell away from all
/// others except where it ends. It bends gently, crosses a river where a bridge fits, and climbs straight ahead.
/// </summary>
public sealed partial class Chart
{
    private const int Tries = 100;
    private const int RetryPenalty = 5;
    private const float LongestDetour = 1.5f;

    /// <summary>The roads from place to place.</summary>
    private readonly List<Vector2Int[]> _ways = [];

    /// <summary>A place on a way and the direction in which it was reached.</summary>
    private readonly record struct Stand(Vector2Int Cell, int Heading);

    /// <summary>Roads from place to place, for each side. A place without a building is a fork.</summary>
    public void Road(params Vector2Int[] places)
    {
        for (var i = 1; i < places.Length; i++)
            _ways.AddRange(Lay(Roads, places[i - 1], places[i], Walk));
    }

    /// <summary>A river from place to place, and from the last one straight on into the sea.</summary>
    public void River(params Vector2Int[] places)
    {
        Vector2Int[] way = [];
        for (var i = 1; i < places.Length; i++)
            way = Lay(Rivers, places[i - 1], places[i], Flow)[0];
        var heading = Enumerable.Range(0, 6).First(side => Beside(way[^2], side) == way[^1]);
        var mouth = way[^1];
        for (; Heights.ContainsKey(Beside(mouth, heading)); Rivers.UnionWith(Symmetry.All(mouth)))
            mouth = Beside(mouth, heading);
        OpenTo(mouth, heading);
    }

    private static Vector2Int Beside(Vector2Int cell, int side) => HexCube.GetPoint(cell, (HexDirectionRow)(side % 6));

    /// <summary>
    /// Finds a way for the first side whose images for the others do not touch it, and lays them all.
    /// </summary>
    private List<Vector2Int[]> Lay(
        HashSet<Vector2Int> network,
        Vector2Int from,
        Vector2Int to,
        Func<Vector2Int, int, IEnumerable<Vector2Int[]>> steps
    )
    {
        var penalties = new Dictionary<Vector2Int, int>();
        for (var i = 0; i < Tries; i++)
        {
            var way =
                to == Opposite(from)
                    ? FindThroughMiddle(network, from, steps, penalties)
                    : Find(network, from, to, steps, penalties);
            // All straighter ways are taken.
            if (way is null || way.Length > LongestDetour * HexCube.Distance(from, to) + 4)
                break;
            List<Vector2Int[]> images =
            [
                .. Enumerable
                    .Range(0, Symmetry.Sides)
                    .Select(side => Array.ConvertAll(way, cell => Symmetry.For(side, cell)))
                    .DistinctBy(Ends),
            ];
            var touching = way[1..^1].Where(cell => images.Skip(1).Any(other => Touches(cell, other))).ToList();
            foreach (var cell in touching)
                penalties[cell] = penalties.GetValueOrDefault(cell) + RetryPenalty;
            if (touching.Count > 0)
                continue;
            foreach (var image in images)
                network.UnionWith(image);
            return images;
        }
        throw new InvalidOperationException($"no straight way is left from {from} to {to}");

        bool Touches(Vector2Int cell, Vector2Int[] other) =>
            other.Any(near => near != from && near != to && HexCube.Distance(near, cell) <= 1);
    }

    /// <summary>The same for a way and the way back.</summary>
    private static (Vector2Int, Vector2Int) Ends(Vector2Int[] way) =>
        (way[0].X, way[0].Y).CompareTo((way[^1].X, way[^1].Y)) < 0 ? (way[0], way[^1]) : (way[^1], way[0]);

    /// <summary>The same place on the other side of the middle.</summary>
    public static Vector2Int Opposite(Vector2Int cell) => Symmetry.TwoSides.For(1, cell);

    /// <summary>
    /// Between two sides that face each other: straight through the middle of the map, as long for the one as for the
    /// other.
    /// </summary>
    private Vector2Int[]? FindThroughMiddle(
        HashSet<Vector2Int> network,
        Vector2Int from,
        Func<Vector2Int, int, IEnumerable<Vector2Int[]>> steps,
        Dictionary<Vector2Int, int> penalties
    )
    {
        Vector2Int middle = default;
        Vector2Int[]? best = null;
        for (var heading = 0; heading < 6; heading++)
        {
            var before = Beside(middle, (heading + 3) % 6);
            if (Rivers.Contains(middle) && !TakesBridge(middle, heading) || network.Contains(middle))
                continue;
            if (Find(network, from, before, steps, penalties) is not { } half || best?.Length < half.Length)
                continue;
            if (half.Length > 1 && HexCube.Distance(half[^2], middle) < 2)
                continue;
            best = half;
        }
        return best is null ? null : [.. best, middle, .. best.Reverse().Select(Opposite)];
    }

    private Vector2Int[]? Find(
        HashSet<Vector2Int> network,
        Vector2Int from,
        Vector2Int to,
        Func<Vector2Int, int, IEnumerable<Vector2Int[]>> steps,
        Dictionary<Vector2Int, int> penalties
    )
    {
        var before = new Dictionary<Stand, (Stand From, Vector2Int[] Cells)>();
        var costs = new Dictionary<Stand, float>();
        var open = new PriorityQueue<Stand, float>();
        for (var heading = 0; heading < 6; heading++)
        {
            if (Landing(from) is { } arrival && arrival != (heading + 3) % 6)
                continue;
            costs[new(from, heading)] = 0;
            open.Enqueue(new(from, heading), 0);
        }
        while (open.TryDequeue(out var stand, out _))
        {
            if (stand.Cell == to)
            {
                if ((Landing(to) ?? stand.Heading) == stand.Heading)
                    return Trace(stand);
                continue;
            }
            var isStart = stand.Cell == from;
            for (var turn = isStart ? 0 : -1; turn <= (isStart ? 0 : 1); turn++)
            {
                var heading = (stand.Heading + turn + 6) % 6;
                foreach (var cells in steps(stand.Cell, heading))
                {
                    if (!cells.All(cell => cell == to || IsFree(cell)) || PassesGoal(stand.Cell, cells))
                        continue;
                    var next = new Stand(cells[^1], heading);
                    var cost = costs[stand] + cells.Sum(Effort) + 2 * (cells.Length - 1);
                    if (costs.TryGetValue(next, out var known) && known <= cost)
                        continue;
                    costs[next] = cost;
                    before[next] = (stand, cells);
                    open.Enqueue(next, cost);
                }

                // Only the first cell may lie beside the start, and only the last one beside the goal.
                bool IsFree(Vector2Int cell) =>
                    !network.Contains(cell)
                    && !Sites.ContainsKey(cell)
                    && Around(cell)
                        .All(near =>
                            near == to || (near == from ? isStart : !network.Contains(near) && !Sites.ContainsKey(near))
                        );
            }
        }
        return null;

        float Effort(Vector2Int cell) => 2.2f + ChanceAt(cell, 1.3f) + penalties.GetValueOrDefault(cell);

        bool PassesGoal(Vector2Int at, Vector2Int[] cells)
        {
            foreach (var cell in cells)
            {
                if (cell != to && HexCube.Distance(at, to) == 1)
                    return true;
                at = cell;
            }
            return false;
        }

        Vector2Int[] Trace(Stand end)
        {
            var way = new List<Vector2Int>();
            for (var at = end; before.TryGetValue(at, out var step); at = step.From)
                way.InsertRange(0, step.Cells);
            return [from, .. way];
        }
    }

    /// <summary>
    /// The direction in which a road arrives where boats land: towards the open side of the shore, or from the outside
    /// of a river's bend.
    /// </summary>
    private int? Landing(Vector2Int cell)
    {
        if (!Rivers.Contains(cell))
            return Sites.GetValueOrDefault(cell)?.Kind == Shipyard ? SeaSides(cell)[0] : null;
        var flows = Flows(cell);
        if (flows.Length != 2 || flows[1] - flows[0] is not (2 or 4))
            return null;
        return flows[1] - flows[0] == 2 ? flows[0] + 1 : (flows[1] + 1) % 6;
    }

    private int[] Flows(Vector2Int cell) =>
        [.. Enumerable.Range(0, 6).Where(side => Rivers.Contains(Beside(cell, side)))];

    private IEnumerable<Vector2Int[]> Flow(Vector2Int cell, int heading)
    {
        var next = Beside(cell, heading);
        if (Heights.TryGetValue(next, out var height) && height == Heights[cell])
            yield return [next];
    }

    /// <summary>
    /// The steps of a road in a direction: a cell of level ground, or a bridge or a ramp with the cell behind it.
    /// </summary>
    private IEnumerable<Vector2Int[]> Walk(Vector2Int cell, int heading)
    {
        var next = Beside(cell, heading);
        var further = Beside(next, heading);
        var here = HeightOf(cell);
        var there = HeightOf(next);
        var beyond = HeightOf(further);
        if (there < 0)
            yield break;
        if (Rivers.Contains(next))
        {
            if (there != here)
                yield break;
            if (Sites.ContainsKey(next))
                yield return [next];
            else if (TakesBridge(next, heading) && !Rivers.Contains(further) && there == beyond)
                yield return [next, further];
            yield break;
        }
        if (there == here)
            yield return [next];
        if (Rivers.Contains(further) || Sites.ContainsKey(next))
            yield break;
        // The ramp is the last low cell, with the road behind it on its level.
        if (there == here && beyond == here + 1 || there == here - 1 && beyond == there)
            yield return [next, further];
    }

    private int HeightOf(Vector2Int cell) => Heights.GetValueOrDefault(cell, -1);

    /// <summary>Bridges span a river that runs straight, and the outside of a gentle bend.</summary>
    private bool TakesBridge(Vector2Int cell, int heading)
    {
        var flows = Flows(cell);
        if (flows.Length != 2 || flows.Any(side => side % 3 == heading % 3))
            return false;
        return flows[1] - flows[0] == 3
            || flows.Sum(side => (side - heading + 6) % 6) is 6 && flows[1] - flows[0] is 2 or 4;
    }
}
