namespace Core;

using Hexmarch;

/// <summary>
/// The roads of a map. A road leads one way, from its first cell to its last; maps hold most of them twice, once from
/// each end. It is filled while a match is prepared and only read afterwards, also by the view.
/// </summary>
public sealed partial class RoadModule : ModuleBase
{
    private readonly record struct Key3(Vector2Int Start, Vector2Int End, int Type);

    public static readonly int[] AllRoadTypes = [0, 1, 2];

    private readonly OrderedDictionary<Vector2Int, RoadNode> _nodes = [];
    private readonly OrderedDictionary<Key3, Vector2Int[]> _roads = [];
    private readonly Dictionary<int, List<(Vector2Int Start, Vector2Int End)>> _typeRoads = [];

    public override string Key => "Road";
    public override int Priority => 10;

    public int NodeCount => _nodes.Count;
    public int RoadCount => _roads.Count;

    public override void OnInit() => Clear();

    public override void OnDestroy() => Clear();

    public void Clear()
    {
        _nodes.Clear();
        _roads.Clear();
        _typeRoads.Clear();
    }

    /// <summary>Of equal roads the first one stays.</summary>
    public void AddRoad(Vector2Int[]? path, int roadType)
    {
        if (path is not { Length: >= 2 })
            return;
        var start = path[0];
        var end = path[^1];
        _roads.TryAdd(new(start, end, roadType), path);

        var from = GetOrCreateNode(start);
        var to = GetOrCreateNode(end);
        var mask = RoadMask.FromType(roadType);
        if (!from.Edges.Exists(edge => edge.Target == to && edge.TypeMask == mask))
            from.Edges.Add(new(to, path.Length - 1, mask));

        if (!_typeRoads.TryGetValue(roadType, out var pairs))
            _typeRoads.Add(roadType, pairs = []);
        pairs.Add((start, end));
    }

    /// <summary>
    /// Adds the rows of a map's road table: x and y of every cell, then the kind, which may be missing.
    /// </summary>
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

    public void Refresh(object?[]? data)
    {
        Clear();
        SetRoad(data);
    }

    /// <summary>The rows that <see cref="SetRoad"/> takes.</summary>
    public int[][] ExportRoads() =>
        [
            .. GetAllRoads()
                .Select(road => (int[])[.. road.Cells.SelectMany(cell => new[] { cell.X, cell.Y }), road.Type]),
        ];

    /// <summary>As they are now: roads that come later are not among them.</summary>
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

    /// <summary>Roads begin or end here.</summary>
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

    /// <summary>-1 when no such road leads there.</summary>
    public int GetRoadType(Vector2Int start, Vector2Int end) => GetRoadType(start, end, AllRoadTypes);

    public int GetRoadType(Vector2Int start, Vector2Int end, int roadType) =>
        HasRoad(start, end, roadType) ? roadType : -1;

    public int GetRoadType(Vector2Int start, Vector2Int end, int[] roadTypes) => Shortest(start, end, roadTypes).Type;

    /// <summary>Every road that leaves a cell, by where it ends.</summary>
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

    /// <summary>The fewest cells; of equally long roads the kind that stands first in the list.</summary>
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
