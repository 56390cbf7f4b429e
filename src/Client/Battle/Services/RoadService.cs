namespace Kiv;

using global::Core;
using Game;
using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Gives the map's roads to the match, answers questions about them for the drag tools, and shows the roads that the
/// player's troops are about to take. Without a bound module every question has the empty answer.
/// </summary>
public sealed partial class RoadService : GameService, MapRoads
{
    public static readonly RoadService single = new();
    public static readonly int[] allType = RoadModule.AllRoadTypes;

    private readonly Dictionary<(Vector2Int Start, Vector2Int End, int Type), RoadShow> _uMap = [];
    private readonly List<RoadShow> _fixedLines = [];
    private RoadModule? _module;

    public void OnInit()
    {
        _uMap.Clear();
        GameCore.RoadService = SetModule;
        MapRoads.Present = this;
    }

    public void OnUpdate() { }

    public void OnDestroy()
    {
        _uMap.Clear();
        foreach (var line in _fixedLines.Where(line => !line.IsGone))
            line.SceneObject.Destroy();
        _fixedLines.Clear();
        _module = null;
        GameCore.RoadService = null;
        MapRoads.Present = null;
    }

    public void SetModule(RoadModule? module) => _module = module;

    public RoadModule? GetModule() => _module;

    public void SetRoad(byte[] r) => _module?.SetRoad([.. TerrainEntry.Read(r)]);

    public void SetLand(byte[] a) => _module?.SetLand([.. TerrainEntry.Read(a)]);

    /// <summary>Takes another road table in place of the present one.</summary>
    public void Refresh(byte[] r)
    {
        foreach (var road in _uMap.Values)
            road.SceneObject.Destroy();
        _uMap.Clear();
        _module?.Clear();
        SetRoad(r);
    }

    /// <summary>The places where the roads of the shortest way meet.</summary>
    public Vector2Int[] FindPath(Vector2Int a, Vector2Int b, int[]? types = null) =>
        _module?.FindPath(a, b, types ?? allType) ?? [];

    public Vector2Int[] FindPath(Vector2Int a, Vector2Int b, int type) => FindPath(a, b, [type]);

    /// <summary>The cells of the shortest way, road by road.</summary>
    public Vector2Int[]?[] FindRoads(Vector2Int a, Vector2Int b, int[]? types = null) =>
        _module?.FindRoads(a, b, types ?? allType) ?? [];

    public Vector2Int[]?[] FindRoads(Vector2Int a, Vector2Int b, int type) => FindRoads(a, b, [type]);

    /// <summary>All cells along these places.</summary>
    public Vector2Int[] GetRoad(Vector2Int[] paths, int[]? types = null) =>
        _module?.GetRoads(paths, types ?? allType) ?? [];

    public Vector2Int[] GetRoad(Vector2Int[] paths, int type) => GetRoad(paths, [type]);

    /// <summary>The cells along these places, road by road.</summary>
    public Vector2Int[]?[] GetRoads(Vector2Int[] paths, int[]? types = null) =>
        _module?.GetRoadSegments(paths, types ?? allType) ?? [];

    /// <summary>The road between two neighbouring places.</summary>
    public Vector2Int[]? GetRoad(Vector2Int a, Vector2Int b, int[]? types = null) =>
        _module?.GetRoad(a, b, types ?? allType);

    public Vector2Int[]? GetRoad(Vector2Int a, Vector2Int b, string[] names) =>
        GetRoad(a, b, TerrainRoadTypeTools.Get(names));

    public string GetRoadType(Vector2Int a, Vector2Int b, int[]? types = null) =>
        TerrainRoadTypeTools.Get(_module?.GetRoadType(a, b, types ?? allType) ?? -1);

    public string GetRoadType(Vector2Int a, Vector2Int b, string[] names) =>
        GetRoadType(a, b, TerrainRoadTypeTools.Get(names));

    public bool HasRoad(Vector2Int cell) => _module?.HasNode(cell) == true;

    public bool HasRoad(Vector2Int a, Vector2Int b) => _module?.HasRoad(a, b) == true;

    public bool HasRoad(Vector2Int a, Vector2Int b, int type) => _module?.HasRoad(a, b, type) == true;

    /// <summary>Every road that leaves a cell, by where it ends.</summary>
    public OrderedDictionary<Vector2Int, Vector2Int[]> GetRoads(Vector2Int cell) => _module?.GetRoadsFrom(cell) ?? [];

    /// <summary>Shows all roads of these kinds for good: sea lanes, and the lines that stand for roads in the table view.</summary>
    public void ShowRoadByType(string types)
    {
        if (_module is null)
            return;
        foreach (var name in types.Split(','))
        {
            var type = TerrainRoadTypeTools.Get(name);
            var shown = new HashSet<(Vector2Int, Vector2Int)>();
            foreach (var (start, end) in _module.GetRoadsByType(type))
            {
                // The way back is the same line.
                if (shown.Contains((end, start)) || _module.GetRoad(start, end, type) is not { } cells)
                    continue;
                shown.Add((start, end));
                if (ObjectService.single.MakeBase<RoadShow>($"{name}Road") is not { } line)
                    continue;
                line.ShowPath(cells);
                _fixedLines.Add(line);
            }
        }
    }

    /// <summary>Makes the lines of <see cref="ShowRoadByType"/> as wide as the table view needs them.</summary>
    /// <param name="zoom">0 in the near view</param>
    public void FitLines(float zoom)
    {
        foreach (var road in _fixedLines)
            road.FitZoom(zoom);
    }

    /// <summary>Shows the legs of a plan from this one on, each in the colour of the building at its end.</summary>
    public void ShowRoads(Vector2Int[] path, int index, string[] names)
    {
        for (var i = index; i + 1 < path.Length; i++)
            ShowRoad(path[i], path[i + 1], names);
    }

    public void HideRoads(Vector2Int[] path, int index, string[] names)
    {
        for (var i = index; i + 1 < path.Length; i++)
            HideRoad(path[i], path[i + 1], names);
    }

    /// <summary>Hides the leg before this one.</summary>
    public void ChangeRoads(Vector2Int[] path, int index, string[] names) =>
        HideRoad(path[index - 1], path[index], names);

    /// <summary>Gives the roads to a building its new colour.</summary>
    public void RefreshRoad(Vector2Int end)
    {
        foreach (var (key, road) in _uMap)
        {
            if (key.End == end)
                road.SetRelation(RelationOf(end));
        }
    }

    private static Relation RelationOf(Vector2Int end) =>
        BigGameService.single.FindBuild(end)?.State.Relation ?? Relation.Enemy;

    private void ShowRoad(Vector2Int start, Vector2Int end, string[] names)
    {
        var key = MakeRoadKey(start, end, names);
        if (_module?.GetRoad(start, end, key.Type) is not { } cells)
            return;
        if (!_uMap.TryGetValue(key, out var road))
        {
            if (ObjectService.single.MakeBase<RoadShow>("Road") is not { } view)
                return;
            _uMap[key] = road = view;
        }
        road.SetRelation(RelationOf(end));
        road.ShowPath(cells);
    }

    private void HideRoad(Vector2Int start, Vector2Int end, string[] names) =>
        _uMap.GetValueOrDefault(MakeRoadKey(start, end, names))?.HidePath();

    private (Vector2Int Start, Vector2Int End, int Type) MakeRoadKey(
        Vector2Int start,
        Vector2Int end,
        string[] names
    ) => (start, end, _module?.GetRoadType(start, end, TerrainRoadTypeTools.Get(names)) ?? -1);
}
