namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// The rule engine of one match. It owns the world, applies every command and runs one step per frame. Every peer runs
/// it on the same frames, so it must be deterministic: it may depend only on the world, the frame's time and the
/// frame's random generator. <para>The class is split into one file for each concern; docs/rules.md lists the
/// folders.</para>
/// </summary>
public partial class GameLogicModule : LogicModule, CenterCore, AbilityData, IEventHandler
{
    public const int MaxTroops = 999999;

    [Inject]
    private DefineModule _defineModule = null!;

    [Inject]
    private CenterModule _centerModule = null!;

    [Inject]
    private RoadModule _roadModule = null!;

    [Inject]
    private GameDefineModule _gameDefineModule = null!;

    [Inject]
    private EventModule _eventModule = null!;
    private IGameAi? _aiModule;

    /// <summary>
    /// The sides. <see cref="pMap"/> and <see cref="gMap"/> index this list by player id and by team.
    /// </summary>
    private List<GamePlayer> pList = [];
    private Dictionary<int, int> pMap = [];
    private Dictionary<int, int> gMap = [];

    /// <summary>The world's objects in creation order, which is the order in which the rules visit them.</summary>
    private List<GameBuild> bList = [];
    private List<GameUnit> uList = [];
    private List<GameArea> aList = [];
    private List<GameItem> iList = [];

    private BaseMap? map;

    /// <summary>Id counters. Only <see cref="idIndex"/> keeps counting when the match restarts.</summary>
    private int unitIndex,
        areaIndex,
        idIndex;

    /// <summary>The capacity of buildings on maps without a troop limit.</summary>
    private int maxHealth = MaxTroops;

    /// <summary>True on a boss map. <see cref="bossNumber"/> counts the remaining bosses.</summary>
    private bool boss;
    private int bossNumber;

    /// <summary>The building that must be captured, followed by its initial owner.</summary>
    private GameBuild? targetBuild;
    private int targetIdentity;
    private int targetGroup;

    /// <summary>Notifies the match core of kills, captures and texts.</summary>
    public Action<MatchNotice>? notice;

    public GameLogicModule() => Commands = new(this);

    public override string Key => "GameLogic";

    /// <summary>What players may do, and what they are told when they may not.</summary>
    public GameCommands Commands { get; }

    public IReadOnlyList<GamePlayer> PlayerList => pList;
    public IReadOnlyList<GameBuild> BuildList => bList;
    public IReadOnlyList<GameUnit> UnitList => uList;
    public IReadOnlyList<GameArea> AreaList => aList;
    public IReadOnlyList<GameItem> ItemList => iList;
    public BaseMap? Map => map;
    public GameBuild? keyBuild { get; private set; }
    public GameBuild? TargetBuild => targetBuild;

    internal GameDefineModule Tables => _gameDefineModule;
    internal CenterModule Centre => _centerModule;
    internal RoadModule Roads => _roadModule;

    /// <summary>
    /// The ids of the first sides to capture a building, to capture the target and to eliminate a side; -1 until then.
    /// </summary>
    public int firstCapturerId { get; private set; }
    public int firstTargetCapturerId { get; private set; }
    public int firstKillerId { get; private set; }

    /// <summary>Multipliers for the gold and experience that sides gain.</summary>
    public float GoldBonus { get; private set; } = 1;
    public float ExpBonus { get; private set; } = 1;

    /// <summary>By how many percent all troops hit buildings harder.</summary>
    public int SiegeBonus { get; private set; }

    /// <summary>Resets everything but the identity counter. Also called when the world is rebuilt.</summary>
    public override void OnInit()
    {
        base.OnInit();
        // Hits in flight and pending events must not carry over into a rebuilt world.
        _centerModule.OnInit();
        _centerModule.BindCore(this);
        _eventModule.OnInit();
        _eventModule.BindHandler(this);

        unitIndex = 0;
        areaIndex = 0;
        idIndex++;
        pList = [];
        pMap = [];
        gMap = [];
        bList = [];
        uList = [];
        aList = [];
        iList = [];
        ClearRemovalQueues();

        boss = false;
        bossNumber = 0;
        maxHealth = MaxTroops;
        targetBuild = null;
        keyBuild = null;
        firstCapturerId = -1;
        firstTargetCapturerId = -1;
        firstKillerId = -1;
        _accelCount = 0;
        _waves = 0;
        GoldBonus = 1;
        ExpBonus = 1;
        SiegeBonus = 0;
    }

    public override void OnDestroy()
    {
        Destroy();
        base.OnDestroy();
    }

    /// <summary>Applies a command in its frame form. A malformed one is ignored.</summary>
    public override string HandleAction(object?[] data) =>
        PlayerAction.FromFrame(data) is { } action ? HandleGameAction(action) : "";

    /// <summary>Returns the error text for the player, or an empty string on success. Never throws.</summary>
    public string HandleGameAction(PlayerAction action) => Commands.Handle(action);

    public void SetAiModule(IGameAi? module) => _aiModule = module;

    public void RemoveFromView()
    {
        foreach (var build in bList)
            ReportToView(static (view, build) => view.DestroyBuild(build), build);
        foreach (var unit in uList)
            ReportToView(static (view, unit) => view.DestroyUnit(unit), unit);
        foreach (var area in aList)
            ReportToView(static (view, area) => view.DestroyArea(area), area);
        foreach (var item in iList)
            ReportToView(static (view, item) => view.DestroyItem(item), item);
    }

    /// <summary>Removes all objects from the world and the view.</summary>
    public void Destroy()
    {
        RemoveFromView();
        bList.Clear();
        uList.Clear();
        aList.Clear();
        iList.Clear();
        pList.Clear();
        pMap.Clear();
        gMap.Clear();
    }

    /// <summary>Reports all objects as created, so that the view can be rebuilt.</summary>
    public void Refresh()
    {
        foreach (var build in bList)
            ReportToView(static (view, build) => view.CreateBuild(build), build);
        foreach (var unit in uList)
            ReportToView(static (view, unit) => view.CreateUnit(unit), unit);
        foreach (var area in aList)
            ReportToView(static (view, area) => view.CreateArea(area), area);
        foreach (var item in iList)
            ReportToView(static (view, item) => view.CreateItem(item), item);
    }

    /// <summary>Stops the computer players and tells the view to stop all units.</summary>
    public void BeEnd()
    {
        _aiModule?.Clear();
        foreach (var unit in uList)
            MessageUnit(unit, NewMessage(MessageEvent.Stop));
    }
}
