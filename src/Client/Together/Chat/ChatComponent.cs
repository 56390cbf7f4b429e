namespace project.core.component;

using Hexmarch;
using Kiv;
using project.core.define;

/// <summary>A received line.</summary>
public static class ChatInfo
{
    public const string UI_KEY = "ChatInfo";
    public const string UI_LABEL = "聊天信息";

    public static readonly FieldList fields = new();
    public static readonly Field Channel = fields.String("channel", "频道");
    public static readonly Field Content = fields.String("content", "内容");
    public static readonly Field User = fields.Struct("user", "用户信息", OtherUser.fields);
    public static readonly Field Self = fields.Boolean("self", "自己");

    /// <summary>The line before is by the same player, so name and picture need not stand there again.</summary>
    public static readonly Field Follows = fields.Boolean("follows", "连续");
}

/// <summary>
/// The chat panel with its tabs, and the small box for the team or the room. It keeps the lines of every channel and
/// turns unread ones into badges. It reaches the chat service through the page's chat requests and messages only.
/// </summary>
public sealed partial class ChatComponent : NodeComponent
{
    public const string COMPONENT_KEY = "chat";
    public const string TEAM_CHAT = "team_chat",
        ROOM_CHAT = "room_chat",
        MODAL_CHAT = "modal_chat";

    [EventKey]
    public const string SWITCH_CHAT_TAB = "switchChatTab",
        SELECT_FRIEND = "selectFriend",
        SEND_MESSAGE = "sendMessage",
        SEND_MODAL_MESSAGE = "sendModalMessage";

    [StateKey]
    private const string DATA = "data",
        CHOOSE_TAB = "chooseTab",
        CHANNEL = "channel",
        TEAM_CHANNEL = "teamChannel",
        ROOM_CHANNEL = "roomChannel",
        MODAL_CHANNEL = "modalChannel",
        CONTENT = "content",
        MODAL_CONTENT = "modalContent";

    // The kinds of channel. The first four are the panel's tabs.
    private const string Global = "global",
        Identity = "identity",
        Legion = "legion",
        Friend = "friend",
        Team = "team",
        Room = "room";
    private const string GlobalChannel = "global:public";

    /// <summary>Of a channel; the service keeps a hundred of them.</summary>
    private const int MostLines = 200;

    /// <summary>The tab of the party's channel.</summary>
    public const string PartyTab = Team;

    /// <summary>The state key that names a view's channel, and the view's refresh key.</summary>
    private static readonly (string Channel, string View)[] Views =
    [
        (CHANNEL, COMPONENT_KEY),
        (TEAM_CHANNEL, TEAM_CHAT),
        (ROOM_CHANNEL, ROOM_CHAT),
        (MODAL_CHANNEL, MODAL_CHAT),
    ];

    private readonly BasePage _page;
    private readonly Json _state = Json.Object()
        .With(DATA, Json.Object())
        .With(CHOOSE_TAB, Global)
        .With("globalChannel", GlobalChannel);

    /// <summary>The channel of each kind that the player has one of.</summary>
    private readonly Dictionary<string, string> _channels = new() { [Global] = GlobalChannel };
    private bool connect;
    private bool open;

    public ChatComponent(BasePage page)
    {
        _page = page;
        page.RegisterComponent(this, _state);
    }

    private string Tab => _state[CHOOSE_TAB].Text;

    public static void RegisterRefData()
    {
        PageKeys.Declare(typeof(ChatComponent), COMPONENT_KEY);
        foreach (var view in (string[])[TEAM_CHAT, ROOM_CHAT, MODAL_CHAT])
            RefData.AddRef("refreshKey", view, "");
        Define.AddRef(ChatInfo.UI_KEY, ChatInfo.UI_LABEL, ChatInfo.fields);
    }

    public string GetKey() => COMPONENT_KEY;

    public void OnInit()
    {
        _page.Receive(SystemMessage.ConnectChat, () => Connect(isFirst: true));
        _page.Receive(SystemMessage.ReconnectChat, () => Connect(isFirst: false));
        _page.Receive(SystemMessage.ConnectChatSuccess, (Json unread) => SetUnread(unread));
        _page.Receive(SystemMessage.UnReadNumberChat, (Json unread) => AddUnread(unread));
        _page.Receive(SystemMessage.ReceiveChat, (Json line) => AddLine(line));
        _page.Receive(Message.Restart, (string channel) => Restart(channel));
        _page.Receive(Message.Refused, (string text) => GiveBack(text));
        _page.Receive(Message.Open, OpenPanel);
        _page.Receive(Message.Close, ClosePanel);
        _page.Receive(Message.OpenModal, OpenModal);
        _page.Receive(Message.JoinTeam, (string key) => JoinBox(Team, key, TEAM_CHANNEL));
        _page.Receive(Message.JoinRoom, (string key) => JoinBox(Room, key, ROOM_CHANNEL));
        _page.Receive(Message.JoinLegion, (string key) => JoinTab(Legion, key));
        _page.Receive(Message.JoinIdentity, (string key) => JoinTab(Identity, key));
        _page.Receive(Message.LeaveTeam, LeaveTeam);
        _page.Receive(Message.LeaveRoom, () => Request(SystemEvent.LeaveChat, Room));
        _page.Receive(Message.LeaveLegion, () => Request(SystemEvent.LeaveChat, Legion));
        _page.OnClick(SWITCH_CHAT_TAB, (string tab) => SwitchTab(tab));
        BindInput(SEND_MESSAGE, CHANNEL, CONTENT, COMPONENT_KEY);
        BindInput(SEND_MODAL_MESSAGE, MODAL_CHANNEL, MODAL_CONTENT, MODAL_CHAT);
        BindFriends();
    }

    public void OnDestroy()
    {
        _page.Trigger(SystemEvent.ResetChat);
        Request(SystemEvent.LeaveChat, Global, Identity, Team, Room);
    }

    /// <summary>The service names a channel "kind" or "friend,ID" here. Null for a kind without a badge.</summary>
    private static string? BadgeOf(Json unread) =>
        unread[CHANNEL].Text.Split(',') switch
        {
            [(Global or Identity or Legion) and var kind, ..] => $"message-{kind}",
            [Friend, var id, ..] => FriendBadge(id),
            _ => null,
        };

    /// <summary>Raises the request for the channel of each kind, if the player has one.</summary>
    private void Request(SystemValue request, params string[] kinds)
    {
        foreach (var kind in kinds.Where(_channels.ContainsKey))
            _page.Trigger(request, _channels[kind]);
    }

    private void Connect(bool isFirst)
    {
        if (History.CurrentScene != "Main")
            return;
        if (isFirst)
        {
            connect = true;
            // The player may have chosen another tab while the connection was on its way.
            _state[CHANNEL] = _channels.GetValueOrDefault(Tab, GlobalChannel);
        }
        Request(SystemEvent.ConnectChat, Global, Identity, Legion);
        _page.Trigger(SystemEvent.GetUpdateFriendChat);
    }

    private void SetUnread(Json unread)
    {
        if (BadgeOf(unread) is { } badge)
            _page.Send(GuideComponent.Message.Set, Json.Object().With("key", badge).With("value", unread["number"]));
    }

    private void AddUnread(Json unread)
    {
        if (BadgeOf(unread) is not { } badge)
            return;
        _page.Send(GuideComponent.Message.Add, badge);
        if (unread[CHANNEL].Text.StartsWith(Friend, StringComparison.Ordinal))
            OnFriendsChanged();
    }

    private void AddLine(Json received)
    {
        var channel = received[CHANNEL].Text;
        var lines = _state[DATA].ListAt(channel);
        var writer = received["user"][OtherUser.UserId];
        var line = Json.Object()
            .With(ChatInfo.Channel, channel)
            .With(ChatInfo.Content, received[CONTENT])
            .With(ChatInfo.Self, received["isSelf"].Flag)
            .With(ChatInfo.User, received["user"])
            .With(
                ChatInfo.Follows,
                writer.Exists && lines.LastOrDefault()?[ChatInfo.User][OtherUser.UserId].Text == writer.Text
            );
        lines.Add(line);
        if (lines.Count > MostLines)
            lines.RemoveAt(0);
        RefreshViewsOf(channel);
    }

    /// <summary>The service sends its kept lines again, and these must not stand there twice.</summary>
    private void Restart(string channel)
    {
        _state[DATA][channel] = Json.List();
        RefreshViewsOf(channel);
    }

    /// <summary>Into the field, unless the player has written on.</summary>
    private void GiveBack(string text)
    {
        if (_state[CONTENT].Text != "")
            return;
        _state[CONTENT] = text;
        _page.RefreshChildUI(this);
    }

    private void RefreshViewsOf(string channel)
    {
        foreach (var shown in Views.Where(view => _state[view.Channel].Text == channel))
            _page.RefreshChildUI(shown.View);
    }

    private void OpenPanel()
    {
        open = true;
        OpenTab();
    }

    private void ClosePanel()
    {
        open = false;
        CloseTab();
    }

    private void OpenTab()
    {
        Request(SystemEvent.OpenChat, Tab);
        if (Tab != Friend)
            _page.Send(GuideComponent.Message.Clear, $"message-{Tab}");
    }

    /// <summary>The global channel stays open.</summary>
    private void CloseTab()
    {
        if (Tab != Global)
            Request(SystemEvent.CloseChat, Tab);
    }

    private void SwitchTab(string tab)
    {
        CloseTab();
        _state[CHOOSE_TAB] = tab;
        _state.Remove(PEER);
        if (tab == Friend)
        {
            OpenFriendTab();
        }
        else
        {
            OpenTab();
            _state[CHANNEL] = _channels.GetValueOrDefault(tab, "");
        }
        _page.RefreshChildUI(this);
    }

    private void LeaveTeam()
    {
        Request(SystemEvent.LeaveChat, Team);
        _channels.Remove(Team);
        _state.Remove(TEAM_CHANNEL);
        if (Tab == Team)
            LeaveClosedChat();
    }

    /// <summary>What the player was writing there is not for everybody.</summary>
    private void LeaveClosedChat()
    {
        _state[CONTENT] = "";
        SwitchTab(Global);
    }

    private void OpenModal()
    {
        if ((_channels.GetValueOrDefault(Room) ?? _channels.GetValueOrDefault(Team)) is { } channel)
            _state[MODAL_CHANNEL] = channel;
        _page.RefreshChildUI(MODAL_CHAT);
    }

    private void JoinBox(string kind, string key, string stateKey)
    {
        _channels[kind] = $"{kind}:{key}";
        _state[stateKey] = _channels[kind];
        Request(SystemEvent.ConnectOpenChat, kind);
    }

    private void JoinTab(string kind, string key)
    {
        _channels[kind] = $"{kind}:{key}";
        if (connect)
            Request(SystemEvent.ConnectChat, kind);
    }

    private void BindInput(string eventKey, string channelKey, string contentKey, string view)
    {
        _page.OnChange(eventKey, (string text) => Write(text));
        _page.OnClick(
            eventKey,
            () =>
            {
                var message = Json.Object()
                    .With(CHANNEL, _state[channelKey].Text)
                    .With(CONTENT, _state[contentKey].Text);
                Write("");
                _page.Trigger(SystemEvent.SendChat, message);
                LogTools.Action("SendMessage: {0}", [message]);
            }
        );

        void Write(string text)
        {
            _state[contentKey] = text;
            _page.RefreshChildUI(view);
        }
    }
}
