namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.define;

// The private channels. A friend's channel is named by the connect id in the friend list.
public sealed partial class ChatComponent
{
    [StateKey]
    private const string FRIEND_LIST = "friendList",
        FRIEND_INDEX = "friendIndex",
        FRIEND_KEY = "friendKey",
        PEER = "peer";

    /// <summary>The list is out of date, and is fetched before a friend's chat opens.</summary>
    private bool updateFriend;

    private Json Friends => _state[FRIEND_LIST];

    /// <summary>The connect id of a friend; null for a stranger.</summary>
    public string? GetFriendKey(string userId) =>
        Friends[IndexOfFriend(userId)]["connectId"] is { Exists: true } id ? id.Text : null;

    public void OpenFriend(string connectId)
    {
        _channels[Friend] = $"{Friend}:{connectId}";
        Request(SystemEvent.OpenChat, Friend);
        _state[CHANNEL] = _channels[Friend];
        _page.RefreshChildUI(this);
        _page.Send(GuideComponent.Message.Clear, FriendBadge(connectId));
    }

    /// <summary>Lists the friends, first those that the order names. The friends' tab, if it is open, then shows one.</summary>
    public void RefreshFriend(Json friends, Json order)
    {
        var ids = order.Select(entry => entry["openId"].Text).ToList();
        _state[FRIEND_LIST] = Json.List(friends.OrderBy(PlaceInOrder));
        if (!open || Tab != Friend)
            return;
        var wanted = _state[FRIEND_KEY].Exists ? _state[FRIEND_KEY] : _state[PEER][OtherUser.UserId];
        var index = wanted.Exists ? IndexOfFriend(wanted.Text) : 0;
        _state.Remove(FRIEND_KEY);
        OpenFriendAt(index);
        _page.RefreshChildUI(this);

        int PlaceInOrder(Json friend) => ids.IndexOf(friend["userId"].Text) is >= 0 and var place ? place : ids.Count;
    }

    private static string FriendBadge(string connectId) => $"message-friend-{connectId}";

    private void BindFriends()
    {
        _page.Receive(SystemMessage.UpdateFriendChat, (Json order) => OnFriendOrder(order));
        _page.Receive(Message.ToFriend, (string userId) => GoToFriend(userId));
        _page.Receive(Message.FriendList, (Json friends) => ShowFriends(friends));
        _page.Receive(
            Message.UpdateFriend,
            () =>
            {
                _state.Remove(FRIEND_LIST);
                OnFriendsChanged();
            }
        );
        _page.OnClick(
            SELECT_FRIEND,
            (int index) =>
            {
                CloseTab();
                OpenFriendAt(index);
            }
        );
    }

    private int IndexOfFriend(string userId) => Friends.ToList().FindIndex(friend => friend["userId"].Text == userId);

    private void OpenFriendAt(int index)
    {
        if (!Friends[index].Exists)
            return;
        _state[CHOOSE_TAB] = Friend;
        _state[FRIEND_INDEX] = index;
        _state[PEER] = Friends[index];
        OpenFriend(Friends[index]["connectId"].Text);
    }

    /// <summary>The chat that is open stays open, wherever its friend stands in the list now.</summary>
    private void ShowFriends(Json friends)
    {
        _state[FRIEND_LIST] = friends;
        if (_state[PEER].Exists)
        {
            var index = IndexOfFriend(_state[PEER][OtherUser.UserId].Text);
            _state[FRIEND_INDEX] = index;
            if (index >= 0)
                _state[PEER] = friends[index];
            else
                LeaveClosedChat();
        }
        else if (_state[FRIEND_KEY] is { Exists: true } wanted && IndexOfFriend(wanted.Text) is >= 0 and var found)
        {
            _state.Remove(FRIEND_KEY);
            CloseTab();
            OpenFriendAt(found);
        }
        _page.RefreshChildUI(this);
    }

    private void OpenFriendTab()
    {
        _state[CHANNEL] = "";
        if (updateFriend)
            _page.Trigger(SystemEvent.GetUpdateFriendChat);
        else
            OpenFriendAt(_state[FRIEND_INDEX].Int);
    }

    private void GoToFriend(string userId)
    {
        _state[CHOOSE_TAB] = Friend;
        _state[FRIEND_INDEX] = -1;
        _state[FRIEND_KEY] = userId;
        _channels.Remove(Friend);
        _page.RefreshChildUI(this);
        if (updateFriend)
            _page.Trigger(SystemEvent.GetUpdateFriendChat);
        else if (IndexOfFriend(userId) is >= 0 and var index)
            OpenFriendAt(index);
    }

    private void OnFriendOrder(Json order)
    {
        updateFriend = false;
        if (Friends.Exists)
            RefreshFriend(Friends, order);
    }

    private void OnFriendsChanged()
    {
        if (open && Tab == Friend)
            _page.Trigger(SystemEvent.GetUpdateFriendChat);
        else
            updateFriend = true;
    }
}
