namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// The world side of a scene that shows a match. It owns the match core, loads the map that the profile has selected,
/// builds its terrain and tells the interface side when all is ready.
/// </summary>
public abstract partial class CoreGameSpace : BaseGameSpace, GridTerrain.Notice
{
    public BattleView View = null!;

    /// <summary>Frames are played on a thread of their own.</summary>
    public bool thread = true;

    /// <summary>How often the scene has reported that it is ready.</summary>
    private int num;
    private bool init,
        render,
        _isStarted,
        _hasCore;

    public GameCore GameCore { get; private set; } = null!;
    public GameUiSpace GameUiSpace => (GameUiSpace)UiSpace!;

    protected static GameSingleManager Profile => GameSingleManager.single;
    protected BasePage Page => GameUiSpace.Page;

    /// <summary>Begins to load, once the player is logged in. A later login changes nothing.</summary>
    public void StartRender() => Start("SingleSpace StartRender", OnStartRender);

    /// <param name="k">"relation" or "player"</param>
    public void ChangeShowType(string k)
    {
        Global.showType = k switch
        {
            "relation" => ShowType.Relation,
            "player" => ShowType.Player,
            _ => Global.showType,
        };
        BigGameService.single.RefreshElement();
    }

    public void ShowWholeMap()
    {
        Global.ViewShow = Global.StatusShow = true;
        View.RefreshFog();
        BigGameService.single.RefreshElement();
    }

    /// <summary>Shows the match from this user's side.</summary>
    public void ChangeUser(string uid)
    {
        GameCore.GameModule.FrameModule.WithoutFrames(() => GameCore.ChangePlayer(uid));
        BigGameService.single.RefreshElement();
    }

    public void TerrainInit(int x, int y)
    {
        LogTools.Process("TerrainInit");
        (baseMap.x, baseMap.y) = (x, y);
    }

    public void TerrainFinish()
    {
        LogTools.Process("TerrainFinish");
        if (!TryLoad(() => MakeMap(baseMap, mapData)))
            return;
        render = true;
        View.GridTerrain.OpenSync();
        UiReady();
    }

    public void TerrainUpdate(Vector2 center) => View.FreeCamera.UpdateCenter(center);

    protected abstract GameCore MakeCore();

    /// <summary>True when the scene calls <see cref="InitCore"/> itself, later.</summary>
    protected virtual bool DeferCoreInit() => false;

    /// <summary>Resolves the map, prepares the core and calls <see cref="MapRender"/>.</summary>
    protected abstract void OnStartRender();

    protected abstract void OnMakeMap(BaseMap bm);

    /// <summary>The world is built and the core is ready.</summary>
    protected abstract void OnMapReady();

    protected override void OnInit()
    {
        init = true;
        RegisterPlugin(new GameCorePlugin());
        GameCore = MakeCore();
        if (!DeferCoreInit())
            InitCore();
        PlayerService.single.SetCore(GameCore);
        View.BindServices();
    }

    protected void InitCore()
    {
        GameCore.Init();
        _hasCore = true;
    }

    protected void Start(string logLine, Action begin)
    {
        if (_isStarted)
            return;
        _isStarted = true;
        LogTools.Action(logLine);
        TryLoad(begin);
    }

    protected sealed override void OnUpdate()
    {
        if (render)
            StepCore(Stage.Clock.Delta);
    }

    protected virtual void StepCore(float seconds) => GameCore.Update(seconds);

    protected override void OnLateUpdate()
    {
        if (!init)
            return;
        View.FreeCamera.OnUpdate();
        if (render)
            View.GridTerrain.UpdatePosition(SystemInput.center);
    }

    /// <summary>The core goes first: its frame thread reports into the services, which the next scene uses too.</summary>
    protected override void WhenDestroyed()
    {
        LogTools.Action("{0} OnDestroy", [GetType().Name]);
        if (_hasCore)
            GameCore.Destroy();
        base.WhenDestroyed();
        Global.IdentityData = null;
        Global.playerId = Global.identity = Global.group = Global.gameTime = 0;
        Global.ViewShow = Global.StatusShow = Global.Anonymous = false;
        Global.showType = ShowType.Player;
        GameCoreManager.single.MapConfig = null;
    }

    private void UiReady()
    {
        LogTools.Process("UiReady {0}", [num]);
        if (num++ == 0)
            GameUiSpace.Connect();
        else
            GameUiSpace.Reconnect();
    }
}
