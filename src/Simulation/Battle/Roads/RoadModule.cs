namespace Core;

using Hexmarch;

/// <summary>
/// The road graph of a map. A road is directed from its first cell to its last; maps store most roads once in each
/// direction. The graph is filled during match set-up and is then read-only, so the view may read it too.
/// </summary>
public sealed partial class RoadModule : ModuleBase
{
    private readonly record struct RoadKey(Vector2Int Start, Vector2Int End, int Type);

    public static readonly int[] AllRoadTypes = [0, 1, 2];

    private readonly OrderedDictionary<Vector2Int, RoadNode> _nodes = [];
    private readonly OrderedDictionary<RoadKey, Vector2Int[]> _roads = [];
    private readonly Dictionary<int, List<(Vector2Int Start, Vector2Int End)>> _typeRoads = [];
    private readonly HashSet<Vector2Int> _cells = [];

    /// <summary>The centre of the territory in which a road cell lies.</summary>
    private readonly Dictionary<Vector2Int, Vector2Int> _land = [];

    public override string Key => "Road";
    public override int Priority => 10;

    public int NodeCount => _nodes.Count;
    public int RoadCount => _roads.Count;

    public override void OnInit() => Clear();

    public override void OnDestroy() => Clear();

    public void Clear()
    {
        ClearRoads();
        _land.Clear();
    }

    private void ClearRoads()
    {
        _nodes.Clear();
        _roads.Clear();
        _typeRoads.Clear();
        _cells.Clear();
    }

    /// <summary>The first road with a given start, end and type wins.</summary>
    public void AddRoad(Vector2Int[]? path, int roadType)
    {
        if (path is not { Length: >= 2 })
            return;
        var start = path[0];
        var end = path[^1];
        _roads.TryAdd(new(start, end, roadType), path);
        _cells.UnionWith(path);

        var from = GetOrCreateNode(start);
        var to = GetOrCreateNode(end);
        var mask = RoadMask.FromType(roadType);
        if (!from.Edges.Exists(edge => edge.Target == to && edge.TypeMask == mask))
            from.Edges.Add(new(to, path.Length - 1, mask));

        if (!_typeRoads.TryGetValue(roadType, out var pairs))
            _typeRoads.Add(roadType, pairs = []);
        pairs.Add((start, end));
    }

    /// <summary>Adds the rows of a map's road table: x and y of every cell, then an optional road type.</summary>
    public void SetRoad(object?[]? data)
    {
        foreach (var entry in data ?? [])
        {
            if (entry is null)
                continue;
            var row = entry as int[] ?? TableValue.IntList(entry);
            if (row.Length <= 3)
                continue;
            var cells = new Vector2Int[row.Length / 2];
            for (var i = 0; i < cells.Length; i++)
                cells[i] = new(row[2 * i], row[2 * i + 1]);
            AddRoad(cells, row.Length % 2 == 1 ? row[^1] : 0);
        }
    }

    /// <summary>Adds the rows of a map's table of territories: the centre, then the road cells inside.</summary>
    public void SetLand(object?[]? data)
    {
        foreach (var entry in data ?? [])
        {
            var row = entry as int[] ?? TableValue.IntList(entry);
            for (var i = 2; i + 1 < row.Length; i += 2)
                _land[new(row[i], row[i + 1])] = new(row[0], row[1]);
        }
    }

    /// <summary>False for maps that were put together without territories, as in tests.</summary>
    public bool HasLand => _land.Count > 0;

    /// <summary>The centre of the territory in which a road cell lies; null for none.</summary>
    public Vector2Int? GetLand(Vector2Int cell) => _land.TryGetValue(cell, out var centre) ? centre : null;

    /// <summary>Takes other roads in place of the present ones. The land stays.</summary>
    public void Refresh(object?[]? data)
    {
        ClearRoads();
        SetRoad(data);
    }

    /// <summary>The rows that <see cref="SetRoad"/> takes.</summary>
    public int[][] ExportRoads() =>
        [
            .. GetAllRoads()
                .Select(road => (int[])[.. road.Cells.SelectMany(cell => new[] { cell.X, cell.Y }), road.Type]),
        ];

    /// <summary>A snapshot: roads added later are not included.</summary>
    public (Vector2Int[] Cells, int Type)[] GetAllRoads() => [.. _roads.Select(road => (road.Value, road.Key.Type))];

    public RoadNode GetOrCreateNode(Vector2Int cell)
    {
        if (!_nodes.TryGetValue(cell, out var node))
            _nodes.Add(cell, node = new(cell, _nodes.Count));
        return node;
    }

    public RoadNode? GetNode(Vector2Int cell) => _nodes.GetValueOrDefault(cell);

    public bool HasNode(Vector2Int cell) => _nodes.ContainsKey(cell);

    public IReadOnlyList<RoadNode> GetAllNodes() => [.. _nodes.Values];

    /// <summary>Whether troops may pass the cell.</summary>
    public bool IsOnRoad(Vector2Int cell) => _cells.Contains(cell);

    /// <summary>Whether a road starts or ends at the cell.</summary>
    public bool HasRoad(Vector2Int cell) => HasNode(cell);

    public bool HasRoad(Vector2Int start, Vector2Int end) =>
        GetNode(start)?.Edges.Exists(edge => edge.Target.Point == end) ?? false;

    public bool HasRoad(Vector2Int start, Vector2Int end, int roadType) =>
        _roads.ContainsKey(new(start, end, roadType));

    public Vector2Int[]? GetRoad(Vector2Int start, Vector2Int end) => GetRoad(start, end, AllRoadTypes);

    public Vector2Int[]? GetRoad(Vector2Int start, Vector2Int end, int roadType) =>
        _roads.GetValueOrDefault(new(start, end, roadType));

    public Vector2Int[]? GetRoad(Vector2Int start, Vector2Int end, int[] roadTypes) =>
        Shortest(start, end, roadTypes).Road;

    /// <summary>-1 if there is no such road.</summary>
    public int GetRoadType(Vector2Int start, Vector2Int end) => GetRoadType(start, end, AllRoadTypes);

    public int GetRoadType(Vector2Int start, Vector2Int end, int roadType) =>
        HasRoad(start, end, roadType) ? roadType : -1;

    public int GetRoadType(Vector2Int start, Vector2Int end, int[] roadTypes) => Shortest(start, end, roadTypes).Type;

    /// <summary>The roads that start at a cell, by end cell.</summary>
    public OrderedDictionary<Vector2Int, Vector2Int[]> GetRoads(Vector2Int start)
    {
        var roads = new OrderedDictionary<Vector2Int, Vector2Int[]>();
        foreach (var (key, road) in _roads)
        {
            if (key.Start == start)
                roads.TryAdd(key.End, road);
        }

        return roads;
    }

    public OrderedDictionary<Vector2Int, Vector2Int[]> GetRoadsFrom(Vector2Int start) => GetRoads(start);

    public IReadOnlyList<(Vector2Int Start, Vector2Int End)> GetRoadsByType(int roadType) =>
        _typeRoads.GetValueOrDefault(roadType) ?? [];

    /// <summary>The road with the fewest cells. On a tie the earlier type in the list wins.</summary>
    private (int Type, Vector2Int[]? Road) Shortest(Vector2Int start, Vector2Int end, int[] roadTypes)
    {
        (int Type, Vector2Int[]? Road) best = (-1, null);
        foreach (var type in roadTypes)
        {
            if (GetRoad(start, end, type) is { } road && (best.Road is null || road.Length < best.Road.Length))
                best = (type, road);
        }

        return best;
    }
}
