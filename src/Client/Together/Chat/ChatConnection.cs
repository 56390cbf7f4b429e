namespace project.core.component;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using project.game.component;

/// <summary>
/// Answers the requests of <see cref="ChatComponent"/> with the centre's chat topics, one for each channel. The centre keeps
/// no lines, so a player gets only what is said while the channel is connected.
/// </summary>
public sealed class ChatConnection : NodeComponent
{
    private readonly BasePage _page;

    /// <summary>The channels that the player is reading. A line in any other counts as unread.</summary>
    private readonly HashSet<string> _open = [];

    public ChatConnection(BasePage page)
    {
        _page = page;
        page.RegisterComponent(this, Json.Object());
    }

    public string GetKey() => "chatConnection";

    public void OnInit()
    {
        _page.On(SystemEvent.ConnectChat, (string channel) => ChatService.Subscribe(channel));
        _page.On(SystemEvent.ConnectOpenChat, (string channel) => Open(channel));
        _page.On(SystemEvent.OpenChat, (string channel) => Open(channel));
        _page.On(SystemEvent.CloseChat, (string channel) => _open.Remove(channel));
        _page.On(SystemEvent.LeaveChat, (string channel) => Leave(channel));
        _page.On(SystemEvent.ResetChat, _open.Clear);
        _page.On(SystemEvent.SendChat, (Json line) => ChatService.Publish(line["channel"].Text, line["content"].Text));
        // The centre does not know who wrote last, so friends keep their order.
        _page.On(SystemEvent.GetUpdateFriendChat, () => _page.Send(SystemMessage.UpdateFriendChat, Json.List()));
        ChatService.Listener.OnPublish += OnPublish;
    }

    public void OnDestroy()
    {
        ChatService.Listener.OnPublish -= OnPublish;
        ChatService.Leave();
    }

    /// <summary>The centre knows the player by the token of the room service, so chat uses that connection.</summary>
    public void Connect(NetworkComponent network) =>
        network.Open(
            () =>
            {
                ChatService.Join();
                _page.Send(SystemMessage.ConnectChat);
            },
            showLoading: false
        );

    private void Open(string channel)
    {
        ChatService.Subscribe(channel);
        _open.Add(channel);
    }

    private void Leave(string channel)
    {
        ChatService.UnSubscribe(channel);
        _open.Remove(channel);
    }

    /// <summary>On the receive thread.</summary>
    private void OnPublish(string channel, string content, string senderId) =>
        _page.Sync(() => Deliver(channel, content, senderId));

    private void Deliver(string channel, string content, string senderId)
    {
        var isSelf = senderId == Auth.UserId;
        var line = Json.Object()
            .With("channel", channel)
            .With("content", content)
            .With("isSelf", isSelf)
            .With("user", Json.Object().With("userId", senderId));
        _page.Send(SystemMessage.ReceiveChat, line);
        if (!isSelf && !_open.Contains(channel))
            _page.Send(SystemMessage.UnReadNumberChat, Json.Object().With("channel", channel.Replace(':', ',')));
    }
}
