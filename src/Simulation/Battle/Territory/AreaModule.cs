namespace Core;

using Hexmarch;

/// <summary>One territory of a map: the cells around its centre, and its owner.</summary>
public sealed class AreaData(Vector2Int center, Vector2Int[] blocks, Vector2Int[] neighbors, Vector2Int[] edges)
{
    public readonly Vector2Int Center = center;
    public readonly Vector2Int[] Blocks = blocks;
    public readonly Vector2Int[] Neighbors = neighbors;
    public readonly Vector2Int[] Edges = edges;
    public string? OwnerId;

    /// <summary>Free for the use of the module's owner.</summary>
    public object? UserData;
}

/// <summary>
/// The territories of a map, their owners and their borders. A territory is identified by its centre cell. Only the
/// view uses this module, on the main thread.
/// </summary>
public sealed partial class AreaModule : ModuleBase
{
    private static readonly Vector2Int NoArea = new(int.MinValue, int.MinValue);

    private readonly OrderedDictionary<Vector2Int, AreaData> _areas = [];
    private readonly Dictionary<Vector2Int, Vector2Int> _blockBelong = [];
    private readonly Dictionary<string, List<Vector2Int>> _ownerAreas = [];
    private readonly List<string> _changeQueue = [];

    public override string Key => "Area";
    public override int Priority => 10;

    /// <summary>
    /// Called when an owner's territories have changed: one owner per update, in the order of their first change.
    /// </summary>
    public Action<string, List<Vector2Int>>? OnOwnerAreaChanged { get; set; }

    public int AreaCount => _areas.Count;

    /// <summary>Owners that hold at least one territory.</summary>
    public int OwnerCount => _ownerAreas.Count;

    public override void OnInit() => Clear();

    public override void OnDestroy() => Clear();

    public void Clear()
    {
        _areas.Clear();
        _blockBelong.Clear();
        _ownerAreas.Clear();
        _changeQueue.Clear();
        Hotmap = null;
        _blockMap = null;
    }

    /// <summary>
    /// Returns the existing territory if the centre is known. Cells of other territories move to the new one.
    /// </summary>
    public AreaData AddArea(Vector2Int center, Vector2Int[]? blocks, Vector2Int[]? neighbors, Vector2Int[]? edges)
    {
        if (_areas.TryGetValue(center, out var area))
            return area;
        _areas[center] = area = new(center, blocks ?? [], neighbors ?? [], edges ?? []);
        foreach (var block in area.Blocks)
            _blockBelong[block] = center;
        return area;
    }

    public AreaData? GetArea(Vector2Int center) => _areas.GetValueOrDefault(center);

    public bool HasArea(Vector2Int center) => _areas.ContainsKey(center);

    public IReadOnlyList<AreaData> GetAllAreas() => _areas.Values;

    /// <summary>The centre of the cell's territory; (int.MinValue, int.MinValue) if it has none.</summary>
    public Vector2Int GetBelong(Vector2Int block) => _blockBelong.GetValueOrDefault(block, NoArea);

    public bool IsInArea(Vector2Int block) => _blockBelong.ContainsKey(block);

    public List<AreaData> GetNeighborAreas(Vector2Int center) => Existing(GetAreaNeighbors(center));

    public Vector2Int[] GetAreaBlocks(Vector2Int center) => GetArea(center)?.Blocks ?? [];

    public Vector2Int[] GetAreaNeighbors(Vector2Int center) => GetArea(center)?.Neighbors ?? [];

    public Vector2Int[] GetAreaEdges(Vector2Int center) => GetArea(center)?.Edges ?? [];

    private List<AreaData> Existing(IEnumerable<Vector2Int> centers) => [.. centers.Select(GetArea).OfType<AreaData>()];

    /// <summary>Gives the territory to the owner and removes it from its previous owner.</summary>
    public void Join(string ownerId, Vector2Int center)
    {
        if (string.IsNullOrEmpty(ownerId) || GetArea(center) is not { } area)
            return;
        if (!string.IsNullOrEmpty(area.OwnerId) && area.OwnerId != ownerId)
            Leave(area.OwnerId, center);
        area.OwnerId = ownerId;
        if (!_ownerAreas.TryGetValue(ownerId, out var owned))
            _ownerAreas[ownerId] = owned = [];
        if (!owned.Contains(center))
            owned.Add(center);
        QueueChange(ownerId);
    }

    public void Leave(string ownerId, Vector2Int center)
    {
        if (string.IsNullOrEmpty(ownerId))
            return;
        if (GetArea(center) is { } area && area.OwnerId == ownerId)
            area.OwnerId = null;
        if (_ownerAreas.TryGetValue(ownerId, out var owned) && owned.Remove(center) && owned.Count == 0)
            _ownerAreas.Remove(ownerId);
        QueueChange(ownerId);
    }

    public List<Vector2Int> GetOwnerAreas(string ownerId) =>
        _ownerAreas.TryGetValue(ownerId, out var owned) ? [.. owned] : [];

    public string? GetAreaOwner(Vector2Int center) => GetArea(center)?.OwnerId;

    public bool IsOwnerArea(string ownerId, Vector2Int center) =>
        GetArea(center) is { } area && area.OwnerId == ownerId;

    public override void OnUpdate(float deltaTime) => ReportNext();

    /// <summary>Reports all queued changes now.</summary>
    public void FlushChanges()
    {
        while (ReportNext()) { }
    }

    private void QueueChange(string ownerId)
    {
        if (!_changeQueue.Contains(ownerId))
            _changeQueue.Add(ownerId);
    }

    private bool ReportNext()
    {
        if (_changeQueue.Count == 0)
            return false;
        var owner = _changeQueue[0];
        _changeQueue.RemoveAt(0);
        OnOwnerAreaChanged?.Invoke(owner, GetOwnerAreas(owner));
        return true;
    }
}
