namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;

/// <summary>
/// One feature's channel to the game server: its own connect, events in both directions, and replies with a timeout.
/// </summary>
public sealed partial class Namespace(DravinProtocol client, byte[] nsp)
{
    /// <summary>This number names a namespace itself, not one of its children.</summary>
    public const byte NamespaceDefault = 0;

    private readonly ConcurrentDictionary<byte, Namespace> _children = [];
    private readonly Deadlines<Reply> _replies = new();
    private volatile ConnectionState _state = ConnectionState.Disconnected;
    private string? _query;

    public NamespaceListener? listener;

    public byte[] nsp { get; } = nsp;
    public ConnectionState State => _state;
    public bool IsConnected => _state == ConnectionState.Connected;

    /// <summary>A connect has been asked for and not withdrawn.</summary>
    public bool needConnect { get; private set; }
    public bool compress { get; private set; }

    /// <summary>The kind of link that the server last named.</summary>
    public ProtocolType protocol { get; private set; }

    /// <summary>The child of that number, created on first use.</summary>
    public Namespace Of(byte n)
    {
        if (n == NamespaceDefault)
            return this;
        lock (_children)
        {
            if (_children.TryGetValue(n, out var child))
                return child;
            child = _children[n] = new(client, [.. nsp, n]);
            client.AddNamespace(child);
            return child;
        }
    }

    public Namespace With(byte[] path) => path.Aggregate(this, (parent, n) => parent.Of(n));

    public void SetCompress(bool compress) => this.compress = compress;

    /// <summary>True when a connect was asked for before, and nothing is sent.</summary>
    public bool Connect(string? query = null, bool force = false)
    {
        if (needConnect && !force)
            return true;
        _query = query;
        if (_state != ConnectionState.Reconnecting)
            _state = ConnectionState.Connecting;
        needConnect = true;
        Send(DataType.Connect, data: query is null ? null : "/?" + query);
        return false;
    }

    /// <summary>Also disconnects the children. Callbacks that still wait are never called.</summary>
    public void Disconnect()
    {
        _state = ConnectionState.Disconnecting;
        needConnect = false;
        _replies.Clear();
        Send(DataType.Disconnect);
        foreach (var child in _children.Values)
            child.Disconnect();
    }

    /// <summary>
    /// Queues an event. While the namespace is not connected it is dropped, and the callback is not called.
    /// </summary>
    /// <param name="needSync">The reply comes on the main thread. Errors always do.</param>
    /// <param name="callback">Gets the reply, or null and an error text.</param>
    public void Emit(
        byte eb,
        object?[]? param = null,
        bool needSync = false,
        Action<object?[]?, string?>? callback = null
    ) => EmitInline(eb, param, needSync, callback, force: false);

    /// <summary>Writes an event at once. While the namespace is not connected the callback gets "no connect".</summary>
    public void EmitImmediate(
        byte eb,
        object?[]? param = null,
        bool needSync = false,
        Action<object?[]?, string?>? callback = null
    )
    {
        if (!EmitInline(eb, param, needSync, callback, force: true))
            callback?.Invoke(null, "no connect");
    }

    public void Error(string message, int id = 0) => Send(DataType.Error, id, message);

    /// <summary>The login has succeeded: the namespaces that were connected before connect again.</summary>
    public void OnAuthSuccess() => client.AuthSuccess();

    public void Reconnect()
    {
        if (!needConnect || _state is ConnectionState.Disconnecting or ConnectionState.Disconnected)
            return;
        _state = ConnectionState.Reconnecting;
        Connect(_query, force: true);
    }

    public void InlineReconnect()
    {
        foreach (var child in _children.Values)
            child.Reconnect();
    }

    /// <summary>Null for a path that nobody here has asked for.</summary>
    internal Namespace? Find(ReadOnlySpan<byte> path)
    {
        var found = this;
        foreach (var n in path)
            found = n == NamespaceDefault ? found : found?._children.GetValueOrDefault(n);
        return found;
    }

    internal void ExpireReplies() =>
        _replies.Expire(
            client.GetLocalTimestamp(),
            reply => NetworkLog.Guard("Namespace timeout", () => reply.Callback(null, Dravin.TimeoutError))
        );

    private bool EmitInline(byte eb, object?[]? param, bool needSync, Action<object?[]?, string?>? callback, bool force)
    {
        if (!IsConnected)
        {
            LogTools.Error("Namespace {0} not connect", [nsp.FirstOrDefault()]);
            return false;
        }
        var id = callback is null ? 0 : _replies.Add(new(callback, needSync), client.GetTimeout());
        Send(DataType.Event, id, (object?[])[eb, .. param ?? []], force);
        return true;
    }

    private void Send(DataType type, int id = 0, object? data = null, bool force = false) =>
        client.Packet(
            new()
            {
                type = type,
                id = id,
                nsp = nsp,
                data = data,
            },
            this,
            force
        );

    private sealed record Reply(Action<object?[]?, string?> Callback, bool NeedSync);
}
