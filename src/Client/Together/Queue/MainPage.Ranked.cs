namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.view;
using project.game.component;

// The queue for a ranked match, and the trophies that are won there.
public sealed partial class MainPage
{
    private const string DefaultMatchMode = "match";

    private bool _isCheckingVersion;

    private int TotalTrophies => Rank.GetTotalTrophy();

    /// <summary>Copies the player's trophies to wherever the menu shows them.</summary>
    public void PatchTrophyToState()
    {
        state[USER_TROPHY] = TotalTrophies;
        state[USER_TROPHY_RANK] = Rank.GetTotalTrophyRank();
        if (Common.GetUser() is { IsObject: true } user)
        {
            user.With("trophy", TotalTrophies).With("trophyRank", Rank.GetTotalTrophyRank());
            var attribute = GameCoreManager.single.GetRelationGroupId("user", "trophyAll");
            if (attribute > 0 && user["extend"]["data"] is { IsObject: true } data)
                data[$"{attribute}"] = TotalTrophies;
        }
        foreach (var character in state[UNIT_LIST])
            character["trophy"] = Rank.GetCharacterTrophy(character["cId"].Int);
        Page.RefreshUI();
    }

    private void InitRankedEvents()
    {
        Page.Receive(MatchComponent.Message.Status, ShowQueueStatus);
        Page.Receive(MatchComponent.Message.Success, (Json match) => EnterMatch(match));
        Page.Receive(MatchComponent.Message.Failed, LeaveWaitingScreen);
    }

    /// <summary>All players of a match need the same rules, so a forced upgrade blocks matchmaking.</summary>
    private void StartRankedMatch()
    {
        if (_isCheckingVersion)
            return;
        _isCheckingVersion = true;
        var check = AppVersionService.CheckVersion(result =>
        {
            _isCheckingVersion = false;
            // The check itself has told the player of an upgrade.
            if (Page.rootPage == this && result is not { needUpgrade: true, forceUpgrade: true })
                EnterQueue();
        });
        GameCenter.single.StartRoutine(check);
    }

    private void EnterQueue()
    {
        state[MAIN_PAGE] = false;
        Set(MATCH_PAGE, true);
        View?.HideAnnouncement();
        View?.ShowMatchWait(CancelMatchmaking);

        var selected = state[MATCH_MAP_ID].Int;
        var mapId = selected >= 1 ? $"{selected}" : "";
        var mode = GameCoreManager.single.GetMatchMap(selected)?.Mode is { Length: > 0 } own ? own : DefaultMatchMode;
        var playerData = GameSingleManager.single.BuildPlayerData().With("trophy", TotalTrophies);
        LogTools.Process("[Match.Join] mapId=\"{0}\", mode={1}, score={2}", [mapId, mode, TotalTrophies]);
        Match.Join(Auth.UserId, mode, TotalTrophies, mapId, playerData);
    }

    private void ShowQueueStatus()
    {
        var queue = Match.GetState();
        View?.UpdateMatchStatus(
            queue[MatchComponent.STATUS].Int,
            queue[MatchComponent.QUEUE_COUNT].Int,
            queue[MatchComponent.WAIT_TIME].Long
        );
    }

    private void CancelMatchmaking()
    {
        Match.Leave();
        LeaveWaitingScreen();
    }

    private void LeaveWaitingScreen()
    {
        if (!state[MATCH_PAGE].Flag)
            return;
        state[MAIN_PAGE] = true;
        Set(MATCH_PAGE, false);
        View?.HideMatchWait();
        View?.ResumeAnnouncement();
    }

    private void EnterMatch(Json match)
    {
        state[MATCH_PAGE] = false;
        View?.HideMatchWait();
        ChatMessage.ClearAll();
        GameSingleManager.single.SelectMatchInfo(match);
        JumpTo(BattleScene);
    }

    /// <summary>Reloads the trophies, then opens the track. Repeated clicks open it once.</summary>
    private void ShowUnlockTrack() =>
        Rank.LoadTrophy(areFresh =>
        {
            if (!areFresh)
                Toast.Warn("MENU_TROPHIES_OVERDUE");
            Page.Sync(() => View?.ShowUnlock(TotalTrophies, BuildUnlockNodes()));
        });
}
