namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>The cell grid, and the set-up that runs before the first frame.</summary>
public partial class GameLogicModule
{
    /// <summary>What stands on one cell.</summary>
    public sealed class MapNode(Vector2Int position)
    {
        public readonly Node node = new(position);

        /// <summary>In order of arrival.</summary>
        public readonly List<GameUnit> units = [];
        public readonly List<GameArea> areas = [];
        public GameBuild? build;
        public GameItem? item;

        /// <summary>
        /// Units of several sides have been here since the cell was last empty. Other cells skip the search for
        /// enemies.
        /// </summary>
        public bool isContested;
    }

    private MapNode?[,] nMap = new MapNode?[0, 0];

    /// <summary>
    /// Returns a cell's record, created on first use; null outside the map. Cell (0, 0) is the map's centre.
    /// </summary>
    public MapNode? Get(Vector2Int p)
    {
        var column = p.X + nMap.GetLength(0) / 2;
        var row = p.Y + nMap.GetLength(1) / 2;
        var isInside = (uint)column < (uint)nMap.GetLength(0) && (uint)row < (uint)nMap.GetLength(1);
        if (!isInside)
            return null;
        return nMap[column, row] ??= new(p);
    }

    public void SetMap(BaseMap map)
    {
        this.map = map;
        // Ships sail round the land, beyond the last block.
        var cells = _roadModule.GetAllRoads().SelectMany(road => road.Cells).ToList();
        nMap = new MapNode?[Size(map.x, cell => cell.X), Size(map.y, cell => cell.Y)];
        if (map.MapConfig is not { } config)
            return;
        ExpBonus = config.ExpMultiplier;
        GoldBonus = config.GoldMultiplier;

        int Size(int land, Func<Vector2Int, int> axis) =>
            Math.Max(land, cells.Select(cell => 2 * Math.Abs(axis(cell)) + 1).DefaultIfEmpty().Max());
    }

    /// <summary>Sets the map and reads each cell's node key from its terrain data.</summary>
    public void SetMap(BaseMap map, IReadOnlyDictionary<string, byte[]> mapData)
    {
        this.map = map;
        LoadNodeKeys(mapData);
    }

    private void LoadNodeKeys(IReadOnlyDictionary<string, byte[]> mapData)
    {
        if (map is null || !mapData.TryGetValue("b", out var cells))
            return;
        if (nMap.Length == 0)
            nMap = new MapNode?[Math.Max(0, map.x), Math.Max(0, map.y)];
        if (!mapData.TryGetValue("v", out var version) || PackedBytes.Read<int>(version) <= 1)
            return;

        foreach (var entry in PackedBytes.Read<object?[]>(cells))
        {
            if (entry is not object?[] { Length: > 5 } row)
                continue;
            var (_, key) = TerrainCategoryTools.Decode(TableValue.Int(row[5]));
            if (key.Length > 0 && Get(new(TableValue.Int(row[0]), TableValue.Int(row[1]))) is { } cell)
                cell.node.NodeProp.Keys = [key];
        }
    }

    /// <summary>
    /// Call when the world is built. Counts enemies, links neighbouring buildings, deals the hands and finds the map's
    /// target.
    /// </summary>
    public void Ready()
    {
        RefreshPlayerRelation();
        EnsureBuildRoadNodes();
        foreach (var build in bList)
        {
            if (!_roadModule.HasRoad(build.GetPosition()))
                continue;
            foreach (var (destination, _) in _roadModule.GetRoads(build.GetPosition()))
            {
                if (FindBuild(destination) is { } neighbour)
                    build.Builds.Add(neighbour);
            }
        }

        if (map is null)
        {
            PlatformLog.Error("[GameLogicModule.Ready] map is null — SetMap 未调用或 InitMap 失败");
            return;
        }
        DealHands();
        boss = map.Boss > 0;
        if (boss)
            bossNumber = map.Boss;
        keyBuild = FindBuild(map.KeyBuild);
        targetBuild = FindBuild(map.Target);
        if (targetBuild is not { } target)
            return;
        targetIdentity = target.GetIdentity();
        targetGroup = target.GetGroup();
        target.ShowName = map.GetFeature("TargetName") ?? target.GetName();
        if (target.ShowName.Length == 0)
            target.ShowName = _gameDefineModule.GetBuild(target)?.Name ?? "";
        UpdateBuild(target, Changed(DefineType.ShowName, ""));
    }

    /// <summary>
    /// Splits roads at buildings that stand on them, so that every such building is a node of the road graph.
    /// </summary>
    private void EnsureBuildRoadNodes()
    {
        var roads = _roadModule.GetAllRoads();
        foreach (var build in bList)
        {
            var cell = build.GetPosition();
            if (_roadModule.HasRoad(cell))
                continue;
            foreach (var (cells, type) in roads)
            {
                var at = Array.IndexOf(cells, cell);
                if (at <= 0 || at == cells.Length - 1)
                    continue;
                _roadModule.AddRoad(cells[..(at + 1)], type);
                _roadModule.AddRoad(cells[at..], type);
            }
        }
    }
}
