/*
 * Runs a live match by sitting between the match core and the page: calls from the core become
 * page messages, and screen frames become core updates. MakeCore has to run first, since loading,
 * stepping and ending all go through _playGameCore. Load then resolves the map, sets the mode and
 * starts the terrain; when that is finished, the base class calls OnMakeMap and OnMapReady, and
 * StepCore begins to run. Catching up is spread over frames: OnHandleAllFrame sets _catchUpFrames,
 * and StepCore works it off through CatchUp until it is null again.
 */
namespace Game.Spaces;

using Game.Basics;
using Game.Defines;
using Game.Elements;
using Game.Scripts.Helper;
using global::Core.Defines;
using Hexmarch;
using Kiv;
using Kiv.Halvex;
using project.core.view;

/// <summary>The world side of the battle scene: a live match, offline or in a room.</summary>
public partial class PlayGameSpace : CoreGameSpace, PlayGameCoreCallback
{
    /// <summary>Frames of the match that a client catches up with in one frame of the screen.</summary>
    public const int REPLAY_BATCH_SIZE = 50;

    /// <summary>A lesson's tips point at the player's capital through it.</summary>
    public GuideTipHelper? GuideTipHelper;

    /// <summary>
    /// The same object as GameCore in the base class, kept under its own type for the calls that
    /// only a played match has. MakeCore sets it, so it is null before OnInit.
    /// </summary>
    private PlayGameCore _playGameCore = null!;

    /// <summary>The number of frames to catch up with; null while the match is live.</summary>
    private int? _catchUpFrames;

    /// <summary>The frames are made here, and cannot reach the others.</summary>
    private bool IsHeld => _playGameCore is { Online: true, Master: true } && ConnectManager.RoomService.IsCutOff;

    /// <summary>Ends the match at once and settles it.</summary>
    public void FastEnd()
    {
        LogTools.Action("PlayGameSpace FastEnd");
        _playGameCore.FastEnd();
    }

    /// <summary>The battle cannot go on without this device: its player loses, and the others win.</summary>
    public void Forfeit()
    {
        LogTools.Action("PlayGameSpace Forfeit");
        _playGameCore.EndWithoutMaster();
    }

    /// <summary>This player leaves without a result.</summary>
    public void LocalStop()
    {
        LogTools.Action("PlayGameSpace LocalStop");
        // The outcome is settled before MapEnd, because OnSaveRecord falls back to Finish with
        // score 0 when none is set. An outcome that exists already is kept, and a player who is
        // still alive gets none here. The core's time is in milliseconds: 90500 becomes 90.5
        // seconds.
        try
        {
            // Who leaves his partners after his own defeat has played the match too.
            if (_outcome is null && PlayerService.single.GetCurrentPlayer() is { live: false } own)
                OnHandleEnd(GamePlayer.Status.Fail, own, Global.gameTime / 1000f);
            _playGameCore.GameModule.FrameModule.WithoutFrames(() => _playGameCore.MapEnd(null));
        }
        catch (Exception error)
        {
            // The failure is logged and goes no further, so the caller can carry on with leaving.
            PlatformLog.Error(error, $"PlayGameSpace LocalStop error: {error.Message}");
        }
    }

    public void OnError(string message)
    {
        LogTools.Action("PlayGameSpace OnError");
        _playGameCore.HandleError(message);
    }

    /// <summary>Starts the scene for somebody who only watches a room's match.</summary>
    public void StartSpectate() => Start("StartSpectate", () => Load(_playGameCore.SetSpectatorMode));

    public void OnMapInit(Json mapInfo)
    {
        LogTools.Action("PlayGameSpace OnMapInit");
        // Lessons, challenges and endless maps are sent without these switches. For the others the
        // result of the chain is dropped, so it counts on With changing mapInfo itself.
        if (baseMap is not (SingleMap or ChallengeMap or EndlessMap))
        {
            mapInfo
                .With("statusShow", baseMap.StatusShow)
                .With("viewShow", baseMap.ViewShow)
                .With("infinite", baseMap.Infinite)
                .With("openUse", baseMap.OpenUse)
                .With("openInstall", baseMap.OpenInstall);
        }
        if (baseMap.MapConfig is { } rules)
            mapInfo["mapConfig"] = Describe(rules);
        Page.Send(SingleSystemMessage.InitMap, mapInfo);
    }

    /// <summary>
    /// The running record opened here is closed by OnSaveRecord once the final one is written, or
    /// else by WhenDestroyed. It has to exist before the page hears of the start, if that message
    /// leads straight to an end.
    /// </summary>
    public void OnMapStart()
    {
        // An online match goes on without this device, which can return to it.
        if (HasRecord && !_playGameCore.Online)
            _running = new(MatchRecord.Describe(baseMap), _playGameCore.GameModule.RecordModule);
        LogCallback("OnMapStart").Send(SingleSystemMessage.Start);
    }

    public void OnMapEnd(object result) => LogCallback("OnMapEnd").Send(SingleSystemMessage.End, result);

    public void OnDie() => LogCallback("OnDie").Send(SingleSystemMessage.Die);

    public void OnAllDie() => LogCallback("OnAllDie").Send(SingleSystemMessage.AllDie);

    public void OnSettlement(Json data) => LogCallback("OnSettlement").Send(SingleSystemMessage.Settlement, data);

    public void OnInitRoom() => LogCallback("OnInitRoom").Send(SingleSystemMessage.InitRoom, Profile.GetRoomInfo());

    public void OnSyncError(string message) => LogCallback("OnSyncError").Send(SingleSystemMessage.SyncError, message);

    public void OnMasterSwitch() => LogCallback("OnMasterSwitch").Send(SingleSystemMessage.MasterSwitch);

    public void OnEventNotify(string text) => Page.Send(SingleSystemMessage.EventNotify, text);

    public void OnProductionStage(int stage) => Page.Send(SingleSystemMessage.ProductionStage, stage);

    public void OnDoubleGold() => Page.Send(SingleSystemMessage.DoubleGold);

    public void OnTagAchievement(string tagName, string playerName, int playerId) =>
        Page.Send(SingleSystemMessage.TagAchievement, new object[] { tagName, playerName, playerId });

    public void OnHandleAllFrame(int frameCount)
    {
        LogTools.Process("[PlayGameSpace] catch-up starts: {0} frames", [frameCount]);
        // The core is cleared before it is prepared for the frames, and the count is set last, so
        // that StepCore cannot ask for a batch from a core that is not prepared.
        _playGameCore.DestroyForReplay();
        Page.Send(SingleSystemMessage.ReplayStart, frameCount);
        _playGameCore.PrepareReplay(frameCount);
        _catchUpFrames = frameCount;
    }

    /// <summary>
    /// Shows the page's catch-up display for a backlog that the core works off itself:
    /// _catchUpFrames stays untouched, so CatchUp neither runs nor reports progress. A count of
    /// zero or less ends the display.
    /// </summary>
    public void OnBacklog(int frameCount)
    {
        if (frameCount > 0)
            Page.Send(SingleSystemMessage.ReplayStart, frameCount);
        else
            Page.Send(SingleSystemMessage.ReplayEnd);
    }

    public void OnReconnect()
    {
        LogTools.Process(
            _playGameCore.Master
                ? "[PlayGameSpace] OnReconnect: local was MASTER, requesting MasterCheck"
                : "[PlayGameSpace] OnReconnect: requesting frame sync from the relay's frame buffer"
        );
        // Both roles send this same request; being master changes only the log line above.
        ConnectManager.VorlanRoomService.RequestFrameSync(-1);
    }

    protected override GameCore MakeCore()
    {
        _playGameCore = new();
        _playGameCore.SetCallback(this);
        return _playGameCore;
    }

    protected override void OnStartRender()
    {
        LogTools.Action("OnStartRender");
        Load(SetRoomMode);
        // Start lets OnStartRender run only once for a scene, so these handlers are added once.
        BigGameService.single.OnCapitalInDanger += hasOtherTroops =>
            Toast.Warn(hasOtherTroops ? "BATTLE_CAPITAL_DANGER" : "BATTLE_CAPITAL_ALONE");
        // GuideTipHelper must be assigned before StartRender; set later, the capital is not
        // registered with it.
        if (GuideTipHelper is not null && baseMap is SingleMap)
            BigGameService.single.OnBuildCreated += RegisterSelfBase;
    }

    /// <summary>
    /// Runs after the map's file has completed the description and before the world is built, so
    /// the build already sees this map's visibility.
    /// </summary>
    protected override void OnMakeMap(BaseMap bm)
    {
        LogTools.Action("OnMakeMap ViewShow:{0} StatusShow:{1}", [bm.ViewShow, bm.StatusShow]);
        Global.ViewShow = bm.ViewShow;
        Global.StatusShow = bm.StatusShow;
    }

    protected override void OnMapReady()
    {
        LogTools.Action("OnMapReady");
        var rooms = ConnectManager.RoomService;
        LogTools.Process(
            "[PlayGameSpace] OnMapReady: RoomRuntimeAction={0}, CurrentRoom={1}, RoomRuntimeMaster={2}, CenterConnected={3}",
            [
                rooms.GetType().Name,
                rooms.CurrentRoom?.identity ?? "null",
                rooms.IsMaster(),
                ConnectManager.CenterClient.IsConnected,
            ]
        );
        // After a return to a running match the core is told so first, and only then does the room
        // service rejoin.
        _playGameCore.Ready(isRunning: rooms.HasReturned);
        if (rooms.HasReturned)
            rooms.Rejoin();
    }

    protected override void StepCore(float seconds)
    {
        // The others stand still then, and could do nothing about what happens meanwhile.
        if (IsHeld)
            seconds = 0;
        // While held, both updates still run, with zero seconds, so only time stands still.
        // Catching up does not depend on the seconds and goes on.
        _playGameCore.OnUpdate(seconds);
        base.StepCore(seconds);
        if (_catchUpFrames is { } frameCount)
            CatchUp(frameCount);
    }

    /// <summary>
    /// The page receives these words as rankRule; a rule without a case of its own is sent as
    /// elimination.
    /// </summary>
    private static string RankRuleToString(RankRule rule) =>
        rule switch
        {
            RankRule.BuildCount => "buildCount",
            RankRule.TargetCapture => "targetCapture",
            RankRule.Score => "score",
            _ => "elimination",
        };

    private void Load(Action setMode)
    {
        // The order matters: setMode may read baseMap, which InitMap sets, and the core must know
        // its mode before it starts. MapRender comes last and may only begin a download, so the
        // world need not be ready on return. An exception ends in TryLoad, through Start.
        Profile.RenewLocalSeed();
        InitMap();
        setMode();
        _playGameCore.StartRender(thread, BigGameService.single, LogicTransferService.single);
        MapRender();
    }

    private void RegisterSelfBase(BuildElement build)
    {
        // Other buildings are passed over until the player's own base appears. The handler then
        // removes itself, so a second base does not replace the first.
        if (build.State is not { IsSelf: true, Family: BuildFamily.Base })
            return;
        GuideTipHelper!.Register3DItem("selfBase", build.SceneObject);
        BigGameService.single.OnBuildCreated -= RegisterSelfBase;
    }

    private void SetRoomMode()
    {
        // A room map for 4 players waits for 3 others. Marked Single, it is offline but still
        // counts as a room and passes the same 3. A preview match falls to the last case and is
        // played alone.
        var (online, room, waitPlayer) = baseMap switch
        {
            RoomMap map => (!map.Single, true, map.PlayerNumber - 1),
            // Its room may be gone by now. Then it must not be played alone.
            MatchMap { IsPreview: false } => (true, true, Profile.GetMatchPlayerNum() - 1),
            _ => (false, false, 0),
        };
        // Offline, this device is always master, and the room's state is not asked.
        var master = !online || ConnectManager.RoomRuntimeMaster;
        LogTools.Process(
            "[PlayGameSpace] SetRoomMode: master={0}, online={1}, room={2}, waitPlayer={3}, mapType={4}",
            [master, online, room, waitPlayer, Profile.GetMapType()]
        );
        _playGameCore.SetRoomMode(master, online, room, waitPlayer);
    }

    private void CatchUp(int frameCount)
    {
        // One batch a screen frame keeps the page responsive. Progress is a fraction: 0.25 of 200
        // frames is reported as frame 50. The last batch is reported too, before the end is
        // announced.
        var isDone = _playGameCore.TickReplay(REPLAY_BATCH_SIZE, out var progress);
        Page.Send(
            SingleSystemMessage.ReplayProgress,
            new object[] { progress, (int)MathF.Round(progress * frameCount), frameCount }
        );
        if (!isDone)
            return;
        _catchUpFrames = null;
        _playGameCore.FinishReplay();
        Page.Send(SingleSystemMessage.ReplayEnd);
        LogTools.Process("[PlayGameSpace] catch-up is done");
    }

    /// <summary>
    /// Everything comes from the rules except timeOut, which is read from the map itself.
    /// </summary>
    private Json Describe(MapConfig rules) =>
        Json.Object()
            .With("itemDisabled", rules.ItemDisabled)
            .With("badgeDisabled", rules.BadgeDisabled)
            .With("goldDisabled", rules.GoldDisabled)
            .With("cardDisabled", rules.CardDisabled)
            .With("skillDisabled", rules.SkillDisabled)
            .With("itemCardMode", rules.ItemCardMode)
            .With("teamMode", rules.TeamMode)
            .With("timeOut", baseMap.TimeOut)
            .With("rankRule", RankRuleToString(rules.RankRule))
            .With("expMultiplier", rules.ExpMultiplier);

    /// <summary>
    /// Logs first and returns the page, so that a callback can log and send in one expression.
    /// Callbacks that send through Page directly leave no log line here.
    /// </summary>
    private BasePage LogCallback(string callback)
    {
        LogTools.Action("PlayGameSpace {0}", [callback]);
        return Page;
    }
}
