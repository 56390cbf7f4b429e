namespace project.game.page;

using Game.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.component;

/// <summary>The party on the home screen. Its captain takes it along into rooms and ranked matches.</summary>
public sealed class PartyPanel : MenuPart
{
    [EventKey]
    private const string PARTY_MATCH = "partyMatch",
        PARTY_ROOM = "partyRoom";

    private const string RoomNews = "partyRoom";

    /// <summary>A captain can tell of another room all the time, and each question covers the menu.</summary>
    private const float SecondsBetweenQuestions = 5,
        SecondsAfterRefusal = 60;

    private string _captainsRoom = "";

    /// <summary>Whether this player has yet to be asked into the captain's room, or to be taken there by an invitation.</summary>
    private bool _isQuestionDue,
        _isInvited;

    private float _nextQuestion;

    public PartyPanel(Menu menu)
        : base(menu)
    {
        Page.OnClick(PARTY_MATCH, StartMatch);
        Page.OnClick(PARTY_ROOM, OpenRoom);
        Page.On(TeamComponent.Event.UpdateTeam, (Json _) => Page.RefreshUI());
        Page.On(TeamComponent.Event.UpdateTeamPlayers, (Json _) => Page.RefreshUI());
        Page.On(TeamComponent.Event.Search, (int mapId) => JoinSearch(mapId));
        Page.On(TeamComponent.Event.FollowCaptain, (string roomId) => FollowCaptain(roomId));
        Page.On(TeamComponent.Event.LeaveTeam, ForgetCaptain);
        Page.Receive(SystemMessage.SceneJoinLobby, (bool isCalled) => OnCalled(isCalled));
        // The room's id changes with joining, leaving and being put out, and any of these may come from a server.
        Page.Round(
            RoomNews,
            () =>
            {
                Party.ShowRoom(RoomOfCaptain());
                AskWhenFree();
            }
        );
    }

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
    public void OpenRoom() =>
        Menu.Get<ReturnToBattle>()
            .Before(() =>
            {
                Menu.Main.Network.Use(isLocal: false);
                Menu.Open<RoomListPage>();
                PlayerRoom.Open(Menu.Open<NewRoomPage>);
            });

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

    /// <summary>The game server also refuses a captain who calls too often.</summary>
    private void OnCalled(bool isCalled)
    {
        if (!isCalled)
            Toast.Info(Party.IsAllReady ? "PARTY_NO_SEARCH" : "PARTY_NOT_READY");
    }

    private string RoomOfCaptain() =>
        Party.IsCaptain && PlayerRoom.InRoom() && !PlayerRoom.IsSingle() && !PlayerRoom.IsLocal()
            ? PlayerRoom.GetRoom()[PlayerRoomInfo.Id].Text
            : "";

    /// <summary>The captain's call reaches everybody, the captain too.</summary>
    private void JoinSearch(int mapId)
    {
        if (!Menu.Main.Match.IsMatching && !PlayerRoom.InRoom())
            Menu.Get<RankedQueue>().Join(mapId);
    }

    private void FollowCaptain(string roomId)
    {
        var isInvited = Party.HasJustJoined;
        Party.HasJustJoined = false;
        if (roomId == _captainsRoom && !isInvited)
            return;
        _captainsRoom = roomId;
        Menu.Get<RoomListPage>().StopLooking();
        _isQuestionDue = roomId != "";
        _isInvited = isInvited && IsFree;
    }

    private void ForgetCaptain()
    {
        _captainsRoom = "";
        _isQuestionDue = false;
    }

    /// <summary>
    /// Whoever is busy elsewhere in the menu is asked on coming back. Whoever has left the captain's room, or its battle, is
    /// not asked back.
    /// </summary>
    private void AskWhenFree()
    {
        if (!_isQuestionDue || !IsFree || Stage.Clock.Time < _nextQuestion)
            return;
        _isQuestionDue = false;
        // The way back into a battle that this player's game has left comes first.
        if (MatchTicket.Find() is not null)
            return;
        if (_isInvited)
            Join(_captainsRoom);
        else if (_captainsRoom != PlayerRoom.LastId)
            AskToFollow(IsInOtherRoom ? "PARTY_CAPTAIN_MOVED" : "PARTY_CAPTAIN_IN_ROOM");
    }

    private void AskToFollow(string news)
    {
        _nextQuestion = Stage.Clock.Time + SecondsBetweenQuestions;
        ConfirmDialog.Choose(
            news,
            "PARTY_GO_ALONG",
            "PARTY_STAY",
            "PARTY_GO",
            goes =>
            {
                if (!goes)
                    _nextQuestion = Stage.Clock.Time + SecondsAfterRefusal;
                // The captain may have left it since, or changed to another one.
                if (goes && _captainsRoom == "")
                    Toast.Info("room_not_found");
                else if (goes && !(PlayerRoom.InRoom() && PlayerRoom.LastId == _captainsRoom))
                    Join(_captainsRoom);
            }
        );
    }

    private void Join(string roomId)
    {
        Toast.Info("PARTY_FOLLOWS");
        if (PlayerRoom.InRoom())
            PlayerRoom.Leave();
        Menu.Get<RoomListPage>().JoinOnServer(roomId);
    }
}
