namespace project.core.component;

using Hexmarch;
using Kiv;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using project.core.view;
using project.game.component;

/// <summary>
/// Answers the requests of <see cref="ChatComponent"/> with the centre's chat topics, one for each channel. It uses the
/// centre only between <see cref="Connect"/> and <see cref="Close"/>. The centre keeps the lines of a channel that the player
/// is not reading, and the list of friends counts them.
/// </summary>
public sealed class ChatConnection : NodeComponent
{
    private const string RepeatRound = "chatRepeat";

    /// <summary>Kept lines follow their announcement at once.</summary>
    private const float KeptLinesArriveWithin = 2;

    /// <summary>Of a message. The field takes no more letters, but not every server refuses them.</summary>
    private const int LongestLine = 200;

    private readonly BasePage _page;
    private readonly FriendComponent _friends;

    /// <summary>By channel. Its lines are shown in order, and not before their writers are known.</summary>
    private readonly Dictionary<string, Queue<Line>> _arrived = [];
    private readonly SentLines _sent = new(ChatService.Publish);
    private bool _isOpen;

    public ChatConnection(BasePage page, FriendComponent friends)
    {
        _page = page;
        _friends = friends;
        page.RegisterComponent(this, Json.Object());
    }

    public string GetKey() => "chatConnection";

    public void OnInit()
    {
        _page.On(SystemEvent.ConnectChat, (string channel) => Subscribe(channel));
        _page.On(SystemEvent.ConnectOpenChat, (string _) => { });
        _page.On(SystemEvent.OpenChat, (string channel) => Subscribe(channel));
        _page.On(SystemEvent.CloseChat, (string channel) => ChatService.UnSubscribe(channel));
        _page.On(SystemEvent.LeaveChat, (string channel) => ChatService.UnSubscribe(channel));
        _page.On(
            SystemEvent.SendChat,
            (Json line) => Send(line["channel"].Text, line["content"].Text.ReplaceLineEndings(" ").Trim())
        );
        // Friends keep the order of their list.
        _page.On(SystemEvent.GetUpdateFriendChat, () => _page.Send(SystemMessage.UpdateFriendChat, Json.List()));
        ChatService.Listener.OnPublish += OnPublish;
    }

    public void OnDestroy()
    {
        ChatService.Listener.OnPublish -= OnPublish;
        ChatService.Leave();
    }

    /// <summary>The centre knows the player by the token of the room service, so chat uses that connection.</summary>
    public void Connect(NetworkComponent network)
    {
        _isOpen = true;
        if (network.IsConnect)
            Join();
        else
            network.Open(callback: null, showLoading: false);
    }

    /// <summary>Call it whenever the centre is connected.</summary>
    public void Join()
    {
        if (!_isOpen)
            return;
        ChatService.Join();
        _page.Send(SystemMessage.ConnectChat);
        _page.Send(ChatComponent.Message.Open);
        if (_friends.FirstWithNews is { } userId)
            _page.Send(ChatComponent.Message.ToFriend, userId);
    }

    public void Close()
    {
        _isOpen = false;
        _sent.Clear();
        _page.CancelRound(RepeatRound);
        _page.Send(ChatComponent.Message.Close);
        ChatService.Leave();
        _friends.Load();
    }

    private void Subscribe(string channel)
    {
        if (_isOpen)
            ChatService.Subscribe(channel);
    }

    /// <param name="text">as the centre will send it back: one trimmed line</param>
    private void Send(string channel, string text)
    {
        if (text != "")
            _sent.Send(channel, text);
    }

    /// <summary>On the receive thread.</summary>
    private void OnPublish(string channel, string content, string senderId) =>
        _page.Sync(() => Take(new(channel, content, senderId)));

    /// <summary>Asks for all unknown writers at once: each may be another one, and the answers take their time.</summary>
    private void Take(Line line)
    {
        if (!_arrived.TryGetValue(line.Channel, out var lines))
            _arrived[line.Channel] = lines = [];
        lines.Enqueue(line);
        if (line.SenderId == "")
            Deliver(lines);
        else
            _friends.Players.Get(line.SenderId, _ => Deliver(lines));
    }

    private void Deliver(Queue<Line> lines)
    {
        while (lines.TryPeek(out var line) && (line.SenderId == "" || _friends.Players.Find(line.SenderId) is not null))
        {
            lines.Dequeue();
            Deliver(line);
        }
    }

    private void Deliver(Line line)
    {
        if (line.SenderId != "")
        {
            var message = Json.Object()
                .With("channel", line.Channel)
                .With("content", ForeignText.Shorten(line.Content, LongestLine))
                .With("isSelf", line.SenderId == Auth.UserId)
                .With("user", _friends.Players.Find(line.SenderId));
            _page.Send(SystemMessage.ReceiveChat, message);
            if (line.SenderId == Auth.UserId)
                _sent.OnOwnLine(line.Channel, line.Content);
        }
        else if (line.Content == ChatService.KeptLines)
        {
            _page.Send(ChatComponent.Message.Restart, line.Channel);
            _sent.OnRestart(line.Channel);
            _page.Every(RepeatRound, KeptLinesArriveWithin, Repeat);
        }
        else if (line.Content == ChatService.TooFast)
        {
            Toast.Warn(ChatService.TooFast);
            _page.Send(ChatComponent.Message.Refused, _sent.OnRefused(line.Channel));
        }
    }

    private void Repeat()
    {
        _page.CancelRound(RepeatRound);
        _sent.Repeat();
    }

    private sealed record Line(string Channel, string Content, string SenderId);
}
