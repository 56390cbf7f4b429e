namespace project.game.page;

using Game.Spaces;
using Kiv;
using project.core.component;
using project.core.view;
using project.game.component;
using project.game.request;
using project.game.view;
using static project.game.page.SinglePage;
using BattleView = project.game.view.BattleView;

/// <summary>Pause, speed, the battle's settings, and the ways out.</summary>
public sealed class BattleControls : BattlePart
{
    private const float SpeedStep = 0.5f,
        FastestSpeed = 4;

    internal const string ScoreIsLost = "BATTLE_SCORE_IS_LOST";

    /// <summary>The match or lesson is over, so leaving needs no confirmation.</summary>
    public bool IsDecided => HasEnded || State[Keys.Finish].Flag;

    public BattleControls(SinglePage battle)
        : base(battle)
    {
        Page.OnClick(Keys.Stop, () => SetPaused(true));
        Page.OnEvent(Keys.Stop, UIEvent.Close, () => SetPaused(false));
        Page.OnEvent(Keys.Stop, UIEvent.Show, () => Set(Keys.PausedMapShow, true));
        Page.Receive(SingleSystemMessage.Escape, OnEscape);
        Page.OnClick(Keys.Fast, () => SetSpeed(State[Keys.Speed].Float + SpeedStep));
        Page.OnClick(Keys.Slow, () => SetSpeed(State[Keys.Speed].Float - SpeedStep));
        Page.OnClick(Keys.Normal, () => SetSpeed(1));
        Page.OnClick(Keys.GiveUp, AskToGiveUp);
        Page.OnClick(Keys.Jump, AskToSkip);
        Page.OnClick(Keys.Restart, () => ConfirmUnlessDecided("重新开始确认标题", "重新开始确认描述", Reload));
        Page.OnClick(Keys.Out, AskToLeave);
        Page.OnClick(Keys.Watch, () => Set(Keys.Watching, true));
        // Not "showLog": that is the common component's key, and a handler of it would outlive this scene.
        Page.OnClick(Keys.ShowBattleLog, LogView.Toggle);
        Page.OnClick(Keys.ShowEvent, ShowEvents);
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

    public void SetPaused(bool isPaused)
    {
        // The button may have been pressed before the end, and let go after it. The panel would hide the report.
        if (isPaused && HasEnded)
            return;
        State[Keys.PausedMapShow] = false;
        Set(Keys.StopShow, isPaused);
        BattleOverlay.SetVisible(!isPaused);
        ApplySpeed();
        Page.Trigger(isPaused ? CoreSystemEvent.Stop : CoreSystemEvent.Resume);
    }

    public void SetSpeed(float speed)
    {
        Set(Keys.Speed, Math.Clamp(speed, SpeedStep, FastestSpeed));
        ApplySpeed();
    }

    /// <summary>An online match cannot be paused or sped up: the menu opens and the match continues.</summary>
    public void ApplySpeed()
    {
        // A lesson that ends with a task leaves a battle that nobody has won.
        var isLessonOver = IsLesson && State[Keys.Finish].Flag && !State[Keys.Lingering].Flag;
        if (!IsOnline)
            GameCenter.single.ChangeSpeed(State[Keys.StopShow].Flag || isLessonOver ? 0 : State[Keys.Speed].Float);
    }

    private void AskToGiveUp()
    {
        if (State[Keys.ScoreCounts].Flag)
            ConfirmDialog.Ask("BATTLE_KEEP_SCORE", "BATTLE_KEEP_SCORE_ASK", GiveUp);
        else
            ConfirmDialog.Ask("放弃确认标题", "放弃确认描述", GiveUp);
    }

    /// <summary>Giving up is a command of the match, so its frames have to run.</summary>
    private void GiveUp()
    {
        LogTools.Action("SinglePage GIVE_UP confirmed");
        SetPaused(false);
        PlayerRequest.GiveUp(IgnoreAnswer);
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
            ConfirmUnlessDecided("退出确认标题", State[Keys.ScoreCounts].Flag ? ScoreIsLost : "本地退出确认描述", Out);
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

    /// <summary>The window's cross was clicked, and the player is about to be asked.</summary>
    public void PrepareToClose()
    {
        if (EndsForOthers)
            Battle.CloseGuard.Warning = CostForOthers;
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

    public void ShowGameSetting() =>
        View?.ShowSettingDialog(BattleSettings.Read(Common), Common.SetSetting, Common.SetSetting, Page.RefreshUI);
}
