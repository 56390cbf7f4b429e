/*
 * Plans a country in the constructor and sets its models into the scene in Build. The plan goes in
 * a fixed order: heights, building sites, river, roads, each step reading what the earlier ones
 * stored in _heights, Buildings, _river and _roads. FindWay serves both river and roads, with a
 * different cost for each. Build then turns every cell into sea, river, road or open ground, and
 * PutPiece picks and turns the model that fits a cell's neighbours. One seeded _random serves both
 * plan and Build, so an added, dropped or moved draw changes everything drawn after it.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// An invented country of 60 by 40 cells: an island with plateaus, mountains, forests and a river, buildings of eight
/// players and the roads between them. Every run makes the same one.
/// </summary>
public sealed class Country
{
    public const int Width = 60;
    public const int Depth = 40;
    public const float Step = 0.475f;

    private static readonly string[] Towns =
    [
        "castle",
        "house",
        "arrow",
        "mansion",
        "fort",
        "flat",
        "cannon",
        "house",
        "ground",
        "watch",
        "camp",
        "bunker",
        "flat",
        "guard",
        "house",
        "machine",
        "mansion",
        "stronghold",
        "mine",
        "house",
    ];

    /// <summary>Which sides a piece of road or river joins, as headings, before it is turned.</summary>
    private static readonly (string Name, int[] Sides)[] Pieces =
    [
        ("all", []),
        ("one", [180]),
        ("two", [180, 240]),
        ("three", [120, 180, 240]),
        ("four", [120, 180, 240, 300]),
        ("five", [60, 120, 180, 240, 300]),
        ("center", [0, 60, 120, 180, 240, 300]),
        ("between", [0, 120, 180, 240]),
        ("betweenTwo", [60, 120, 240, 300]),
        ("betweenThree", [60, 180, 300]),
        ("betweenFour", [60, 300]),
        ("betweenLeft", [60, 120, 300]),
        ("betweenRight", [60, 240, 300]),
        ("betweenCenter", [0, 180]),
    ];

    /// <summary>
    /// Holds every cell of the map: -1 is sea, 0 flat land, 1 and 2 are plateaus. FindWay also
    /// takes a missing key as the end of the map.
    /// </summary>
    private readonly Dictionary<Vector2Int, int> _heights = [];
    /// <summary>
    /// For each cell on a road, the neighbours it is joined to; Join keeps both directions. _river
    /// has the same form.
    /// </summary>
    private readonly Dictionary<Vector2Int, HashSet<Vector2Int>> _roads = [];
    private readonly Dictionary<Vector2Int, HashSet<Vector2Int>> _river = [];
    private readonly SeededRandom _random = new(7);

    public List<(Vector2Int Cell, string Kind, int Owner)> Buildings { get; } = [];
    public List<Vector2Int[]> Ways { get; } = [];

    public Country()
    {
        foreach (var cell in Cells)
        {
            // The outermost cells are sea whatever HeightAt would say, so each land cell has all
            // its neighbours on the map.
            _heights[cell] =
                cell.X is -Width / 2 or Width / 2 - 1 || cell.Y is -Depth / 2 or Depth / 2 - 1
                    ? -1
                    : HeightAt(HexCube.FromOffset(cell).ToPosition());
        }

        // As 3 and 8 share no factor, the owners run 1, 4, 7, 2, 5, 8, 3, 6 before they repeat,
        // and each player gets two or three of the twenty.
        for (var i = 0; i < Towns.Length; i++)
            Buildings.Add((FindSite(), Towns[i], i * 3 % 8 + 1));
        LayRiver(new(-9, 16), new(-3, -19));
        foreach (var (cell, _, _) in Buildings)
        {
            // Skip(1) drops the building itself, which is at distance 0. Two buildings near each
            // other may both lay the road, which adds a way in each direction.
            foreach (var (other, _, _) in Buildings.OrderBy(one => HexCube.Distance(one.Cell, cell)).Skip(1).Take(2))
                LayRoad(cell, other);
        }
    }

    private static IEnumerable<Vector2Int> Cells =>
        from x in Enumerable.Range(-Width / 2, Width)
        from y in Enumerable.Range(-Depth / 2, Depth)
        select new Vector2Int(x, y);

    public Vector3 PlaceOf(Vector2Int cell) =>
        HexCube.FromOffset(cell).ToPosition() + Vector3.UnitY * Step * Math.Max(0, _heights.GetValueOrDefault(cell));

    /// <summary>Below 0 is the sea.</summary>
    private static int HeightAt(Vector3 place)
    {
        // 1 in the middle of the map and 0 at 22.5 to the side or 17.32 up or down. The bays shift
        // the shore by at most 0.11. At x 21, z 0, for instance, 0.067 + 0.055 is over 0.09, so it
        // is land.
        var toSea = 1 - MathF.Max(MathF.Abs(place.X) / (Width * 0.375f), MathF.Abs(place.Z) / (Depth * 0.433f));
        var bays = 0.05f * MathF.Sin(place.X * 0.9f) + 0.06f * MathF.Sin(place.Z * 0.8f + place.X * 0.35f);
        if (toSea + bays < 0.09f)
            return -1;
        var hills =
            MathF.Sin(place.X * 0.31f + 1.3f) * MathF.Cos(place.Z * 0.37f - 0.6f)
            + 0.4f * MathF.Sin(place.X * 0.7f - place.Z * 0.5f);
        return hills switch
        {
            > 1.02f => 2,
            > 0.72f => 1,
            _ => 0,
        };
    }

    private Vector2Int FindSite()
    {
        // Draws until a cell fits and has no other way out, so more towns or a wider gap need
        // enough flat land. The margins keep every neighbour on the map, where _heights can be
        // read directly.
        while (true)
        {
            var cell = new Vector2Int(
                _random.Next(-Width / 2 + 6, Width / 2 - 6),
                _random.Next(-Depth / 2 + 5, Depth / 2 - 5)
            );
            var isFree =
                _heights[cell] == 0
                && Around(cell).All(other => _heights[other] == 0)
                && Buildings.TrueForAll(one => HexCube.Distance(one.Cell, cell) > 5);
            if (isFree)
                return cell;
        }
    }

    private static Vector2Int[] Around(Vector2Int cell) =>
        [.. HexDirectionExtensions.HexDirectionRows.Select(direction => HexCube.GetPoint(cell, direction))];

    private void LayRiver(Vector2Int from, Vector2Int to)
    {
        foreach (
            var pair in FindWay(
                from,
                to,
                cell =>
                    _heights.GetValueOrDefault(cell) > 0 || Buildings.Exists(one => one.Cell == cell)
                        ? 1000
                        : 1 + _random.Next(0, 4)
            )
        )
        {
            Join(_river, pair);
        }
    }

    private void LayRoad(Vector2Int from, Vector2Int to)
    {
        var way = FindWay(
                from,
                to,
                cell =>
                {
                    // The order of these checks matters: the first that fits sets the cost. Sea
                    // and plateaus are shunned first, then rivers, then buildings that are not the
                    // goal.
                    if (_heights.GetValueOrDefault(cell) != 0)
                        return 1000;
                    // Crossing costs 60 where the river runs straight and a bridge fits, but 1000
                    // at a bend or at either end of the river, which has only one neighbour.
                    if (_river.TryGetValue(cell, out var flows))
                        return IsStraight(flows) ? 60 : 1000;
                    if (Buildings.Exists(one => one.Cell == cell) && cell != to)
                        return 40;
                    // Using an existing road costs a third of a new one, so ways merge: nine cells
                    // of old road are as cheap as three new ones.
                    return _roads.ContainsKey(cell) ? 1 : 3;
                }
            )
            .ToList();
        foreach (var pair in way)
            Join(_roads, pair);
        // A way has the start and then the end of each step, so n steps give n + 1 cells. An empty
        // way is dropped.
        if (way.Count > 0)
            Ways.Add([from, .. way.Select(pair => pair.To)]);
    }

    private static void Join(Dictionary<Vector2Int, HashSet<Vector2Int>> ways, (Vector2Int From, Vector2Int To) pair)
    {
        ways.TryAdd(pair.From, []);
        ways.TryAdd(pair.To, []);
        ways[pair.From].Add(pair.To);
        ways[pair.To].Add(pair.From);
    }

    /// <summary>
    /// Searches for the cheapest way from the start outwards, and returns its steps in walking
    /// order. The cost is that of entering a cell, so the start is free. Costs must be above 0:
    /// then the start never gets a cell before it, and the walk back ends there.
    /// </summary>
    private IEnumerable<(Vector2Int From, Vector2Int To)> FindWay(
        Vector2Int from,
        Vector2Int to,
        Func<Vector2Int, int> cost
    )
    {
        var before = new Dictionary<Vector2Int, Vector2Int>();
        var costs = new Dictionary<Vector2Int, int> { [from] = 0 };
        var open = new PriorityQueue<Vector2Int, int>([(from, 0)]);
        // A cell can be queued more than once when a cheaper way to it turns up. Later copies do
        // little, since costs already holds the best sum and the check below skips neighbours that
        // gain nothing.
        while (open.TryDequeue(out var cell, out _) && cell != to)
        {
            foreach (var next in Around(cell))
            {
                if (!_heights.ContainsKey(next))
                    continue;
                var sum = costs[cell] + cost(next);
                if (costs.TryGetValue(next, out var known) && known <= sum)
                    continue;
                costs[next] = sum;
                before[next] = cell;
                open.Enqueue(next, sum);
            }
        }

        var way = new List<(Vector2Int, Vector2Int)>();
        // Follows the cells back from the goal. If the goal is the start or was not reached, it
        // has no entry and the result is empty.
        for (var cell = to; before.TryGetValue(cell, out var previous); cell = previous)
            way.Add((previous, cell));
        way.Reverse();
        return way;
    }

    public void Build()
    {
        // Lies slightly below the sea cells at height 0, so that the two surfaces do not flicker
        // through each other.
        Put("sea/horizon", new(0, -0.02f, 0));
        foreach (var cell in Cells)
            BuildGround(cell);
        foreach (var (cell, kind, player) in Buildings)
            Owners.Give(Put($"buildings/{kind}", PlaceOf(cell)), player);
    }

    private void BuildGround(Vector2Int cell)
    {
        var place = PlaceOf(cell);
        var height = _heights[cell];
        var isBuilt = Buildings.Exists(one => one.Cell == cell);
        if (height < 0)
        {
            BuildSea(cell, place);
            return;
        }
        // Fills the column under a plateau: a cell of height 2 lies at 0.95 and gets rock at 0.475
        // and at 0.
        for (var below = 1; below <= height; below++)
            Put("ground/rock", place - Vector3.UnitY * Step * below);
        if (_river.TryGetValue(cell, out var flows))
        {
            PutPiece("rivers", cell, place, flows);
            // The river piece is already the ground here, so the road adds only a bridge, turned
            // along the line between its neighbours.
            if (_roads.TryGetValue(cell, out var crossing))
                Put("roads/bridge", place, Heading(PlaceOf(crossing.First()) - PlaceOf(crossing.Last())));
            return;
        }
        if (_roads.TryGetValue(cell, out var ways))
        {
            PutPiece("roads", cell, place, ways);
            return;
        }

        var noise = MathF.Sin(cell.X * 0.55f) + MathF.Cos(cell.Y * 0.7f + cell.X * 0.2f);
        var isCoast = Around(cell).Any(other => _heights.GetValueOrDefault(other, -1) < 0);
        // The first arm that fits wins, so flat coast is sand whatever its noise, while a plateau
        // beside the sea keeps its rock or grass.
        var ground = (height, noise) switch
        {
            (0, _) when isCoast => "sand",
            (2, _) => "rock",
            (_, > 1.1f) => "meadow",
            _ => "grass",
        };
        Put($"ground/{ground}", place);
        if (isBuilt || isCoast)
            return;

        var roll = _random.Next(0, 100);
        var isWooded = noise < -0.75f;
        // The limits add up from arm to arm: on open ground a roll of 7 misses the tree below 5
        // and gives flowers, below 8. In a wood the same roll gives a forest.
        var growth = (height, isWooded, roll) switch
        {
            (2, _, < 60) => "mountain",
            (2, _, < 80) => "stone",
            (2, _, _) => "",
            (_, true, < 40) => "forest",
            (_, true, < 80) => "pines",
            (_, true, _) => "bush",
            (_, _, < 5) => "tree",
            (_, _, < 8) => "flowers",
            (_, _, < 10) => "bush",
            (_, _, < 12) => "stone",
            (_, _, < 13) => "haystack",
            (_, _, < 14) => "pine",
            _ => "",
        };
        if (growth != "")
            Put($"nature/{growth}", place, _random.Next(0, 6) * 60);
    }

    private void BuildSea(Vector2Int cell, Vector3 place)
    {
        var land = Around(cell).Where(other => _heights.GetValueOrDefault(other, -1) >= 0).ToHashSet();
        if (land.Count == 0)
        {
            Put("sea/center", place);
            return;
        }
        // Passes the neighbours that are water, not land; those beyond the map count as water.
        PutPiece("sea", cell, place, [.. Around(cell).Where(other => !land.Contains(other))]);
    }

    /// <summary>Finds the piece that joins just these sides when it is turned.</summary>
    private void PutPiece(string family, Vector2Int cell, Vector3 place, HashSet<Vector2Int> to)
    {
        // Turned to all six headings, the fourteen entries of either list cover every possible set
        // of sides, mirror images included. Taking one out would make some cells throw. Sides 0
        // and 60, for example, fit "two" at a turn of 180: 180 becomes 0 and 240 becomes 60.
        var sides = to.Select(other => HeadingTo(cell, other)).ToHashSet();
        // SeaPieces is filled from Pieces, and static fields are set in the order they are
        // written, so Pieces must stay above it.
        foreach (var (name, joined) in family == "sea" ? SeaPieces : Pieces)
        {
            for (var turn = 0; turn < 360; turn += 60)
            {
                if (sides.SetEquals(joined.Select(side => (side + turn) % 360)))
                {
                    Put($"{family}/{name}", place, turn);
                    return;
                }
            }
        }

        throw new InvalidOperationException($"no piece of {family} joins {string.Join(", ", sides)}");
    }

    /// <summary>In the sea "one" is a side that is missing, not one that is there.</summary>
    private static readonly (string Name, int[] Sides)[] SeaPieces =
    [
        ("all", []),
        ("center", [0, 60, 120, 180, 240, 300]),
        ("one", [60, 120, 180, 240, 300]),
        ("two", [120, 180, 240, 300]),
        ("three", [120, 180, 240]),
        ("four", [180, 240]),
        ("five", [180]),
        .. Pieces.Where(piece => piece.Name.StartsWith("between")),
    ];

    /// <summary>
    /// Rounds to the nearest sixth of a turn, so that small float errors do not spoil the
    /// comparison in PutPiece. Adding 360 first lifts negative headings: -60 becomes 300.
    /// </summary>
    private static int HeadingTo(Vector2Int from, Vector2Int to) =>
        (
            (int)MathF.Round(Heading(HexCube.FromOffset(to).ToPosition() - HexCube.FromOffset(from).ToPosition()) / 60)
                * 60
            + 360
        ) % 360;

    /// <summary>
    /// X comes before Z, so 0 points along Z and 90 along X, which matches the yaw that Put
    /// expects.
    /// </summary>
    private static float Heading(Vector3 way) => MathF.Atan2(way.X, way.Z) * Vectors.ToDegrees;

    /// <summary>Where a river runs straight on, it can be bridged.</summary>
    private static bool IsStraight(HashSet<Vector2Int> flows) =>
        flows is { Count: 2 }
        && (HexCube.FromOffset(flows.First()).ToPosition() - HexCube.FromOffset(flows.Last()).ToPosition()).Length()
            > 1.7f;

    private static SceneObject Put(string model, Vector3 place, float yaw = 0) =>
        Templates.Find($"models/{model}")!.Clone(place, EulerAngles.ToRotation(new(0, yaw, 0)));
}
