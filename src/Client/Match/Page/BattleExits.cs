namespace project.game.page;

using Game.Spaces;
using global::Core.Defines;
using Kiv;
using project.core.view;
using project.game.request;
using BattleView = project.game.view.BattleView;

/// <summary>The ways out of a battle, and what the player is asked before one is lost.</summary>
public sealed class BattleExits : BattlePart
{
    [EventKey]
    private const string OUT = "out",
        RESTART = "restart",
        JUMP = "jump",
        GIVE_UP = "giveUp";

    /// <summary>Whoever gives up an endless map keeps the score, and whoever leaves it loses it.</summary>
    [StateKey]
    private const string SCORE_COUNTS = "scoreCounts";

    private const string ScoreIsLost = "BATTLE_SCORE_IS_LOST";

    private readonly CloseGuard _closeGuard;

    public BattleExits(SinglePage battle)
        : base(battle)
    {
        _closeGuard = new(IsLostByClosing)
        {
            Title = "离开确认标题",
            Warning = "BATTLE_QUIT_LOSES",
            BeforeAsking = PrepareToClose,
        };
        Page.OnClick(OUT, AskToLeave);
        Page.OnClick(GIVE_UP, AskToGiveUp);
        Page.OnClick(JUMP, AskToSkip);
        Page.OnClick(RESTART, () => ConfirmUnlessDecided("重新开始确认标题", "重新开始确认描述", Reload));
    }

    /// <summary>The match or lesson is over, so leaving needs no confirmation.</summary>
    public bool IsDecided => HasEnded || State[FINISH].Flag;

    /// <summary>The battle runs on this computer for others too, who are still fighting.</summary>
    public bool EndsForOthers =>
        IsOnline && IsMaster && PlayerRoom.IsLocal() && !PlayerRoom.IsAlone() && !Get<BattleNews>().OnlyComputersFight;

    private string CostForOthers => Get<BattleNews>().IsBeaten ? "ONLINE_ENDS_FOR_ALL" : "ONLINE_HOST_LEAVES";

    protected internal override void OnMatchReady()
    {
        State[SCORE_COUNTS] = Tables.EndType == "score" && Tables.MapType == MapType.Endless;
        if (State[SCORE_COUNTS].Flag)
            _closeGuard.Warning = ScoreIsLost;
    }

    protected internal override void OnDestroy()
    {
        _closeGuard.Dispose();
        BattleOverlay.Hide();
        BattleView.Hide();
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
            Get<BattleControls>().SetPaused(false);
            Page.Trigger(SingleSystemEvent.FastEnd);
        }
        else
        {
            AskToLeaveRoom();
        }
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

    /// <summary>The report follows, for this player too.</summary>
    private void Forfeit()
    {
        Get<BattleControls>().SetPaused(false);
        Page.Trigger(SingleSystemEvent.Forfeit);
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
        Get<BattleControls>().SetPaused(false);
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
                Get<BattleControls>().SetPaused(false);
                if (isSure)
                    Out();
            }
        );
    }

    private void ConfirmUnlessDecided(string titleKey, string descKey, Action onYes) =>
        ConfirmDialog.AskIf(!IsDecided, titleKey, descKey, onYes);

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
            Get<BattleControls>().SetPaused(true);
    }

    /// <summary>Leaves a match that goes on for the others.</summary>
    public void LeaveMatch()
    {
        Get<BattleRoom>().LeaveRoom();
        Out();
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
}
