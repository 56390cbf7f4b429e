namespace Game.Spaces;

using Game.Modules;
using Hexmarch;
using Kiv;

/// <summary>
/// A castle on a board: what its file holds and what its tools do. It needs no window; the castle's scene and tools/Maps
/// build on one. The file is a map file, except that its entry "r" is one list of all road cells.
/// </summary>
public sealed partial class CastleLayout(MapDraft draft)
{
    /// <summary>How much a building stands when its record does not say.</summary>
    public const int TowerHealth = 600,
        GateHealth = 300,
        HouseHealth = 100;

    private const string RoadEntry = "r";

    /// <summary>The entries of the loaded file. Those that the castle does not write are saved as they were.</summary>
    private SavedMap _originalMapData = [];

    public MapDraft Draft => draft;

    /// <summary>The map's rules, with the cell of the core.</summary>
    public Json Data { get; set; } = Json.Object();

    /// <summary>The roads of the loaded file, as a raid walks them.</summary>
    public List<Vector2Int[]> SavedRoadPaths { get; private set; } = [];

    public IEnumerable<Vector2Int> BuildingCells => draft.Elements.Records.Select(record => record.Key);

    /// <summary>
    /// The map editor's entries end with the kind of road, and are paths. The castle's own entry has no such number, and
    /// its order means nothing.
    /// </summary>
    public static List<Vector2Int[]> RoadPathsOf(IEnumerable<int[]> entries) =>
        [
            .. entries.SelectMany(entry =>
            {
                var paths = CastleMapParser.ParseRoads([entry]);
                return MathTools.IsOdd(entry.Length) ? paths : paths.SelectMany(LinkNeighbours);
            }),
        ];

    /// <summary>Throws an <see cref="InvalidDataException"/> for a damaged file.</summary>
    public void Load(SavedMap entries)
    {
        if (TerrainEntry.Read(TerrainEntry.Of(entries, "b")).Count == 0)
            throw new InvalidDataException("the castle is damaged: it has no land");
        var roads = TerrainEntry.Read(TerrainEntry.Of(entries, RoadEntry));
        var board = new SavedMap(entries) { [RoadEntry] = TerrainEntry.Write([]) };
        var data = MapFile.Load(draft, board);
        Data = data.IsObject ? data : Json.Object();
        _originalMapData = entries;
        SavedRoadPaths = RoadPathsOf(roads);
        RestoreRoadCells();
        draft.MarkSaved();
    }

    public SavedMap Write()
    {
        var entries = new SavedMap(_originalMapData);
        foreach (var (name, entry) in MapFile.Write(draft, Data))
            entries[name] = entry;
        entries[RoadEntry] = SerializeRoadCells();
        return entries;
    }

    public List<CastleLogicModule.CBuild> ParseBuildings(IReadOnlyCollection<int> towerIds, int range, int damage)
    {
        var records = draft.Elements.Records.Select(record => record.Value.ToString());
        var buildings = CastleMapParser.ParseBuildings(records, Data.ToString(), towerIds, range, damage);
        foreach (var building in buildings)
        {
            // Those of the palette and the gates in new walls have none of their own.
            if (draft.Elements.GetElementInfo(building.Pos)?["detail"].Has("health") != true)
                building.Hp = UsualHealth(building);
        }
        return buildings;
    }

    public List<Vector2Int> CurrentRoadCells() =>
        [.. draft.Terrain.blockList.Where(block => block.road).Select(block => MathTools.ToVector2(block.offset))];

    public List<Vector2Int[]> CurrentRoadPaths() => [.. LinkNeighbours([.. CurrentRoadCells()])];

    /// <summary>The entrances, and then the gates in the walls.</summary>
    public List<Vector2Int> AllGates(IEnumerable<Vector2Int> entrances) =>
        [.. entrances.Union(CurrentRoadCells().Where(draft.Walls.IsGate))];

    /// <summary>
    /// The buildings that no road joins to an entrance. Troops start at the entrances only, not at gates in the walls. Without one there
    /// is nothing to test.
    /// </summary>
    public List<Vector2Int> FindUnreachable(List<Vector2Int> entrances) =>
        entrances.Count > 0
            ? CastleLogicModule.FindUnreachableBuildings(entrances, BuildingCells, CurrentRoadPaths())
            : [];

    private int UsualHealth(CastleLogicModule.CBuild building)
    {
        if (building.IsTower)
            return TowerHealth;
        return draft.Walls.IsGate(building.Pos) ? GateHealth : HouseHealth;
    }

    /// <summary>A path of two cells for each cell and each of its neighbours among them.</summary>
    private static IEnumerable<Vector2Int[]> LinkNeighbours(Vector2Int[] cells)
    {
        var all = cells.ToHashSet();
        return from cell in cells
            from near in MapWalls.Around(cell)
            where all.Contains(near)
            select new[] { cell, near };
    }

    private byte[] SerializeRoadCells()
    {
        var cells = CurrentRoadCells();
        int[] numbers = [.. cells.SelectMany(cell => new[] { cell.X, cell.Y })];
        return TerrainEntry.Write(cells.Count < 2 ? [] : [numbers]);
    }

    /// <summary>Builds road blocks on the saved road cells that lack one.</summary>
    private void RestoreRoadCells()
    {
        var cells = SavedRoadPaths.SelectMany(path => path).Distinct();
        _strokes.Build(Road, [.. cells.Where(cell => draft.BlockAt(cell) is { road: false, item: null })]);
    }
}
