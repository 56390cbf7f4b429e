namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

public enum ChatEvent : byte
{
    _,
    Subscribe,
    UnSubscribe,
    Publish,
}

/// <summary>Chat by topics on the centre. A topic may have an alias, by which the application then knows it.</summary>
public sealed class ChatService : NetworkListener, ServiceListener
{
    public const string PrivateMessage = "private";

    /// <summary>
    /// A message without a sender comes from the centre itself. This one says that the latest lines of the topic follow, from
    /// the oldest on; the next, that the player's last line was dropped.
    /// </summary>
    public const string KeptLines = "CHAT_KEPT_LINES",
        TooFast = "CHAT_TOO_FAST";

    public static readonly ChatService Listener = new();

    /// <summary>Each subscribed topic with its alias, which may be empty.</summary>
    private static readonly Dictionary<string, string> Topics = [];
    private static VorlanProxy? _proxy;

    private ChatService()
    {
        OnConnectEvent += SubscribeAgain;
        OnReconnectEvent += SubscribeAgain;
    }

    /// <summary>Topic or alias, message, sender. Raised on the receive thread.</summary>
    public event Action<string, string, string>? OnPublish;

    public static void Register(Vorlan vorlan, byte no) => _proxy = vorlan.Register(no, Listener);

    public static void Join()
    {
        // Also on a connection that another service has opened: only a joined service hears of reconnects.
        if (_proxy is { join: false } or { IsConnected: false })
            _proxy.Join();
    }

    public static void RefreshToken(string token) => _proxy?.Auth(token);

    public static void Leave()
    {
        lock (Topics)
            Topics.Clear();
        _proxy?.Leave();
    }

    public static void Subscribe(string topic, string? alias = "")
    {
        lock (Topics)
            Topics[topic] = alias ?? "";
        Send(ChatEvent.Subscribe, topic);
    }

    public static void UnSubscribe(string topicOrAlias)
    {
        if (TopicOf(topicOrAlias) is not { } topic)
            return;
        lock (Topics)
            Topics.Remove(topic);
        Send(ChatEvent.UnSubscribe, topic);
    }

    /// <summary>A message to a topic that is not subscribed is dropped.</summary>
    public static void Publish(string topicOrAlias, string message)
    {
        if (TopicOf(topicOrAlias) is not { } topic)
            return;
        _proxy?.Send((byte)ChatEvent.Publish, Wire.Encode<string[]>([topic, message]));
    }

    public bool OnAcceptAsync(byte code, MessageReader message)
    {
        if ((ChatEvent)code == ChatEvent.Publish)
            OnPublished(new(message.ReadObject()));
        else if ((ChatEvent)code is not (ChatEvent.Subscribe or ChatEvent.UnSubscribe))
            LogTools.Error("Chat code is error:{0}", [code]);
        return true;
    }

    /// <summary>Every message is handled on the receive thread.</summary>
    void ServiceListener.OnAcceptSync(byte code, object?[]? objects) { }

    private void OnPublished(Items items)
    {
        var topic = items.Text(0);
        var text = items.Text(1);
        var from = items.Text(2);
        string? alias;
        lock (Topics)
            alias = Topics.GetValueOrDefault(topic);
        if (alias is not null)
            OnPublish?.Invoke(alias.Length > 0 ? alias : topic, text, from);
    }

    /// <summary>The centre may have begun a new session, which knows no topics.</summary>
    private static void SubscribeAgain(bool isConnected)
    {
        if (!isConnected)
            return;
        lock (Topics)
        {
            foreach (var topic in Topics.Keys)
                Send(ChatEvent.Subscribe, topic);
        }
    }

    private static string? TopicOf(string topicOrAlias)
    {
        lock (Topics)
        {
            var aliased = Topics.LastOrDefault(entry => entry.Value.Length > 0 && entry.Value == topicOrAlias).Key;
            return aliased ?? (Topics.ContainsKey(topicOrAlias) ? topicOrAlias : null);
        }
    }

    private static void Send(ChatEvent what, string topic) => _proxy?.Send((byte)what, topic.GetBytes());
}
