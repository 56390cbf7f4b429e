namespace Game.Spaces;

using System.Numerics;
using Game.Managers;
using Game.Modules;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The world side of the castle's scene. It shows one layout and leads it through the phases: at home, being edited,
/// scouted and raided. <see cref="CastleUISpace"/> starts it and passes the pointer on to it.
/// </summary>
public partial class CastleGameSpace : BaseGameSpace
{
    public enum Phase
    {
        Home,
        Edit,
        Scout,
        Attack,
    }

    /// <summary>Players raid their own castle: no other is fetched.</summary>
    public const string MyCastleId = GameSingleManager.GameCastle,
        OpponentCastleId = MyCastleId;
    public const int TowerRange = 3,
        TowerDamage = 2;

    /// <summary>Columns plus rows between a click and the entrance that it means.</summary>
    private const int DeployRange = 4;

    /// <summary>Whose colour the castle wears.</summary>
    private const int OwnSide = 1,
        EnemySide = 2;

    public BuildGridTerrain buildTerrain = null!;
    public FreeCamera freeCamera = null!;
    public CastleVisuals visuals = null!;

    /// <summary>The inactive parent of the elements' templates, and the canvas of the plates.</summary>
    public SceneObject body = null!,
        overlayBody = null!;

    /// <summary>The board in cells. A layout with land outside it counts as damaged.</summary>
    public Vector2Int size;

    /// <summary>What the camera looks at, and its zoom, when a phase begins. The editor's palette needs room below.</summary>
    public Vector3 viewPoint,
        editViewPoint;
    public float viewZoom,
        editViewZoom;

    public List<int> towerElementIds = [];

    /// <summary>The entrances, where troops are put down.</summary>
    public List<Vector2Int> gates = [];
    public int army = 30;
    public long timeLimitMs = 180_000;

    public Action<string>? OnPhase;
    public Action<int>? OnArmy;

    /// <summary>The whole seconds that are left of a raid.</summary>
    public Action<int>? OnTime;

    /// <summary>The percentage of the buildings that have fallen so far.</summary>
    public Action<int>? OnDestruction;
    public Action<int, int>? OnResult;
    public Action<string, bool>? OnEditTip;
    public Action<List<int>>? OnPalette;

    private readonly CastleLogicModule _logic = new();
    private Phase _phase;
    private bool _running;
    private int _secondsLeft;
    private UnsavedWork _unsaved = null!;

    /// <summary>There from the start of the scene on.</summary>
    public CastleLayout Layout { get; private set; } = null!;
    public CastleLogicModule Raid => _logic;

    private static long NowMs => (long)(Stage.Clock.RealTime * 1000);

    /// <summary>Whoever has lost the game while building finds the changes at once.</summary>
    public void Begin()
    {
        EnterHome();
        if (!_unsaved.Restore(Layout.Load))
            return;
        ShowOwner(OwnSide);
        EnterEdit();
        Tip("EDITOR_RESTORED");
    }

    /// <summary>Drops edits that were not saved.</summary>
    public void EnterHome()
    {
        _unsaved.Forget();
        LoadAndEnter(MyCastleId, Phase.Home);
    }

    public void EnterScout() => LoadAndEnter(OpponentCastleId, Phase.Scout);

    /// <summary>From home, whose castle is on the board already.</summary>
    public void EnterEdit()
    {
        Enter(Phase.Edit);
        SetEditMode((int)EditMode.Drag);
        OnPalette?.Invoke(BuildPaletteOptions());
    }

    public void EnterAttack()
    {
        _logic.Start(NowMs);
        _running = true;
        visuals.SpawnHealthBars();
        Enter(Phase.Attack);
        OnArmy?.Invoke(_logic.Army);
        ReportDestruction();
        ReportTime();
    }

    /// <summary>Puts a troop down at the entrance near the cell. Gates in the walls do not serve for that.</summary>
    public void TryDeploy(Vector2Int cell)
    {
        if (!_running || gates.Count == 0)
            return;
        var gate = gates.MinBy(StepsTo);
        if (StepsTo(gate) <= DeployRange && _logic.Deploy(gate))
            OnArmy?.Invoke(_logic.Army);

        int StepsTo(Vector2Int other) => Math.Abs(other.X - cell.X) + Math.Abs(other.Y - cell.Y);
    }

    protected override void OnInit()
    {
        RegisterPlugin(new CreatePlugin());
        CreateService.single.body = body;
        OverlayService.single.SetCanvasAndCamera(overlayBody, freeCamera.Camera);
        var extent = Cells.Centre(size);
        freeCamera.SetSize(new Vector2(extent.X, extent.Z));

        buildTerrain.data = Palette.Catalogue;
        buildTerrain.local = true;
        buildTerrain.SetSize(size);
        buildTerrain.SetEmpty(CreateService.single.GetElement("grass", ""));
        buildTerrain.Init();
        Layout = new(new(buildTerrain));
        _unsaved = new(
            Layout.Draft,
            GameSingleManager.single.CastleFile(MyCastleId),
            path => Manager.SaveToZip(path, Layout.Write())
        );
        visuals.WireCallbacks(_logic, Layout.Draft);
        _logic.OnBuildDestroy += _ => ReportDestruction();
        _logic.OnEnd = EndRaid;
    }

    protected override void WhenDestroyed()
    {
        _unsaved.Forget();
        base.WhenDestroyed();
    }

    protected override void OnUpdate()
    {
        if (_held is null)
            _unsaved.Keep();
        if (!_running)
            return;
        _logic.Tick(NowMs, Stage.Clock.RealDelta);
        ReportTime();
    }

    protected override void OnLateUpdate() => freeCamera.OnUpdate();

    private void LoadAndEnter(string mapId, Phase phase)
    {
        _running = false;
        CancelEditing();
        var edited = GameSingleManager.single.CastleFile(mapId);
        var isEdited = File.Exists(edited);
        var isDamaged = isEdited && !TryLoad(edited);
        var isLoaded = (isEdited && !isDamaged) || TryLoad(Global.CastleMapWithId(mapId));
        LoadRaid(mapId);
        ShowOwner(phase == Phase.Home ? OwnSide : EnemySide);
        visuals.BuildVisuals(gates, showRanges: phase == Phase.Scout);
        Enter(phase);
        if (!isLoaded)
            Warn("地图载入失败");
        else if (isDamaged)
            Warn("CASTLE_DAMAGED");
    }

    private bool TryLoad(string file)
    {
        try
        {
            Layout.Load(MapArchive.Read(file));
            return true;
        }
        catch (Exception error) when (error is InvalidDataException or IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(error, "a castle layout could not be read");
            return false;
        }
    }

    private void LoadRaid(string mapId)
    {
        var buildings = Layout.ParseBuildings(towerElementIds, TowerRange, TowerDamage);
        var roads = Layout.SavedRoadPaths;
        var allGates = Layout.AllGates(gates);
        _logic.Load(buildings, roads, allGates, army, timeLimitMs);
        LogTools.Process($"[Castle] load {mapId}: builds={buildings.Count} roads={roads.Count} gates={allGates.Count}");
    }

    private void Enter(Phase phase)
    {
        _phase = phase;
        if (phase == Phase.Edit)
        {
            visuals.BuildVisuals(gates, showRanges: false, showCore: false);
            freeCamera.ToPosition(editViewPoint, editViewZoom);
        }
        else if (phase != Phase.Attack)
        {
            freeCamera.ToPosition(viewPoint, viewZoom);
        }

        OnPhase?.Invoke(phase.ToString().ToLowerInvariant());
    }

    private void ShowOwner(int side)
    {
        foreach (var block in buildTerrain.blockList)
        {
            if (block.item is BuildWall or { elementType: "Builds" })
                Paint(block.item.SceneObject, side);
        }
    }

    private static void Paint(SceneObject piece, int side)
    {
        var skin = piece.GetOrAdd<CreateSkin>();
        // A wall exchanges its model when the wall beside it changes.
        skin.GetRenderer();
        skin.SetIdentity(side);
    }

    private void ReportDestruction() => OnDestruction?.Invoke(_logic.DestroyedPercent);

    private void ReportTime()
    {
        var seconds = (int)Math.Ceiling(_logic.TimeLeft / 1000.0);
        if (seconds == _secondsLeft)
            return;
        _secondsLeft = seconds;
        OnTime?.Invoke(seconds);
    }

    private void EndRaid(int stars, int percent)
    {
        _running = false;
        LogTools.Process($"[Castle] END stars={stars} destroyed={percent}%");
        OnResult?.Invoke(stars, percent);
    }

    private void Tip(string text) => OnEditTip?.Invoke(text, false);

    private void Warn(string text) => OnEditTip?.Invoke(text, true);
}
