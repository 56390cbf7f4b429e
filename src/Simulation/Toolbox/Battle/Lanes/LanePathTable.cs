namespace Core;

using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// The lanes between the buildings of a match. A lane runs in straight lines between road nodes and ignores the road's
/// bends. The return lane is its reverse. Buildings are identified by <see cref="HashId"/>.
/// </summary>
public sealed class LanePathTable(RoadModule roadModule)
{
    private readonly Dictionary<long, Vector2Int[]> _table = [];
    private readonly Dictionary<long, Vector2Int[]> _roadTable = [];

    /// <summary>The number of lanes, counting both directions.</summary>
    public int Count => _table.Count;

    /// <summary>Packs a building's cell into one number. Coordinates are far below 65536.</summary>
    public static int HashId(Build build) => SerializeByte.Vector2Int(build.GetPosition());

    private static long Key(int a, int b) => (long)a << 32 | (uint)b;

    public Vector2Int[]? Get(int srcBuildId, int dstBuildId) => _table.GetValueOrDefault(Key(srcBuildId, dstBuildId));

    /// <summary>The cells of the roads themselves.</summary>
    public Vector2Int[]? GetRoad(int srcBuildId, int dstBuildId) =>
        _roadTable.GetValueOrDefault(Key(srcBuildId, dstBuildId));

    /// <summary>Clears the lanes but keeps the road paths.</summary>
    public void Clear() => _table.Clear();

    /// <summary>Recomputes all lanes. Buildings without a connecting road get none.</summary>
    public void Precompute(IReadOnlyList<Build?>? builds)
    {
        _table.Clear();
        _roadTable.Clear();
        for (var i = 0; i < (builds?.Count ?? 0); i++)
        {
            if (builds![i] is not { } from)
                continue;
            for (var j = i + 1; j < builds.Count; j++)
            {
                if (builds[j] is not { } to || FindLane(from, to) is not { Length: > 1 } lane)
                    continue;
                Store(_table, from, to, lane);
                StoreRoad(from, to);
            }
        }
    }

    /// <summary>Adds the lanes of a new building. Without a connecting road the lane is a straight line.</summary>
    public void AddBuild(Build? newBuild, IEnumerable<Build?>? existingBuilds)
    {
        if (newBuild is null || existingBuilds is null)
            return;
        foreach (var other in existingBuilds)
        {
            if (other is null || other == newBuild || _table.ContainsKey(Key(HashId(newBuild), HashId(other))))
                continue;
            var lane = FindLane(newBuild, other);
            if (lane.Length < 2)
                lane = StraightHexPath(newBuild.GetPosition(), other.GetPosition());
            if (lane.Length < 2)
                continue;
            Store(_table, newBuild, other, lane);
            StoreRoad(newBuild, other);
        }
    }

    private Vector2Int[] FindLane(Build from, Build to) =>
        ExpandToHexSteps(roadModule.FindPath(from.GetPosition(), to.GetPosition()));

    private void StoreRoad(Build from, Build to)
    {
        var road = FlattenRoadSegments(roadModule.FindRoads(from.GetPosition(), to.GetPosition()));
        if (road.Length > 1)
            Store(_roadTable, from, to, road);
    }

    private static void Store(Dictionary<long, Vector2Int[]> table, Build from, Build to, Vector2Int[] path)
    {
        table[Key(HashId(from), HashId(to))] = path;
        table[Key(HashId(to), HashId(from))] = [.. path.Reverse()];
    }

    /// <summary>The cells of the straight lines between consecutive nodes.</summary>
    public static Vector2Int[] ExpandToHexSteps(Vector2Int[]? sparse)
    {
        if (sparse is not { Length: > 0 })
            return [];
        var cells = new List<Vector2Int> { sparse[0] };
        for (var i = 1; i < sparse.Length; i++)
        {
            var from = HexCube.FromOffset(sparse[i - 1]);
            var to = HexCube.FromOffset(sparse[i]);
            var steps = CubeDistance(from, to);
            for (var k = 1; k <= steps; k++)
            {
                // Deterministic rounding: the product and the sum must not be fused.
                var fraction = (double)k / steps;
                var q = fraction * (to.q - from.q) + from.q;
                var r = fraction * (to.r - from.r) + from.r;
                var cell = HexCube.HexRound(q, r, -q - r).ToOffset();
                if (cell != cells[^1])
                    cells.Add(cell);
            }
        }
        return [.. cells];
    }

    public static Vector2Int[] StraightHexPath(Vector2Int from, Vector2Int to) => ExpandToHexSteps([from, to]);

    /// <summary>Joins consecutive roads, listing each shared cell once.</summary>
    public static Vector2Int[] FlattenRoadSegments(Vector2Int[]?[]? segs)
    {
        var cells = new List<Vector2Int>();
        foreach (var road in segs ?? [])
        {
            if (road is not { Length: > 0 })
                continue;
            cells.AddRange(cells.Count > 0 && cells[^1] == road[0] ? road.AsSpan(1) : road);
        }
        return [.. cells];
    }

    public static int CubeDistance(HexCube a, HexCube b) =>
        (Math.Abs(a.q - b.q) + Math.Abs(a.r - b.r) + Math.Abs(a.s - b.s)) / 2;

    /// <summary>Not the true hex distance; only used to find a lane's nearest cell.</summary>
    public static int HexDistance(Vector2Int a, Vector2Int b)
    {
        var (dx, dy) = (a.X - b.X, a.Y - b.Y);
        return (Math.Abs(dx) + Math.Abs(dy) + Math.Abs(dx + dy)) / 2;
    }

    /// <summary>The index of the nearest cell, the first on a tie; -1 for an empty path.</summary>
    public static int FindClosestIndex(Vector2Int[]? path, Vector2Int currentGrid)
    {
        int closest = -1;
        int shortest = int.MaxValue;
        for (var i = 0; i < (path?.Length ?? 0); i++)
        {
            var distance = HexDistance(path![i], currentGrid);
            if (distance >= shortest)
                continue;
            closest = i;
            shortest = distance;
        }
        return closest;
    }
}
