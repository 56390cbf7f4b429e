/*
 * Keeps one session with a server and routes packets between its link and a tree of namespaces.
 * Once a link is up, an open or reopen frame goes out; the answer confirms the session, after
 * which the application packet is sent and a returning root reconnects. Incoming packets go
 * straight to their namespace or wait in _inQueue for ReadQueue, and outgoing ones wait in
 * _outQueue for WriteQueue unless they are forced. The owner has to keep calling ReadQueue,
 * WriteQueue and OnTimeout, as nothing here does.
 */
namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;

/// <summary>The frames of the game server. A frame's code is its type times eight.</summary>
public enum DravinType : byte
{
    /// <summary>
    /// The order is part of the protocol: Namespace is 6 and travels as code 48, so a member moved
    /// or inserted changes the codes after it.
    /// </summary>
    Open,
    Reopen,
    Close,
    Ping,
    Pong,
    Application,
    Namespace,
    Protocol,
}

/// <summary>The client of the game server: one WebSocket that carries a tree of numbered namespaces.</summary>
public sealed class Dravin : Client, ClientListener, DravinProtocol
{
    public const string TimeoutError = "timeout";

    private const int CodesOfAType = 8;

    private readonly Namespace _root;

    /// <summary>All namespaces below the root.</summary>
    private readonly ConcurrentQueue<Namespace> _namespaces = [];
    private readonly ConcurrentQueue<(NsData Data, Namespace Ns)> _inQueue = [],
        _outQueue = [];

    public Dravin() => _root = new(this, []);

    /// <summary>Milliseconds.</summary>
    public long ReplyTimeout { get; set; } = 5000;

    protected override string webSocketPath => "/dravin.socket";

    public Namespace Root() => _root;

    public Namespace Of(byte n) => _root.Of(n);

    /// <summary>True when an opening began or the client runs already.</summary>
    public bool Connect(string url)
    {
        LogTools.Process("[ DRAVIN ] connect");
        return StartConnect() || WebSocket(url);
    }

    public void Close()
    {
        LogTools.Process("[ DRAVIN ] disconnect");
        // The close frame has to go first, because Send needs a link to write to.
        if (IsConnected)
            Send(DravinType.Close);
        CloseConnect();
    }

    /// <summary>
    /// Sends so many queued packets, those of one namespace in one frame. True while more are waiting.
    /// </summary>
    public bool WriteQueue(int times)
    {
        // With times at 3 and packets for A, A, B, A waiting, one frame takes both A, the next
        // takes B, and the last A stays, so the result is true. Order across namespaces is kept.
        while (IsConnected && times > 0 && _outQueue.TryPeek(out var first))
        {
            List<NsData> batch = [];
            // Peeking leaves a packet of another namespace at the head. The peek and the removal
            // are two steps, so only one thread may drain this queue.
            while (batch.Count < times && _outQueue.TryPeek(out var next) && next.Ns == first.Ns)
            {
                _outQueue.TryDequeue(out _);
                batch.Add(next.Data);
            }
            Send(first.Ns, [.. batch]);
            times -= batch.Count;
        }
        return IsConnected && !_outQueue.IsEmpty;
    }

    /// <summary>Dispatches so many received packets on the main thread. True while more are waiting.</summary>
    public bool ReadQueue(int times)
    {
        // At least one packet is tried, even when times is zero or negative.
        for (var count = 0; count < Math.Max(times, 1) && _inQueue.TryDequeue(out var packet); count++)
            packet.Ns.DispatchSync(packet.Data);
        return !_inQueue.IsEmpty;
    }

    /// <summary>Answers the overdue requests with <see cref="TimeoutError"/>.</summary>
    public void OnTimeout()
    {
        // The root is not in _namespaces and needs its own call.
        _root.ExpireReplies();
        foreach (var ns in _namespaces)
            ns.ExpireReplies();
    }

    public void AddNamespace(Namespace ns) => _namespaces.Enqueue(ns);

    /// <summary>
    /// The deadline is fixed when it is asked for; a later change of ReplyTimeout does not move it.
    /// </summary>
    public long GetTimeout() => LocalTimestamp() + ReplyTimeout;

    public long GetLocalTimestamp() => LocalTimestamp();

    public void AuthSuccess() => _root.InlineReconnect();

    public void Packet(NsData data, Namespace ns, bool force)
    {
        // A forced packet overtakes those already queued. Without a connection it is queued like
        // the others and waits for WriteQueue.
        if (force && IsConnected)
            Send(ns, [data]);
        else
            _outQueue.Enqueue((data, ns));
    }

    public void OnReconnecting()
    {
        LogTools.Info("dravin reconnecting");
        _root.listener?.OnReconnecting();
        foreach (var ns in _namespaces.Where(ns => ns.needConnect))
            ns.listener?.OnReconnecting();
    }

    public void OnReconnect(bool success) => LogTools.Info("dravin reconnect" + success);

    public void OnConnect(bool success) { }

    public void OnDisconnect() { }

    public void OnServerShutdown(string reason, long delayMs, string zone) { }

    protected override void OnConnConnect(ProtocolType protocolType, ProtocolConn conn)
    {
        // A session id from an earlier opening asks the server to resume; without one a new
        // session is opened.
        var known = sid;
        LogTools.Info(known.Length == 0 ? "[ DRAVIN ] send open" : "[ DRAVIN ] send reopen");
        Send(known.Length == 0 ? DravinType.Open : DravinType.Reopen, known.GetBytes());
    }

    protected override bool NeedReadContinue(ProtocolType protocolType, byte code) => TypeOf(code) != DravinType.Close;

    protected override void OnAccept(ProtocolConn conn, ProtocolType protocolType, MessageReader message)
    {
        switch (TypeOf(message.code))
        {
            case DravinType.Open or DravinType.Reopen:
                OnOpen(conn, protocolType, message.ReadString() ?? "");
                break;
            case DravinType.Close:
                // The close of the link follows, and starts the reconnect.
                LogTools.Process("[ DRAVIN ] accept close");
                break;
            case DravinType.Pong:
                // A body shorter than the eight bytes of a clock throws InvalidDataException.
                OnPong(conn, protocolType, message.RequireClock());
                break;
            case DravinType.Namespace:
                // An empty body reads as null and counts as no packets.
                foreach (var packet in message.Read<NsData?[]>() ?? [])
                    Dispatch(packet);
                break;
            default:
                LogTools.Error("Client accept error type:{0}", [message.code]);
                break;
        }
    }

    protected override void OnPingHandle() => Send(DravinType.Ping);

    protected override void OnPongHandle(ProtocolConn conn, ProtocolType protocolType, long time) =>
        Send(DravinType.Pong);

    private void OnOpen(ProtocolConn conn, ProtocolType protocolType, string newSid)
    {
        LogTools.Process("[ DRAVIN ] accept open");
        // Confirm returns the state from before this answer, which decides the rest: Connecting
        // sends the application packet, Reconnecting also reconnects the root, and any other state
        // does neither.
        var before = Confirm(conn, protocolType, newSid);
        if (before is ConnectionState.Connecting or ConnectionState.Reconnecting)
            Send(MessageWriter.Get(CodeOf(DravinType.Application), compress: false, app));
        ReportOpened(before);
        // The other namespaces follow once the login client has logged in again.
        if (before == ConnectionState.Reconnecting)
            _root.Reconnect();
        Ping(true);
    }

    private void Dispatch(NsData? packet)
    {
        // DispatchAsync gets the packet first; false means that it has to wait for ReadQueue on
        // the main thread.
        if (packet is null || _root.Find(packet.nsp) is not { } ns)
            LogTools.Error("[ DRAVIN ] a packet for an unknown namespace is dropped");
        else if (!ns.DispatchAsync(packet))
            _inQueue.Enqueue((packet, ns));
    }

    private void Send(DravinType type, byte[]? body = null) =>
        Send(MessageWriter.Get(CodeOf(type), compress: false, body));

    private void Send(Namespace ns, NsData[] packets) =>
        Send(MessageWriter.Get(CodeOf(DravinType.Namespace), ns.compress, new NsDataArray(packets)));

    private void Send(MessageWriter message)
    {
        // Matches exactly one link. With none or several the message is dropped, and closing it
        // hands the writer back to its pool.
        if (allowConn is [var link])
            Write(message, link.Type, link.Conn);
        else
            message.Close();
    }

    /// <summary>
    /// The division discards the lower three bits, so codes 48 to 55 are all Namespace.
    /// </summary>
    private static DravinType TypeOf(byte code) => (DravinType)(code / CodesOfAType);

    private static byte CodeOf(DravinType type) => (byte)((byte)type * CodesOfAType);
}
