namespace Game;

using Core;
using Game.Defines;

/// <summary>
/// The base of every core that holds one match (live, replay or castle raid). It registers the modules, builds the
/// map's world and selects the local player's side.
/// </summary>
public abstract partial class GameCore(string name) : global::Core.Core(name)
{
    private PlayerRenderConfig _renderConfig = new();

    /// <summary>The unmodified map description, from which the world is rebuilt.</summary>
    private BaseMap _givenMap = null!;
    private bool _isReady;

    /// <summary>Hooks that bind the scene's territory and road services to the current match.</summary>
    public static Action<AreaModule?>? AreaService { get; set; }
    public static Action<RoadModule?>? RoadService { get; set; }

    /// <summary>The local user.</summary>
    public string UserId { get; private set; } = "";

    public GameModule GameModule { get; private set; } = null!;
    public GamePlayerModule GamePlayerModule { get; private set; } = null!;

    /// <summary>
    /// This match's copy of the map description. The rules write to it, and the table row is shared by all matches.
    /// </summary>
    public BaseMap BaseMap { get; private set; } = null!;

    protected GameLogicModule Logic => GameModule.GameLogicModule;

    public void Init()
    {
        RegisterDefineModule();
        GamePlayerModule = RegisterModule(new GamePlayerModule());
        GameModule = RegisterModule(new GameModule());
        Initialize();
        PostInitDefineModule();
        OnPostInit();
        Logic.notice = OnEventMessage;
        BindServices();
    }

    protected override void OnDestroy()
    {
        // A frame uses all modules, which are torn down next.
        GameModule.FrameModule.StopFrameThread();
        UnbindServices();
    }

    protected virtual void OnPostInit() { }

    protected virtual void RegisterDefineModule() => RegisterSharedModule(GameCoreManager.single.GameDefineModule!);

    protected virtual void PostInitDefineModule() { }

    protected virtual void OnEventNotify(string text) { }

    protected virtual void OnProductionStage(int stage) { }

    protected virtual void OnDoubleGold() { }

    protected virtual void OnTagAchievement(string tagName, string playerName, int identity) { }

    /// <summary>Selects the local user's side.</summary>
    protected abstract void SetPlayer();

    public void BindServices()
    {
        AreaService?.Invoke(GameModule.AreaModule);
        RoadService?.Invoke(GameModule.RoadModule);
    }

    public void UnbindServices()
    {
        AreaService?.Invoke(null);
        RoadService?.Invoke(null);
    }

    public override void SetRunTime(int time)
    {
        base.SetRunTime(time);
        Global.gameTime = time;
    }

    public void SetUserId(string userId)
    {
        UserId = userId;
        GameModule.RenderOnlineModule.SetUserId(userId);
    }

    public void SetRenderConfig(PlayerRenderConfig config) => _renderConfig = config;

    public void SetMap(BaseMap map)
    {
        _givenMap = map;
        BaseMap = map.ForMatch();
        GamePlayerModule.SetMap(BaseMap);
        GameModule.FrameModule.SetSeed(BaseMap.Seed);
        Logic.SetMap(BaseMap);
    }

    public void SetPlayer(string userId)
    {
        if (Logic.GetPlayer(userId) is not { } player)
            return;
        GamePlayerModule.SetPlayer(player);
        Global.playerId = player.id;
        Global.identity = player.GetIdentity();
        Global.group = player.GetGroup();
        Global.IdentityData = player.account;
    }

    /// <summary>Watches the match from another side.</summary>
    public void ChangePlayer(string userId) => SetPlayer(userId);

    public void RenderOnline()
    {
        SaveSetUp(null);
        BaseMap.TakeData(_givenMap);
        GameModule.RenderOnlineModule.MapInitConfigPlayer(BaseMap, _renderConfig);
        SetPlayer();
        GameModule.RenderOnlineModule.MapInitConfig(BaseMap);
    }

    public void RenderLocal(object?[] info)
    {
        SaveSetUp(info);
        BaseMap.TakeData(_givenMap);
        GameModule.RenderLocalModule.MapInfoPlayer(BaseMap, BaseMap.PlayerList, _renderConfig);
        GameModule.RenderLocalModule.MapInfoPlayer(info);
        SetPlayer();
        GameModule.RenderLocalModule.MapInfo(info);
    }

    /// <summary>Call when the world is built. Repeated calls do nothing.</summary>
    public void Ready()
    {
        if (_isReady)
            return;
        _isReady = true;
        GameModule.Ready();
    }
}
