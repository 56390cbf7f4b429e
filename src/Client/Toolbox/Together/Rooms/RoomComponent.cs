/*
 * Takes a player or team from the lobby into a room and reports when the game can start. Join
 * stores the callback and the waiting time and asks for the lobby; the messages subscribed to in
 * OnInit drive the rest. Lobby messages show or hide the panel, a found room gets a list of empty
 * slots, and joining players fill them until their count reaches people. SetTeamPeople must come
 * before Join, which compares the two numbers. The panel's state is shared with the page.
 */
namespace project.game.component;

using Hexmarch;
using Kiv;
using Kiv.Halvex.Logic;
using project.core.view;

/// <summary>
/// The waiting panel of a lobby on the game server. It calls back when the room that the lobby has found is full. Its key
/// and its messages are those of <see cref="PlayerRoomComponent"/>, so a page can have only one of the two.
/// </summary>
public sealed class RoomComponent : NodeComponent
{
    public const string COMPONENT_KEY = "room";

    [EventKey]
    public const string CANCEL_ONLINE = "cancelOnline";

    [StateKey]
    private const string LIST = "list",
        TOTAL_PEOPLE = "totalPeople",
        PEOPLE = "people",
        WAIT_SHOW = "waitShow",
        TIME = "time",
        USER_ID = "User_id";

    private const int totalPeople = 2;

    /// <summary>After this time the displayed player count rises from one to two.</summary>
    private const float SecondPlayerDelay = 5;

    private readonly BasePage _page;
    private readonly Json _state = Json.Object().With(TOTAL_PEOPLE, totalPeople).With(LIST, Json.List());
    /// <summary>
    /// How many players make the room full. The team message sets it first, then the number of the
    /// found room replaces it.
    /// </summary>
    private int people = 1;
    private int startPeople = 1;
    private int waitTime;

    /// <summary>The player's own team does not fill the room.</summary>
    private bool online;
    /// <summary>
    /// Set when the lobby is joined and cleared when it is left; a timeout counts only in between,
    /// and only if online is set.
    /// </summary>
    private bool waiting;
    private Action<int>? joinCb;

    public RoomComponent(BasePage page)
    {
        _page = page;
        page.RegisterComponent(this, _state);
    }

    /// <summary>
    /// Looked up at each use because OnRoomFound puts a new list into the state; a stored reference
    /// would still point to the old one.
    /// </summary>
    private Json Slots => _state[LIST];

    public static void RegisterRefData() => PageKeys.Declare(typeof(RoomComponent), COMPONENT_KEY);

    public string GetKey() => COMPONENT_KEY;

    public void OnInit()
    {
        _page.Receive(SystemMessage.TeamJoinLobby, (int count) => OnTeamInLobby(count));
        _page.Receive(SystemMessage.TeamLeaveLobby, OnLobbyLeft);
        _page.Receive(SystemMessage.SceneJoinLobby, (bool success) => OnInLobby(success));
        _page.Receive(SystemMessage.SceneLeaveLobby, (bool _) => OnLobbyLeft());
        _page.Receive(SystemMessage.SceneJoinRoom, (Json room) => OnRoomFound(room));
        // The same message comes with two kinds of content: a bool seats the player himself, a
        // Json seats the member it describes.
        _page.Receive(SystemMessage.RoomJoinPlayer, (bool first) => SeatSelf(first));
        _page.Receive(SystemMessage.RoomJoinPlayer, (Json member) => SeatMember(member));
        _page.Receive(SystemMessage.RoomLeavePlayer, (Json member) => FreeSeats(member));
        _page.OnEvent(CANCEL_ONLINE, UIEvent.Close, () => GiveUp("关闭房间"));
        _page.OnEvent(
            CANCEL_ONLINE,
            UIEvent.TimeOut,
            () =>
            {
                if (waiting && online)
                    GiveUp("房间超时");
            }
        );
    }

    public void OnDestroy() { }

    public void SetTeamPeople(int num) => startPeople = num;

    /// <param name="time">The countdown, in seconds.</param>
    /// <param name="cb">Gets the number of players when the room is full.</param>
    public void Join(int people, string map, int time, Action<int>? cb)
    {
        // One player who joins for two is online; a team of two that joins for two is not, so
        // OnInLobby shows it no panel and a timeout does nothing. The parameter hides the field
        // people, which stays as it was.
        online = people == totalPeople && people != startPeople;
        joinCb = cb;
        waitTime = time;
        var lobby = Json.Object().With("namespace", ZoneLatencyService.BestNamespace).With("mode", map);
        _page.Trigger(SystemEvent.SceneJoinLobby, lobby.With("lobby", map).With(PEOPLE, people));
    }

    /// <summary>
    /// The countdown ends at the current time plus the waitTime from Join. The delayed step to two
    /// changes only the displayed number, not the field people that decides when the room is full.
    /// </summary>
    public void ShowWait(int p)
    {
        _state[WAIT_SHOW] = true;
        _state[TIME] = DateTools.GetNowTime() + waitTime;
        ShowPeople(p);
        if (p == 1)
            GameCenter.single.WaitSeconds(SecondPlayerDelay, () => ShowPeople(2));
    }

    public void CancelWait()
    {
        _state[WAIT_SHOW] = false;
        _page.RefreshChildUI(this);
    }

    private void ShowPeople(int count)
    {
        _state[PEOPLE] = count;
        _page.RefreshChildUI(this);
    }

    private void OnTeamInLobby(int count)
    {
        LogTools.Action("Team join lobby: " + count);
        waiting = true;
        people = count;
        ShowWait(count);
    }

    private void OnInLobby(bool success)
    {
        LogTools.Action("SceneJoinLobby");
        waiting = success;
        if (success && online)
            ShowWait(startPeople);
    }

    private void OnLobbyLeft()
    {
        online = false;
        waiting = false;
        CancelWait();
    }

    /// <summary>
    /// This only asks to leave. The flags and the panel are reset in OnLobbyLeft, when the message
    /// about leaving arrives.
    /// </summary>
    private void GiveUp(string toast)
    {
        LogTools.Action("CANCEL_ONLINE");
        _page.Trigger(SystemEvent.SceneLeaveLobby, startPeople > 1);
        _page.Trigger(SystemEvent.CenterDisconnect);
        Toast.Info(toast);
    }

    private void OnRoomFound(Json room)
    {
        LogTools.Action("SceneJoinRoom");
        people = room["number"].Int;
        // The number comes from a server.
        var seats = Enumerable.Range(0, Math.Clamp(people, 0, byte.MaxValue));
        // A slot is free as long as it has no user id. The slots must exist before the join
        // request below, since Seat fills them when the answers come.
        _state[LIST] = Json.List(seats.Select(_ => Json.Object()));
        _page.Trigger(SystemEvent.RoomJoinPlayer, room["token"].Text);
        if (people == 0)
            _page.Trigger(SystemEvent.ReplaceScene);
    }

    private void SeatSelf(bool first)
    {
        // In a room for two, the first player gets a count of 1 and waits until SeatMember reaches
        // 2. A room for one, or a player who is not first, calls back at once.
        var count = Seat(Json.Object().With(USER_ID, AuthConnect.player.UserId));
        if (count == people || people == 1 || !first)
            joinCb?.Invoke(people);
    }

    private void SeatMember(Json member)
    {
        if (Seat(member) == people)
            joinCb?.Invoke(people);
    }

    /// <summary>Gives the number of taken seats after this one; -1 when there was none left.</summary>
    private int Seat(Json member)
    {
        var free = Slots.ToList().FindIndex(slot => !slot.Has(USER_ID));
        if (free < 0)
            return -1;
        Slots[free] = member;
        var count = Slots.Count(slot => slot.Has(USER_ID));
        LogTools.Info("Room num: {0}, {1}", [count, people]);
        return count;
    }

    /// <summary>
    /// A leaver's slot is emptied, not removed, so the number of slots stays and Seat can give it
    /// away again. The loop goes on after a match and frees every slot with that user id.
    /// </summary>
    private void FreeSeats(Json member)
    {
        for (var index = 0; index < Slots.Count; index++)
        {
            if (Slots[index][USER_ID].Text == member[USER_ID].Text)
                Slots[index] = Json.Object();
        }
    }
}
