namespace Kiv;

using global::Core;
using Game;
using Game.Elements;
using global::Core.Basics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The view's side of the rule engine's reports: it makes an element for every battle object, hands it the object's changes
/// and events, and recycles it when the object goes. Main thread only.
/// </summary>
public sealed partial class BigGameService : ReportReceiver, GameService, MapCells
{
    private const string ItemType = "Item",
        AreaType = "Area";

    private readonly Dictionary<string, UnitElement> _unitElements = [];
    private readonly Dictionary<string, BuildElement> _buildElements = [];
    private readonly Dictionary<string, AreaElement> _areaElements = [];

    /// <summary>Objects whose template is missing. That was logged once; their further reports are dropped.</summary>
    private readonly HashSet<MapObject> _leftOut = [];
    private bool _init;

    public static BigGameService single { get; private set; } = new();

    public event Action<BuildElement>? OnBuildCreated;

    /// <summary>More enemies than its garrison march to the player's capital. Tells whether he has troops elsewhere.</summary>
    public event Action<bool>? OnCapitalInDanger;

    public MatchClock Clock { get; } = new();
    public IReadOnlyCollection<UnitElement> Units => _unitElements.Values;
    public IReadOnlyCollection<BuildElement> Builds => _buildElements.Values;
    public IReadOnlyCollection<AreaElement> Areas => _areaElements.Values;

    /// <summary>The player has been told in this match how to fight a hero who besieges a building.</summary>
    public bool HasExplainedSiege { get; set; }

    public void OnInit()
    {
        _init = true;
        MapCells.Present = this;
    }

    public void OnUpdate()
    {
        if (!_init)
            return;
        Clock.Advance(Global.gameTime, Stage.Clock.Delta);
        RefreshChangedCells();
    }

    public void OnDestroy()
    {
        Cleanup();
        if (MapCells.Present == this)
            MapCells.Present = null;
        if (single == this)
            single = new();
    }

    public void Clear() => Cleanup();

    public void Cleanup()
    {
        OnBuildCreated = null;
        OnCapitalInDanger = null;
        _init = false;
        HasExplainedSiege = false;
        _unitElements.Clear();
        _buildElements.Clear();
        _areaElements.Clear();
        _leftOut.Clear();
        _changeList.Clear();
        _xyInfoMap = null;
        _coverMap = null;
        _nodeInfoMap = null;
    }

    public void ReportCapitalInDanger(bool hasOtherTroops) => OnCapitalInDanger?.Invoke(hasOtherTroops);

    public BuildElement? FindBuild(Vector2Int cell) => Get(cell)?.buildElement;

    /// <summary>The building in whose territory the cell lies.</summary>
    public BuildElement? FindOwner(Vector2Int cell) => Get(cell) is { } info ? FindBuild(info.belong) : null;

    public BuildElement? FindBuild(string id) => _buildElements.GetValueOrDefault(id);

    public UnitElement? FindUnit(string id) => _unitElements.GetValueOrDefault(id);

    public AreaElement? FindArea(string id) => _areaElements.GetValueOrDefault(id);

    /// <summary>A building's id is the text of its cell, so the cell names it too, also in its compact bytes.</summary>
    public BuildElement? FindBuild(object id) =>
        id switch
        {
            Vector2Int cell => FindBuild(SerializeByte.Vector2String(cell)),
            byte[] bytes => FindBuild(SerializeByte.Byte2String(bytes) ?? ""),
            _ => FindBuild((string)id),
        };

    public UnitElement? FindUnit(object id) => FindUnit(id.ToString() ?? "");

    public AreaElement? FindArea(object id) => FindArea(id.ToString() ?? "");

    public static bool IsBuild(DefineData data) => data.GetDataType() == DefineType.BuildByte;

    public static bool IsUnit(DefineData data) => data.GetDataType() == DefineType.UnitByte;

    /// <summary>The element of a building or a unit; null for everything else.</summary>
    public CoreElement? FindElement(DefineData data)
    {
        if (data.GetId() is not { } id)
            return null;
        if (IsBuild(data))
            return FindBuild(id);
        return IsUnit(data) ? FindUnit(id) : null;
    }

    public Life? FindTarget(DefineData data) => FindElement(data) as Life;

    public Cast? FindOrigin(DefineData data) => FindElement(data) as Cast;

    public void RefreshBuild(Action<BuildElement> callback) => Builds.ToList().ForEach(callback);

    public void RefreshUnit(Action<UnitElement> callback) => Units.ToList().ForEach(callback);

    public void RefreshArea(Action<AreaElement> callback) => Areas.ToList().ForEach(callback);

    /// <summary>Shows everything anew after the colour mode or the viewing player has changed.</summary>
    public void RefreshElement()
    {
        RefreshBuild(build => build.RefreshAll());
        RefreshUnit(unit => unit.RefreshAll());
        AreaService.single.RefreshArea();
    }

    public bool IsSelf(int identity) => Global.IsSelf(identity);

    public bool IsTeam(int group) => Global.IsTeam(group);
}
