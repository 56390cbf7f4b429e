namespace project.core.component;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using project.core.define;

// The lists of friends and of requests. They come with the list of followed authors.
public sealed partial class FriendComponent
{
    [StateKey]
    private const string FRIEND_LIST = "friendList",
        APPLY_LIST = "applyList",
        ASKED_LIST = "askedList",
        IS_LOADED = "isLoaded",
        IS_OFFLINE = "isOffline",
        ONLINE = "online",
        FREE = "free",
        PARTY_UNREAD = "partyUnread",
        UNREAD = "unread",
        NEWS = "news";

    private int _lastRequest;

    /// <summary>Other players whom chats and parties name.</summary>
    public PlayerRecords Players { get; } = new();

    /// <summary>Who has written something that the player has not read; null for nobody.</summary>
    public string? FirstWithNews =>
        State[FRIEND_LIST].FirstOrDefault(friend => friend[UNREAD].Int > 0)?[OtherUser.UserId].Text;

    /// <summary>Logs in at the game server, unless that has been done. Only the friends page shows a failure.</summary>
    public void Connect()
    {
        if (!Auth.IsLogin())
            return;
        Load();
        if (!_isJoining)
        {
            _isJoining = true;
            Project.JoinGameServer(OnJoined);
        }
    }

    /// <summary>
    /// For a link that has broken for good, and lists that could not be fetched. A machine that has lost the login to another
    /// one does not take it back by itself.
    /// </summary>
    public void ConnectAgain()
    {
        if (!Kiv.Halvex.Client.Connected && !AuthConnect.IsElsewhere)
            Connect();
        else if (State[IS_OFFLINE].Flag)
            Load();
    }

    /// <summary>Fetches both lists. The friends who are online come first.</summary>
    public void Load()
    {
        if (!Auth.IsLogin())
            return;
        var request = ++_lastRequest;
        Follow.List(
            page: 1,
            size: 1,
            (answer, error) =>
            {
                if (request != _lastRequest)
                    return;
                if (error == "")
                    Show(answer);
                else
                    ShowOffline(true);
            }
        );
    }

    /// <summary>The player has logged out.</summary>
    public void Forget()
    {
        _lastRequest++;
        State.Remove(IS_LOADED);
        foreach (var list in (string[])[FRIEND_LIST, APPLY_LIST, ASKED_LIST])
            State[list] = Json.List();
        foreach (var count in (string[])[ONLINE, FREE, PARTY_UNREAD, NEWS])
            State[count] = 0;
    }

    private void OnJoined(bool success)
    {
        _isJoining = false;
        ShowOffline(!success);
        if (!success)
            return;
        Load();
        Page.Trigger(SystemEvent.TeamRefresh);
    }

    private void ShowOffline(bool isOffline)
    {
        State[IS_OFFLINE] = isOffline;
        Page.RefreshUI();
    }

    private void Show(Json answer)
    {
        var friends = answer["friends"]
            .OrderByDescending(friend => friend["status"][OtherStatus.Online].Flag)
            .ThenBy(friend => friend[OtherUser.NickName].Text, StringComparer.CurrentCultureIgnoreCase)
            .ToList();
        friends.ForEach(Players.Keep);
        var applications = answer["applications"].IsList ? answer["applications"] : Json.List();
        var asked = answer["asked"].IsList ? answer["asked"] : Json.List();
        if (State[IS_LOADED].Flag)
        {
            Announce("FRIEND_WANTS_YOU", applications, since: State[APPLY_LIST]);
            Announce("FRIEND_IS_NEW", friends, since: State[FRIEND_LIST]);
            Announce("好友申请消息", asked, since: State[ASKED_LIST]);
        }
        State[FRIEND_LIST] = Json.List(friends);
        State[APPLY_LIST] = applications;
        State[ASKED_LIST] = asked;
        State[ONLINE] = friends.Count(friend => friend["status"][OtherStatus.Online].Flag);
        foreach (var friend in friends)
            friend[FREE] = IsFree(friend);
        State[FREE] = friends.Count(friend => friend[FREE].Flag);
        State[IS_LOADED] = true;
        if (Kiv.Halvex.Client.Connected)
            State[IS_OFFLINE] = false;

        SetBadge(GuideComponent.RequestsBadge, State[APPLY_LIST].Count);
        State[PARTY_UNREAD] = answer[PARTY_UNREAD].Int;
        foreach (var friend in friends)
            SetBadge($"message-friend-{friend[OtherUser.ConnectId].Text}", friend[UNREAD].Int);
        State[NEWS] = State[APPLY_LIST].Count + State[PARTY_UNREAD].Int + friends.Sum(friend => friend[UNREAD].Int);
        Page.Send(ChatComponent.Message.FriendList, State[FRIEND_LIST]);
        Page.RefreshUI();
    }

    /// <summary>Whether a room can invite this friend. A captain can call the own party's members again.</summary>
    private static bool IsFree(Json friend)
    {
        var status = friend["status"];
        var isFollower =
            TeamConnect.Listener.player is { Master: true }
            && TeamConnect.Get(friend[OtherUser.UserId].Text) is not null;
        return status[OtherStatus.Online].Flag
            && !status[OtherStatus.RoomStatus].Flag
            && (isFollower || !status[OtherStatus.TeamStatus].Flag);
    }

    /// <summary>Names whoever is new in the list, wherever the player is.</summary>
    private void Announce(string text, IEnumerable<Json> players, Json since)
    {
        var known = since.Select(player => player[OtherUser.UserId].Text).ToHashSet();
        foreach (var player in players.Where(player => !known.Contains(player[OtherUser.UserId].Text)))
            _common.Arrivals.Tell(text, player[OtherUser.NickName].Text);
    }

    private void SetBadge(string key, int count) =>
        Page.Send(GuideComponent.Message.Set, Json.Object().With("key", key).With("value", count));
}
