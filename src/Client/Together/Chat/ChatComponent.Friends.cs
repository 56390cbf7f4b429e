namespace project.core.component;

using Hexmarch;
using Kiv;

// The private channels. A friend's channel is named by the connect id in the friend list.
public sealed partial class ChatComponent
{
    private const string FRIEND_LIST = "friendList",
        FRIEND_INDEX = "friendIndex",
        FRIEND_KEY = "friendKey";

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

    /// <summary>Lists the friends, first those that the order names. An open panel then shows one of them.</summary>
    public void RefreshFriend(Json friends, Json order)
    {
        var ids = order.Select(entry => entry["openId"].Text).ToList();
        _state[FRIEND_LIST] = Json.List(friends.OrderBy(PlaceInOrder));
        if (!open)
            return;
        var index = _state[FRIEND_KEY].Exists ? IndexOfFriend(_state[FRIEND_KEY].Text) : 0;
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
                Request(SystemEvent.CloseChat, Friend);
                OpenFriendAt(index);
            }
        );
    }

    private int IndexOfFriend(string userId) => Friends.ToList().FindIndex(friend => friend["userId"].Text == userId);

    private void OpenFriendAt(int index)
    {
        if (!Friends[index].Exists)
            return;
        _state[FRIEND_INDEX] = index;
        OpenFriend(Friends[index]["connectId"].Text);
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
        else if (GetFriendKey(userId) is { } connectId)
            OpenFriend(connectId);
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
