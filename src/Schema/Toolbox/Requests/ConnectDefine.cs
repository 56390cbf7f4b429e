namespace Kiv;

using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>
/// Requests and pushed events over one namespace of the game server, as records. Every callback runs on the main thread.
/// </summary>
public sealed partial class ConnectDefine : RequestDefine, NamespaceListener
{
    public static readonly ConnectDefine Instance = new();

    private readonly Dictionary<byte, Action<object?[]>> _handlers = [];
    private Namespace? _namespace;
    private SynchronizationContext? _mainThread;

    public Action<bool>? OnConnectAction { get; set; }
    public Action<bool>? OnReconnectAction { get; set; }

    private Namespace Bound => _namespace ?? throw new InvalidOperationException("the channel is used before Init");

    /// <summary>Binds the channel to a namespace and becomes its listener.</summary>
    public ConnectDefine Init(Namespace ns)
    {
        _mainThread =
            SynchronizationContext.Current ?? throw new InvalidOperationException("Init runs on the main thread");
        _namespace = ns;
        ns.listener = this;
        return this;
    }

    public static void Connect(
        ConnectDefine connect,
        IPageLog? page,
        Action<bool> connected,
        Action<bool>? reconnected = null
    ) => Connect(null, connect, page, connected, reconnected);

    /// <param name="reconnected">Gets the results of reconnecting; without it they go to <paramref name="connected"/>.</param>
    public static void Connect(
        string? query,
        ConnectDefine connect,
        IPageLog? page,
        Action<bool> connected,
        Action<bool>? reconnected = null
    )
    {
        connect.Page = page;
        connect.OnConnectAction = connected;
        connect.OnReconnectAction = reconnected ?? connected;
        var wasConnected = connect.Bound.Connect(query);
        if (wasConnected)
            connected(true);
    }

    public static void Disconnect(ConnectDefine connect)
    {
        connect.Bound.Disconnect();
        Clear(connect);
    }

    /// <summary>Removes all event handlers and keeps the connection.</summary>
    public static void Clear(ConnectDefine connect) => connect._handlers.Clear();

    /// <summary>Sets the handler of an event, in place of an earlier one.</summary>
    public void OnEvent(byte key, Action<object?[]> cb)
    {
        Event(key);
        _handlers[key] = cb;
    }

    public void OnEvent(byte key, Action cb) => OnEvent(key, (object?[] _) => cb());

    public void OnEvent(byte key, Action<string> cb) =>
        OnEvent(key, (object?[] param) => cb(Field.String(param[0]).Text));

    public void OnEvent(byte key, Action<int> cb) => OnEvent(key, (object?[] param) => cb(Field.Int(param[0]).Int));

    /// <summary>An event that carries one record.</summary>
    public void OnEvent(byte key, IReadOnlyList<Field> fields, Action<Json> cb) =>
        OnEvent(key, (object?[] param) => Deliver(key, Define.Parse(fields, param[0]), cb));

    /// <summary>An event that carries a list of records.</summary>
    public void OnListEvent(byte key, IReadOnlyList<Field> fields, Action<Json> cb) =>
        OnEvent(key, (object?[] param) => Deliver(key, Define.ParseList(fields, param[0], $"event {key}"), cb));

    object?[]? NamespaceListener.OnEvent(byte eb, object?[] param)
    {
        // Events arrive on the receive thread, but records are parsed on the main thread only.
        _mainThread?.Post(_ => _handlers.GetValueOrDefault(eb)?.Invoke(param), null);
        return null;
    }

    void ClientListener.OnConnect(bool success) => OnConnectAction?.Invoke(success);

    void ClientListener.OnReconnect(bool success) => OnReconnectAction?.Invoke(success);

    void ClientListener.OnReconnecting() { }

    void ClientListener.OnDisconnect() { }

    void ClientListener.OnServerShutdown(string reason, long delayMs, string zone) { }

    private void Deliver(byte key, Json value, Action<Json> cb)
    {
        Receive(key, value);
        cb(value);
    }
}
