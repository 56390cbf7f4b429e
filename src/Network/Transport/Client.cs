namespace Kiv.Halvex.Network;

/// <summary>
/// One logical connection to a server, over up to three links. It survives the loss of its links: the server knows it
/// again by its <see cref="sid"/>. What the frames mean is up to the derived client.
/// </summary>
public abstract partial class Client
{
    /// <summary>Guards the state, the counters and the tables of links. No listener is called under it.</summary>
    private readonly Lock _lock = new();
    private volatile ConnectionState _state = ConnectionState.Disconnected;

    /// <summary>The connection id that the server assigned; a secret. Empty without a connection.</summary>
    protected volatile string sid = "";
    protected AppPacket? app;

    public ClientListener? listener;
    public ClientIpCustom? Custom;
    public LogLevel logLevel;
    public TimestampDelegate LocalTimestamp = Utility.UnixMilliseconds;

    public NetworkStack Stack { get; init; } = NetworkStack.Own;

    /// <summary>Bytes of each received frame that has a body.</summary>
    public event OnDataLengthDelegate? InData;
    public event OnDataLengthDelegate? OutData;

    public ConnectionState State => _state;
    public ExitStatus exitStatus { get; private set; }
    public bool IsConnected => _state == ConnectionState.Connected;
    public bool IsRuning =>
        _state is ConnectionState.Connected or ConnectionState.Reconnecting or ConnectionState.WaitReconnect;
    public bool IsStarting => IsRuning || _state == ConnectionState.Connecting;

    public void SetApp(string appId, string version, string token) => app = new(appId, version, token);

    /// <summary>A link has opened: send the open or reopen request on it.</summary>
    protected abstract void OnConnConnect(ProtocolType protocolType, ProtocolConn conn);

    /// <summary>Whether received frames of this code have a length and a body.</summary>
    protected abstract bool NeedReadContinue(ProtocolType protocolType, byte code);

    /// <summary>One received message, on the link's receive thread.</summary>
    protected abstract void OnAccept(ProtocolConn conn, ProtocolType protocolType, MessageReader message);

    protected abstract void OnPongHandle(ProtocolConn conn, ProtocolType protocolType, long time);

    protected abstract void OnPingHandle();

    /// <summary>True when the client runs already. False when the caller is to open the first link.</summary>
    protected bool StartConnect()
    {
        if (app is null)
            throw new InvalidOperationException("Please set app info");
        lock (_lock)
        {
            if (IsStarting)
                return true;
            sid = "";
            exitStatus = ExitStatus._;
            _state = ConnectionState.Connecting;
            return false;
        }
    }

    /// <summary>
    /// The server has answered the open or reopen request on a link. Returns the state before: after Connecting and
    /// Reconnecting the client is now connected.
    /// </summary>
    protected ConnectionState Confirm(ProtocolConn conn, ProtocolType protocolType, string newSid)
    {
        lock (_lock)
        {
            if (!_links.ContainsKey(conn))
                return ConnectionState.Disconnected;
            conn.Available = true;
            _requested.Remove(protocolType);
            ResetReconnect();
            sid = newSid;
            // An extra link may be confirmed just after the only other one was lost.
            var before = _state == ConnectionState.WaitReconnect ? ConnectionState.Reconnecting : _state;
            if (before is ConnectionState.Connecting or ConnectionState.Reconnecting)
                _state = ConnectionState.Connected;
            return before;
        }
    }

    /// <summary>Tells the listener of a connection that <see cref="Confirm"/> has completed.</summary>
    protected void ReportOpened(ConnectionState before)
    {
        if (before == ConnectionState.Connecting)
            listener?.OnConnect(true);
        else if (before == ConnectionState.Reconnecting)
            listener?.OnReconnect(true);
    }

    protected void CloseConnect()
    {
        lock (_lock)
        {
            _state = ConnectionState.Disconnecting;
            exitStatus = ExitStatus.Client;
        }
        Destroy("forced client close");
    }

    protected void Destroy(string reason)
    {
        LogTools.Process("[ SOCKET ] {0}", [reason]);
        CloseLinks();
        lock (_lock)
        {
            sid = "";
            _requested.Clear();
            // The next connection asks for its own.
            mTcp = mUdp = null;
            _state = ConnectionState.Disconnected;
        }
    }
}
