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

/// <summary>Pause, speed, the battle's settings, and the ways out.</summary>
public sealed class BattleControls : BattlePart
{
    [EventKey]
    private const string STOP = "stop",
        OUT = "out",
        RESTART = "restart",
        NORMAL = "normal",
        FAST = "fast",
        SLOW = "slow",
        JUMP = "jump",
        WATCH = "watch",
        GIVE_UP = "giveUp",
        SHOW_BATTLE_LOG = "showBattleLog";

    [StateKey]
    private const string SPEED = "speed",
        STOP_SHOW = "stopShow",
        PAUSED_MAP_SHOW = "pausedMapShow",
        WATCHING = "watching";

    /// <summary>Whoever gives up an endless map keeps the score, and whoever leaves it loses it.</summary>
    [StateKey]
    private const string SCORE_COUNTS = "scoreCounts";

    /// <summary>The list of the map's events; only own and shared maps show it.</summary>
    [EventKey, StateKey]
    private const string SHOW_EVENT = "showEvent";

    private const float SpeedStep = 0.5f,
        FastestSpeed = 4;

    private const string ScoreIsLost = "BATTLE_SCORE_IS_LOST";

    private readonly CloseGuard _closeGuard;

    /// <summary>The match or lesson is over, so leaving needs no confirmation.</summary>
    public bool IsDecided => HasEnded || State[FINISH].Flag;

    public bool IsPaused => State[STOP_SHOW].Flag;

    /// <summary>The battle runs on this computer for others too, who are still fighting.</summary>
    public bool EndsForOthers =>
        IsOnline && IsMaster && PlayerRoom.IsLocal() && !PlayerRoom.IsAlone() && !Get<BattleNews>().OnlyComputersFight;

    public BattleControls(SinglePage battle)
        : base(battle)
    {
        State[SPEED] = 1;
        Common.OnGameSettingClick = ShowGameSetting;
        _closeGuard = new(IsLostByClosing)
        {
            Title = "离开确认标题",
            Warning = "BATTLE_QUIT_LOSES",
            BeforeAsking = PrepareToClose,
        };
        Page.OnClick(STOP, () => SetPaused(true));
        Page.OnEvent(STOP, UIEvent.Close, () => SetPaused(false));
        Page.OnEvent(STOP, UIEvent.Show, () => Set(PAUSED_MAP_SHOW, true));
        Page.Receive(SingleSystemMessage.Escape, OnEscape);
        Page.OnClick(FAST, () => SetSpeed(State[SPEED].Float + SpeedStep));
        Page.OnClick(SLOW, () => SetSpeed(State[SPEED].Float - SpeedStep));
        Page.OnClick(NORMAL, () => SetSpeed(1));
        Page.OnClick(GIVE_UP, AskToGiveUp);
        Page.OnClick(JUMP, AskToSkip);
        Page.OnClick(RESTART, () => ConfirmUnlessDecided("重新开始确认标题", "重新开始确认描述", Reload));
        Page.OnClick(OUT, AskToLeave);
        Page.OnClick(WATCH, () => Set(WATCHING, true));
        // Not "showLog": that is the common component's key, and a handler of it would outlive this scene.
        Page.OnClick(SHOW_BATTLE_LOG, LogView.Toggle);
        Page.OnClick(SHOW_EVENT, ShowEvents);
    }

    protected internal override void OnMatchReady()
    {
        State[SCORE_COUNTS] = Tables.EndType == "score" && Tables.MapType == MapType.Endless;
        if (State[SCORE_COUNTS].Flag)
            _closeGuard.Warning = ScoreIsLost;
        State[SHOW_EVENT] =
            Tables.MapType is MapType.Local or MapType.Custom or MapType.Room
            && PlayerRequest.GetEventList() is { Count: > 0 };
    }

    protected internal override void OnDestroy()
    {
        GameCenter.single.RecoverySpeed();
        Common.OnGameSettingClick = null;
        _closeGuard.Dispose();
        BattleOverlay.Hide();
        BattleView.Hide();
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

    private void ConfirmUnlessDecided(string titleKey, string descKey, Action onYes) =>
        ConfirmDialog.AskIf(!IsDecided, titleKey, descKey, onYes);

    private void SetPaused(bool isPaused)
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
        // A lesson that ends with a task leaves a battle that nobody has won.
        var isStanding = IsPaused || Get<LessonTasks>().IsOver;
        if (!IsOnline)
            GameCenter.single.ChangeSpeed(isStanding ? 0 : State[SPEED].Float);
    }

    private void AskToGiveUp()
    {
        if (State[SCORE_COUNTS].Flag)
            ConfirmDialog.Ask("BATTLE_KEEP_SCORE", "BATTLE_KEEP_SCORE_ASK", GiveUp);
        else
            ConfirmDialog.Ask("放弃确认标题", "放弃确认描述", GiveUp);
    }

    /// <summary>Giving up is a command of the match, so its frames have to run.</summary>
    private void GiveUp()
    {
        LogTools.Action("SinglePage GIVE_UP confirmed");
        SetPaused(false);
        PlayerRequest.GiveUp(Ignore);
    }

    /// <summary>The battle waits for the answer.</summary>
    private void AskToSkip()
    {
        if (IsDecided)
        {
            Out();
            return;
        }
        GameCenter.single.ChangeSpeed(0);
        Page.Trigger(CoreSystemEvent.Stop);
        ConfirmDialog.Show(
            "跳过确认标题",
            "跳过确认描述",
            isSure =>
            {
                SetPaused(false);
                if (isSure)
                    Out();
            }
        );
    }

    public void AskToLeave()
    {
        if (Get<BattleNews>().IsBeaten && !HasEnded)
            LeaveBeaten();
        else if (IsOnline && !HasEnded)
            AskToLeaveRoom();
        else if (Trial.IsRunning)
            Out();
        else
            ConfirmUnlessDecided("退出确认标题", State[SCORE_COUNTS].Flag ? ScoreIsLost : "本地退出确认描述", Out);
    }

    /// <summary>When only computers fight on in a room, the battle ends with its report, for partners and rivals too.</summary>
    private void LeaveBeaten()
    {
        if (IsMaster && Get<BattleNews>().OnlyComputersFight)
        {
            SetPaused(false);
            Page.Trigger(SingleSystemEvent.FastEnd);
        }
        else
        {
            AskToLeaveRoom();
        }
    }

    private string CostForOthers => Get<BattleNews>().IsBeaten ? "ONLINE_ENDS_FOR_ALL" : "ONLINE_HOST_LEAVES";

    private bool IsLostByClosing()
    {
        if (!State[START_GAME].Flag || IsDecided)
            return false;
        return IsOnline ? EndsForOthers : !IsLesson && !Trial.IsRunning;
    }

    /// <summary>The window's cross was clicked, and the player is about to be asked.</summary>
    private void PrepareToClose()
    {
        if (EndsForOthers)
            _closeGuard.Warning = CostForOthers;
        else
            SetPaused(true);
    }

    private void AskToLeaveRoom()
    {
        if (EndsForOthers)
            ConfirmDialog.Ask("局域网主机退出确认标题", CostForOthers, Forfeit);
        // A beaten player has nothing more to lose. A partner may still win for both.
        else if (Get<BattleNews>().IsBeaten)
            MatchExit();
        else if (IsMaster && !PlayerRoom.IsAlone())
            ConfirmDialog.Ask("局域网主机退出确认标题", "局域网主机退出确认描述", LeaveMatch);
        else
            ConfirmDialog.Ask("联网退出确认标题", "退出确认描述", LeaveMatch);
    }

    /// <summary>Leaves a match that goes on for the others.</summary>
    public void LeaveMatch()
    {
        Get<BattleRoom>().LeaveRoom();
        Out();
    }

    /// <summary>The report follows, for this player too.</summary>
    private void Forfeit()
    {
        SetPaused(false);
        Page.Trigger(SingleSystemEvent.Forfeit);
    }

    /// <summary>Back into the room, ready for the next battle.</summary>
    public void FightAgain()
    {
        PlayerRoom.FightsAgain = true;
        Out();
    }

    /// <summary>The player's own part is over, so there is something to watch again.</summary>
    public void MatchExit()
    {
        Page.Trigger(SingleSystemEvent.LocalStop);
        LeaveMatch();
    }

    /// <summary>The same map against the computer. A team may still be fighting on, so the record is saved first.</summary>
    public void PlayAgain()
    {
        Page.Trigger(SingleSystemEvent.LocalStop);
        Reload();
    }

    public void Out()
    {
        CoverScene();
        Page.Trigger(SystemEvent.JumpScene, Trial.Exit);
    }

    /// <summary>Reloads the scene with the selected map.</summary>
    public void Reload()
    {
        CoverScene();
        Page.Trigger(SystemEvent.ReplaceScene);
    }

    /// <summary>Documents are drawn above the loading cover, so they are hidden first.</summary>
    public void CoverScene()
    {
        BattleOverlay.Hide();
        BattleView.Hide();
        if (IsLesson)
            GuidePanel.Instance.Hide();
        Notify.DismissPersistent();
        GameCenter.single.RecoverySpeed();
        Common.ReadyJump();
    }

    private void ShowGameSetting() =>
        View?.ShowSettingDialog(BattleSettings.Read(Common), Common.SetSetting, Common.SetSetting, Page.RefreshUI);
}
