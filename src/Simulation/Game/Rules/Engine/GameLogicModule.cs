namespace Game;

using Core;
using Core.Defines;
using Game.Basics;
using Game.Defines;

/// <summary>
/// The rule engine of one match. It owns the whole world, applies every command and makes one step a frame. Each peer
/// runs it on the same frames, so it must be deterministic: it may depend only on the world, the frame's time and the
/// frame's random generator. <para>It is one class over many files, each of which holds one concern in the words of the
/// game: docs/rules.md lists them.</para>
/// </summary>
public partial class GameLogicModule : LogicModule, CenterCore, AbilityData, IEventHandler
{
    /// <summary>How many cards a hand holds where items are cards.</summary>
    public const int CardModeHandSize = 5;
    private const int HighestTroopLimit = 999999;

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

    /// <summary>The sides, and where in the list each one stands, by player id and by team.</summary>
    private List<GamePlayer> pList = [];
    private Dictionary<int, int> pMap = [];
    private Dictionary<int, int> gMap = [];

    /// <summary>Everything on the map in the order in which it was made, which is the order of all rules.</summary>
    private List<GameBuild> bList = [];
    private List<GameUnit> uList = [];
    private List<GameArea> aList = [];
    private List<GameItem> iList = [];

    private BaseMap? map;

    /// <summary>
    /// Count the ids of units and areas, and the identities, which go on when the match begins again.
    /// </summary>
    private int unitIndex,
        areaIndex,
        idIndex;

    /// <summary>The troop limit of buildings without limit.</summary>
    private int maxHealth = HighestTroopLimit;

    /// <summary>On a boss map: how many are left.</summary>
    private bool boss;
    private int bossNumber;

    /// <summary>The building that must be taken, and who held it at the beginning.</summary>
    private GameBuild? targetBuild;
    private int targetIdenity;
    private int targetGroup;

    /// <summary>Tells the match core of kills, captures and notices: its first element names what happened.</summary>
    public Action<object?[]>? notice;

    public override string Key => "GameLogic";

    public IReadOnlyList<GamePlayer> PlayerList => pList;
    public IReadOnlyList<GameBuild> BuildList => bList;
    public IReadOnlyList<GameUnit> UnitList => uList;
    public IReadOnlyList<GameArea> AreaList => aList;
    public IReadOnlyList<GameItem> ItemList => iList;
    public BaseMap? Map => map;
    public GameBuild? keyBuild { get; private set; }
    public GameBuild? TargetBuild => targetBuild;

    /// <summary>The sides that were first to capture, to take the target and to beat another; -1 before.</summary>
    public int firstCapturerId { get; private set; }
    public int firstTargetCapturerId { get; private set; }
    public int firstKillerId { get; private set; }

    /// <summary>Factors on what sides gain.</summary>
    public float GoldBonus { get; private set; } = 1;
    public float ExpBonus { get; private set; } = 1;

    /// <summary>
    /// Also when a replay begins again: everything but the count of identities is as in a fresh match.
    /// </summary>
    public override void OnInit()
    {
        base.OnInit();
        // Hits on their way and events that wait belong to the world that they began in.
        _centerModule.OnInit();
        _centerModule.BindCore(this);
        _eventModule.OnInit();
        _eventModule.BindHandler(this);

        unitIndex = areaIndex = 0;
        idIndex++;
        pList = [];
        pMap = [];
        gMap = [];
        bList = [];
        uList = [];
        aList = [];
        iList = [];
        ForgetTheGone();

        boss = false;
        bossNumber = 0;
        maxHealth = HighestTroopLimit;
        targetBuild = keyBuild = null;
        firstCapturerId = firstTargetCapturerId = firstKillerId = -1;
        _accelCount = 0;
        GoldBonus = ExpBonus = 1;
    }

    public override void OnDestroy()
    {
        Destroy();
        base.OnDestroy();
    }

    public void SetAiModule(IGameAi? module) => _aiModule = module;

    /// <summary>Empties the world, and the view with it.</summary>
    public void Destroy()
    {
        foreach (var build in bList)
            Tell(static (view, build) => view.DestroyBuild(build), build);
        foreach (var unit in uList)
            Tell(static (view, unit) => view.DestroyUnit(unit), unit);
        foreach (var area in aList)
            Tell(static (view, area) => view.DestroyArea(area), area);
        foreach (var item in iList)
            Tell(static (view, item) => view.DestroyItem(item), item);
        bList.Clear();
        uList.Clear();
        aList.Clear();
        iList.Clear();
        pList.Clear();
        pMap.Clear();
        gMap.Clear();
    }

    /// <summary>Shows the view everything once more, so that it can be built anew.</summary>
    public void Refresh()
    {
        foreach (var build in bList)
            Tell(static (view, build) => view.CreateBuild(build), build);
        foreach (var unit in uList)
            Tell(static (view, unit) => view.CreateUnit(unit), unit);
        foreach (var area in aList)
            Tell(static (view, area) => view.CreateArea(area), area);
        foreach (var item in iList)
            Tell(static (view, item) => view.CreateItem(item), item);
    }

    /// <summary>The match is over: computer players stop thinking and troops stop walking.</summary>
    public void BeEnd()
    {
        _aiModule?.Clear();
        foreach (var unit in uList)
            MessageUnit(unit, Say(MessageEvent.Stop));
    }
}
