namespace project.game.page;

using Game.Defines;
using Game.Managers;
using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using project.core.view;
using project.game.component;

/// <summary>The queue for a ranked match. Its waiting screen takes the place of a page.</summary>
public sealed class RankedQueue : MenuPage
{
    [StateKey]
    private const string MATCH_PAGE = "matchPage";

    /// <summary>The centre reports to everybody in the queue once a second.</summary>
    private const string PlaceCheck = "rankedPlace";
    private const float PlaceIsLostAfter = 3;

    private bool _isCheckingVersion;

    /// <summary>The latest choice; 0 for any.</summary>
    private int _mapId;

    public RankedQueue(Menu menu)
        : base(menu, MATCH_PAGE, eventKey: null)
    {
        Page.Receive(MatchComponent.Message.Status, ShowStatus);
        Page.Receive(MatchComponent.Message.Success, (Json match) => EnterMatch(match));
        Page.Receive(MatchComponent.Message.Failed, Leave);
    }

    private MatchComponent Match => Menu.Main.Match;

    /// <summary>All players of a match need the same rules, so a forced upgrade blocks matchmaking.</summary>
    /// <param name="mapId">0 for any</param>
    public void CheckAndJoin(int mapId) => Menu.Get<PlayerName>().Before(() => CheckVersion(mapId));

    private void CheckVersion(int mapId)
    {
        if (OffersOtherMode(mapId) || Menu.Get<PartyPanel>().Call(mapId))
            return;
        _mapId = mapId;
        // A server that hangs takes its time to answer, and the player may give up meanwhile.
        Open();
        if (_isCheckingVersion)
            return;
        _isCheckingVersion = true;
        var check = AppVersionService.CheckVersion(result =>
        {
            _isCheckingVersion = false;
            if (IsGone || !State[MATCH_PAGE].Flag)
                return;
            // The check itself has told the player of an upgrade.
            if (result is { needUpgrade: true, forceUpgrade: true })
                Leave();
            else
                Join(_mapId);
        });
        GameCenter.single.StartRoutine(check);
    }

    /// <summary>
    /// A party fights on one side or not at all: its members could give each other trophies. The matchmaker refuses it too.
    /// </summary>
    private bool OffersOtherMode(int mapId)
    {
        var party = Menu.Main.Party;
        var modes = GameCoreManager.single.GetMatchMapList().Where(mode => mode.SideSize >= party.Size).ToList();
        if (party.IsSolo || !party.IsCaptain || modes.Exists(mode => mapId == 0 || mode.Id == mapId))
            return false;
        if (modes.Count == 0)
            Choose("PARTY_PLAYS_IN_ROOM", "PARTY_OPEN_ROOM", Menu.Get<PartyPanel>().OpenRoom);
        else
            Choose("PARTY_PLAYS_TEAMS", "PARTY_CHANGE_MODE", () => CheckAndJoin(modes[0].Id));
        return true;

        static void Choose(string text, string yes, Action go) =>
            ConfirmDialog.Choose(
                "PARTY_ON_ONE_SIDE",
                text,
                "BTN_CANCEL",
                yes,
                isChosen =>
                {
                    if (isChosen)
                        go();
                }
            );
    }

    /// <summary>The connection is back. The place in the queue, or the match that was found, may have been given up meanwhile.</summary>
    public void CheckPlace()
    {
        if (Match.IsMatching)
            Page.Every(PlaceCheck, PlaceIsLostAfter, LosePlace);
        else
            Cancel();
    }

    private void LosePlace()
    {
        Cancel();
        Toast.Info("MATCH_PLACE_LOST");
    }

    public void Cancel()
    {
        Menu.Get<PartyPanel>().StandDown();
        Match.Leave();
        Leave();
    }

    protected internal override void OnShow()
    {
        View?.HideAnnouncement();
        View?.ShowMatchWait(Cancel);
    }

    protected internal override void OnHide()
    {
        Page.CancelRound(PlaceCheck);
        View?.HideMatchWait();
        View?.ResumeAnnouncement();
    }

    /// <param name="mapId">0 for any</param>
    public void Join(int mapId)
    {
        Open();
        var map = mapId >= 1 ? $"{mapId}" : "";
        var mode = GameCoreManager.single.GetMatchMap(mapId)?.Mode is { Length: > 0 } own ? own : MapTypes.Match;
        var trophies = Rank.GetTotalTrophy();
        var playerData = GameSingleManager.single.BuildPlayerData().With("trophy", trophies);
        LogTools.Process("[Match.Join] mapId=\"{0}\", mode={1}, score={2}", [map, mode, trophies]);
        Match.Join(Auth.UserId, mode, trophies, map, playerData);
    }

    private void ShowStatus()
    {
        Page.CancelRound(PlaceCheck);
        var queue = Match.GetState();
        View?.UpdateMatchStatus(
            queue[MatchComponent.STATUS].Int,
            queue[MatchComponent.QUEUE_COUNT].Int,
            queue[MatchComponent.WAIT_TIME].Long
        );
    }

    private void EnterMatch(Json match)
    {
        Leave();
        View?.HideAnnouncement();
        ChatMessage.ClearAll();
        GameSingleManager.single.SelectMatchInfo(match);
        Menu.JumpTo(Menu.BattleScene);
    }
}
