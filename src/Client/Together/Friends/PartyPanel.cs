namespace project.game.page;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using Kiv.Halvex.Logic;
using project.core.component;
using project.core.view;
using project.game.component;

/// <summary>The party on the home screen. Its captain takes it along into rooms and ranked matches.</summary>
public sealed class PartyPanel : MenuPart
{
    [EventKey]
    private const string PARTY_MATCH = "partyMatch",
        PARTY_ROOM = "partyRoom";

    private const string ArrivalsRound = "arrivals";

    /// <summary>A captain can tell of another room all the time, and each question covers the menu.</summary>
    private const float SecondsBetweenQuestions = 5,
        SecondsAfterRefusal = 60;

    private DecisionDialog? _invitation,
        _call;
    private float _nextQuestion;

    public PartyPanel(Menu menu)
        : base(menu)
    {
        Page.OnClick(PARTY_MATCH, StartMatch);
        Page.OnClick(PARTY_ROOM, OpenRoom);
        Page.On(TeamComponent.Event.UpdateTeam, (Json _) => Page.RefreshUI());
        Page.On(TeamComponent.Event.UpdateTeamPlayers, (Json _) => Page.RefreshUI());
        Page.On(TeamComponent.Event.Search, (int mapId) => JoinSearch(mapId));
        Page.On(TeamComponent.Event.Joined, (string roomId) => GoToParty(roomId));
        Page.Receive(SystemMessage.SceneJoinLobby, (bool isCalled) => OnCalled(isCalled));
        Page.Round(
            ArrivalsRound,
            () =>
            {
                // The room's id changes with joining, leaving and being put out, and any of these may come from a server.
                Party.ShowRoom();
                AskToJoin();
                AskToFollow();
            }
        );
    }

    private Arrivals Arrivals => Common.Arrivals;
    private TeamComponent Party => Menu.Main.Party;
    private bool IsInOtherRoom => Menu.Top is RoomPage && !PlayerRoom.IsSingle() && !PlayerRoom.IsLocal();
    private bool IsFree => Menu.Top is null or FriendsPage or RoomListPage || IsInOtherRoom;

    /// <summary>The captain's way into the queue. False for a player without a party, who goes alone.</summary>
    public bool Call(int mapId)
    {
        if (Party.IsSolo)
            return false;
        if (!Party.IsCaptain)
            Toast.Info("PARTY_CAPTAIN_STARTS");
        else if (!Party.IsAllReady)
            Toast.Info("PARTY_NOT_READY");
        else
            Party.Search(mapId);
        return true;
    }

    /// <summary>The captain chooses the map at once. The others are asked along when the room is there.</summary>
    public void OpenRoom()
    {
        Menu.Main.Network.Use(isLocal: false);
        Menu.Open<RoomListPage>();
        PlayerRoom.Open(Menu.Open<NewRoomPage>);
    }

    /// <summary>In the smallest mode whose sides have room for the party. The queue says what to do without any.</summary>
    private void StartMatch()
    {
        var modes = GameCoreManager.single.GetMatchMapList().Where(mode => mode.SideSize >= Party.Size);
        Menu.Get<RankedQueue>().CheckAndJoin(modes.MinBy(mode => mode.SideSize)?.Id ?? 0);
    }

    /// <summary>
    /// Until the player is ready again, the captain can call nobody away from the report of the match that begins now, nor back into the
    /// queue that the player has left.
    /// </summary>
    public void StandDown()
    {
        if (!Party.IsCaptain)
            Party.Ready(false);
    }

    protected internal override void OnJump(string scene) => StandDown();

    /// <summary>The game server also refuses a captain who calls too often.</summary>
    private void OnCalled(bool isCalled)
    {
        if (!isCalled)
            Toast.Info(Party.IsAllReady ? "PARTY_NO_SEARCH" : "PARTY_NOT_READY");
    }

    /// <summary>The captain's call reaches everybody, the captain too.</summary>
    private void JoinSearch(int mapId)
    {
        if (!Menu.Main.Match.IsMatching && !PlayerRoom.InRoom())
            Menu.Get<RankedQueue>().Join(mapId);
    }

    private void AskToJoin()
    {
        if (Arrivals.Invitation is not { } invitation || _invitation is { Panel: not null } || Common.IsCovered)
            return;
        // Whoever went into a party's room would give up the seat in the battle.
        if (Menu.Get<ReturnToBattle>().IsAsking)
            return;
        _invitation = new("组队邀请标题", "PARTY_DECLINE", "PARTY_JOIN", Answer);
        var purpose = invitation.Room == "" ? "组队邀请描述" : "PARTY_INVITES_TO_ROOM";
        PlayerDialog.AddFace(_invitation.Body, invitation.Inviter, new GameLabel(purpose));
        _invitation.ShowDialog();
    }

    private void Answer(bool isAccepted)
    {
        // The player has logged out meanwhile.
        if (Arrivals.Invitation is not { } invitation)
            return;
        Arrivals.AnswerInvitation();
        if (isAccepted)
            Party.Join(invitation);
        else
            SceneConnect.DeclineTeam(invitation.Party, invitation.InviterId);
    }

    /// <summary>Whoever has said yes goes there from everywhere in the menu.</summary>
    private void GoToParty(string roomId)
    {
        if (roomId != "")
        {
            Join(roomId);
            return;
        }
        MakeWay();
        if (Menu.Top is not (null or RoomPage))
            Menu.Open<FriendsPage>();
    }

    private void MakeWay()
    {
        if (Menu.IsOpen<RankedQueue>())
            Menu.Get<RankedQueue>().Cancel();
        Menu.CloseAbove();
    }

    /// <summary>
    /// Whoever is busy elsewhere in the menu is asked on coming back. Whoever has left the captain's room, or its battle, is
    /// not asked back.
    /// </summary>
    private void AskToFollow()
    {
        if (!Arrivals.IsCalled || !IsFree || Common.IsCovered || Stage.Clock.Time < _nextQuestion)
            return;
        Arrivals.AnswerCall();
        // The way back into a battle that this player's game has left comes first.
        if (Arrivals.CaptainsRoom == PlayerRoom.LastId || MatchTicket.Find() is not null)
            return;
        _nextQuestion = Stage.Clock.Time + SecondsBetweenQuestions;
        _call?.Hide();
        var title = IsInOtherRoom ? "PARTY_CAPTAIN_MOVED" : "PARTY_CAPTAIN_IN_ROOM";
        _call = new(title, "PARTY_STAY", "PARTY_GO", FollowCaptain) { Text = "PARTY_GO_ALONG" };
        _call.ShowDialog();
    }

    private void FollowCaptain(bool goes)
    {
        if (!goes)
            _nextQuestion = Stage.Clock.Time + SecondsAfterRefusal;
        // The captain may have left it since, or changed to another one.
        else if (Arrivals.CaptainsRoom == "")
            Toast.Info("room_not_found");
        else
            Join(Arrivals.CaptainsRoom);
    }

    private void Join(string roomId)
    {
        if (PlayerRoom.InRoom() && PlayerRoom.LastId == roomId)
            return;
        Toast.Info("PARTY_FOLLOWS");
        MakeWay();
        if (PlayerRoom.InRoom())
            PlayerRoom.Leave();
        Menu.Get<RoomListPage>().JoinOnServer(roomId);
    }
}
