namespace Core;

using global::Core.Basics;
using Hexmarch;
using Kiv;

/// <summary>
/// The lanes between the buildings of a match: from one meeting place of roads to the next a lane runs straight over
/// the cells, whatever bends the road takes. The way back is the way there, reversed. Buildings are named by
/// <see cref="HashId"/>.
/// </summary>
public sealed class LanePathTable(RoadModule roadModule)
{
    private readonly Dictionary<long, Vector2Int[]> _table = [];
    private readonly Dictionary<long, Vector2Int[]> _roadTable = [];

    /// <summary>Lanes, both directions counted.</summary>
    public int Count => _table.Count;

    /// <summary>Stands for a building's cell, whose coordinates are far below 65536.</summary>
    public static int HashId(Build build) => SerializeByte.Vector2Int(build.GetPosition());

    private static long Key(int a, int b) => (long)a << 32 | (uint)b;

    public Vector2Int[]? Get(int srcBuildId, int dstBuildId) => _table.GetValueOrDefault(Key(srcBuildId, dstBuildId));

    /// <summary>Every cell of the roads themselves.</summary>
    public Vector2Int[]? GetRoad(int srcBuildId, int dstBuildId) =>
        _roadTable.GetValueOrDefault(Key(srcBuildId, dstBuildId));

    /// <summary>Forgets the lanes; the roads stay known.</summary>
    public void Clear() => _table.Clear();

    /// <summary>Finds all lanes anew. Buildings that no road connects have none.</summary>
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

    /// <summary>Adds the lanes of one more building. Where no road leads it gets a straight lane.</summary>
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

    /// <summary>The cells of the straight lines from place to place.</summary>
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
                // Deterministic rounding: product and sum one after the other, never fused into one.
                var share = (double)k / steps;
                var q = share * (to.q - from.q) + from.q;
                var r = share * (to.r - from.r) + from.r;
                var cell = HexCube.HexRound(q, r, -q - r).ToOffset();
                if (cell != cells[^1])
                    cells.Add(cell);
            }
        }
        return [.. cells];
    }

    public static Vector2Int[] StraightHexPath(Vector2Int from, Vector2Int to) => ExpandToHexSteps([from, to]);

    /// <summary>Joins roads that follow each other; the place where two meet is listed once.</summary>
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

    /// <summary>Good enough to tell which cell of a lane is the nearest; not the true distance.</summary>
    public static int HexDistance(Vector2Int a, Vector2Int b)
    {
        var (dx, dy) = (a.X - b.X, a.Y - b.Y);
        return (Math.Abs(dx) + Math.Abs(dy) + Math.Abs(dx + dy)) / 2;
    }

    /// <summary>The first of the nearest cells; -1 for an empty path.</summary>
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
