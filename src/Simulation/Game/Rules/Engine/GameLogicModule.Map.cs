namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;
using Game.Defines;
using Hexmarch;
using Kiv;

/// <summary>The map: its cells, and what is settled on it before the first frame.</summary>
public partial class GameLogicModule
{
    /// <summary>What stands on one cell.</summary>
    public sealed class MapNode(Vector2Int position)
    {
        public readonly Node node = new(position);

        /// <summary>In the order in which they came.</summary>
        public readonly List<GameUnit> units = [];
        public readonly List<GameArea> areas = [];
        public GameBuild? build;
        public GameItem? item;

        /// <summary>
        /// Several sides have come together here since it was last empty. Elsewhere nobody need look for enemies.
        /// </summary>
        public bool isContested;
    }

    private MapNode?[,] nMap = new MapNode?[0, 0];

    /// <summary>
    /// The record of a cell, made when somebody first asks; none outside the map. Cell (0, 0) is its middle.
    /// </summary>
    public MapNode? Get(Vector2Int p)
    {
        var column = p.X + nMap.GetLength(0) / 2;
        var row = p.Y + nMap.GetLength(1) / 2;
        return (uint)column < (uint)nMap.GetLength(0) && (uint)row < (uint)nMap.GetLength(1)
            ? nMap[column, row] ??= new(p)
            : null;
    }

    public void SetMap(BaseMap map)
    {
        this.map = map;
        nMap = new MapNode?[Math.Max(0, map.x), Math.Max(0, map.y)];
        if (map.MapConfig is not { } config)
            return;
        ExpBonus = config.ExpMultiplier;
        GoldBonus = config.GoldMultiplier;
    }

    /// <summary>
    /// Reads the marks of the ground from the map's own data, for rules that ask what a troop walks on.
    /// </summary>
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

    /// <summary>The world is built: who is against whom, which buildings are neighbours, what must be taken.</summary>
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
        boss = map.Boss > 0;
        if (boss)
            bossNumber = map.Boss;
        keyBuild = FindBuild(map.KeyBuild);
        targetBuild = FindBuild(map.Target);
        if (targetBuild is not { } target)
            return;
        targetIdenity = target.GetIdentity();
        targetGroup = target.GetGroup();
        target.ShowName = map.GetFeature("TargetName") ?? target.GetName();
        UpdateBuild(target, Changed(DefineType.ShowName, ""));
    }

    /// <summary>A building in the middle of a road becomes a place where roads meet.</summary>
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
