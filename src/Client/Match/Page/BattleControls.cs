namespace project.game.page;

using Game.Spaces;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using project.core.view;
using project.game.component;
using project.game.request;
using project.game.view;
using BattleView = project.game.view.BattleView;

/// <summary>Pause, speed and the battle's settings.</summary>
public sealed class BattleControls : BattlePart
{
    [EventKey]
    private const string STOP = "stop",
        NORMAL = "normal",
        FAST = "fast",
        SLOW = "slow",
        WATCH = "watch",
        SHOW_BATTLE_LOG = "showBattleLog";

    [StateKey]
    private const string SPEED = "speed",
        STOP_SHOW = "stopShow",
        PAUSED_MAP_SHOW = "pausedMapShow",
        WATCHING = "watching";

    /// <summary>The list of the map's events; only own and shared maps show it.</summary>
    [EventKey, StateKey]
    private const string SHOW_EVENT = "showEvent";

    private const float SpeedStep = 0.5f,
        FastestSpeed = 4;

    private static SingleView? View => ViewRoot.Get<SingleView>();

    public bool IsPaused => State[STOP_SHOW].Flag;

    public BattleControls(SinglePage battle)
        : base(battle)
    {
        State[SPEED] = 1;
        Common.OnGameSettingClick = ShowGameSetting;
        Page.OnClick(STOP, () => SetPaused(true));
        Page.OnEvent(STOP, UIEvent.Close, () => SetPaused(false));
        Page.OnEvent(STOP, UIEvent.Show, () => Set(PAUSED_MAP_SHOW, true));
        Page.Receive(SingleSystemMessage.Escape, OnEscape);
        Page.OnClick(FAST, () => SetSpeed(State[SPEED].Float + SpeedStep));
        Page.OnClick(SLOW, () => SetSpeed(State[SPEED].Float - SpeedStep));
        Page.OnClick(NORMAL, () => SetSpeed(1));
        Page.OnClick(WATCH, () => Set(WATCHING, true));
        // Not "showLog": that is the common component's key, and a handler of it would outlive this scene.
        Page.OnClick(SHOW_BATTLE_LOG, LogView.Toggle);
        Page.OnClick(SHOW_EVENT, ShowEvents);
    }

    protected internal override void OnMatchReady() =>
        State[SHOW_EVENT] =
            Tables.MapType is MapType.Local or MapType.Custom or MapType.Room
            && PlayerRequest.GetEventList() is { Count: > 0 };

    protected internal override void OnDestroy()
    {
        GameCenter.single.RecoverySpeed();
        Common.OnGameSettingClick = null;
        LogView.Hide();
    }

    /// <summary>The player's part is over: hides the HUD, and cancels any drag and any question, such as whether to leave.</summary>
    public void Withdraw()
    {
        State[MAIN] = false;
        BattleView.Hide();
        Overlays.Surprise();
        ConfirmDialog.Withdraw();
        // The master of a room can end a battle before it begins.
        Common.Uncover();
        SetSpeed(1);
        SetPaused(false);
        Page.Trigger(CoreSystemEvent.CloseDrag);
        Page.Trigger(CoreSystemEvent.CloseSelectMachineBuild);
    }

    private void OnEscape()
    {
        if (!Handle.Get<BuildMenu>().CloseByEscape())
            SetPaused(true);
    }

    private void ShowEvents()
    {
        if (PlayerRequest.GetEventList() is { } events)
            View?.ShowEventListDialog(events, Locate, PlayerRequest.GetCompletedEventIds());

        void Locate(string cell)
        {
            SetPaused(false);
            Page.Trigger(CoreSystemEvent.ToCenter, cell);
        }
    }

    public void SetPaused(bool isPaused)
    {
        // The button may have been pressed before the end, and let go after it. The panel would hide the report.
        if (isPaused && HasEnded)
            return;
        State[PAUSED_MAP_SHOW] = false;
        Set(STOP_SHOW, isPaused);
        BattleOverlay.SetVisible(!isPaused);
        ApplySpeed();
        Page.Trigger(isPaused ? CoreSystemEvent.Stop : CoreSystemEvent.Resume);
    }

    private void SetSpeed(float speed)
    {
        Set(SPEED, Math.Clamp(speed, SpeedStep, FastestSpeed));
        ApplySpeed();
    }

    /// <summary>An online match cannot be paused or sped up: the menu opens and the match continues.</summary>
    public void ApplySpeed()
    {
        var isStanding = IsPaused || Get<LessonTasks>().IsOver;
        if (!IsOnline)
            GameCenter.single.ChangeSpeed(isStanding ? 0 : State[SPEED].Float);
    }

    private void ShowGameSetting() =>
        View?.ShowSettingDialog(BattleSettings.Read(Common), Common.SetSetting, Common.SetSetting, Page.RefreshUI);
}
