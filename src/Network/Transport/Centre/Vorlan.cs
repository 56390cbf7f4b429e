namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;

/// <summary>
/// The client of the centre server, which carries the numbered services: chat, object synchronisation, shared maps,
/// rooms and matchmaking. It opens a WebSocket and then asks for the kind of link that its services prefer.
/// </summary>
public sealed partial class Vorlan : Client, ClientListener, VorlanProtocol
{
    private readonly ServiceTable _services = new();

    /// <summary>When the pings were sent that the one link has not answered yet.</summary>
    private readonly ConcurrentQueue<long> _pings = [];

    /// <summary>The tokens are still to be sent on the link that opens the connection.</summary>
    private bool _waitAuth = true;

    /// <summary>Scheme, host and port of the centre; empty until one is set.</summary>
    public string url { get; private set; } = "";

    /// <summary>The WebSocket carries everything, so that it breaks and comes back as a whole. Set it before the first connect.</summary>
    public bool HasOneLink { get; set; }

    /// <summary>
    /// On the one link, all that was sent before has arrived, since the centre has answered a ping of that time. In milliseconds of
    /// <see cref="Client.LocalTimestamp"/>.
    /// </summary>
    public long ArrivedUntil { get; private set; }

    protected override string webSocketPath => "/vorlan.socket";

    /// <summary>Takes the place of an earlier service of that number, 1 to 7.</summary>
    public VorlanProxy Register(byte no, ServiceListener listener) => _services.Register(no, this, listener);

    public void Connect()
    {
        LogTools.Process("[ VORLAN ] connect: {0}", [url]);
        _waitAuth = true;
        if (!StartConnect())
            WebSocket(url);
    }

    /// <summary>
    /// A running connection to another address is closed; the new one counts from the next <see cref="Connect"/>.
    /// </summary>
    public void SwitchConnect(string url)
    {
        var moves = IsRuning && url != this.url;
        if (moves)
            Disconnect(true);
        this.url = url;
        if (moves)
            WebSocket(url);
    }

    public void Close() => Disconnect(true);

    /// <summary>Ends the connection as a broken line would, for good.</summary>
    public void Abandon() => CloseConnect();

    /// <param name="force">Also while a service is joined.</param>
    public void Disconnect(bool force)
    {
        LogTools.Process("[ VORLAN ] disconnect");
        PP = 0;
        if (!force && _services.Joined.Any())
            return;
        if (IsConnected)
            SendControl(VorlanType.Close, ProtocolType.Default);
        CloseConnect();
        OnDisconnect();
    }

    /// <summary>Drops the links as a broken line would, for trying out reconnects.</summary>
    public void SimulateDisconnect()
    {
        LogTools.Warn("[ VORLAN ] SimulateDisconnect");
        DropAll();
    }

    public void SetAuth(string token, byte no)
    {
        if (token.Length > 0 && IsConnected)
            SendControl(VorlanType.Auth, ProtocolType.Default, AuthBody(token, no));
    }

    public void SendByte(byte no, byte type, ProtocolType kind, bool compress, byte[]? bytes)
    {
        if (SelectConn(kind) is { } link)
            Write(MessageWriter.Get(FrameFormat.ServiceCode(no, type), compress, bytes), link.Type, link.Conn);
    }

    public void Send(byte no, byte type, ProtocolType kind, bool compress, DataPacket packet)
    {
        if (SelectConn(kind) is { } link)
            Write(MessageWriter.Get(FrameFormat.ServiceCode(no, type), compress, packet), link.Type, link.Conn);
    }

    public void WriteQueue()
    {
        if (IsConnected)
            _services.Write();
    }

    public void ReadQueue()
    {
        if (IsConnected)
            _services.Read();
    }

    public void OnConnect(bool success)
    {
        LogTools.Process("[ VORLAN ] OnConnect success:{0}, state:{1}, url:{2}", [success, State, url]);
        foreach (var proxy in _services.Joined)
        {
            proxy.listener.OnConnect(success);
            SetAuth(proxy.token, proxy.no);
        }
    }

    public void OnReconnecting()
    {
        LogTools.Process("[ VORLAN ] OnReconnecting state:{0}, url:{1}", [State, url]);
        _waitAuth = true;
        foreach (var proxy in _services.Joined)
        {
            proxy.listener.OnReconnecting();
            if (proxy.needAuth)
                proxy.AwaitAuth();
        }
    }

    public void OnReconnect(bool success)
    {
        LogTools.Process("[ VORLAN ] OnReconnect success:{0}, state:{1}, url:{2}", [success, State, url]);
        foreach (var proxy in _services.Joined)
            proxy.listener.OnReconnect(success);
    }

    public void OnDisconnect()
    {
        LogTools.Process("[ VORLAN ] OnDisconnect state:{0}, url:{1}", [State, url]);
        foreach (var proxy in _services.Joined)
            proxy.listener.OnDisconnect();
    }

    public void OnServerShutdown(string reason, long delayMs, string zone)
    {
        foreach (var proxy in _services.Joined)
            proxy.listener.OnServerShutdown(reason, delayMs, zone);
    }

    /// <summary>
    /// The link of that kind; without one, another link, and the server is asked for the wanted kind.
    /// </summary>
    private Link? SelectConn(ProtocolType kind)
    {
        Link? other = null;
        foreach (var link in allowConn)
        {
            if (link.IsUsable && link.Type == kind)
                return link;
            if (link.IsUsable)
                other = link;
        }
        if (other is not null && !HasOneLink)
            Protocol(other, kind);
        return other;
    }

    /// <summary>
    /// A TCP or UDP link is asked for once in a connection: when it is lost, the WebSocket does its work.
    /// </summary>
    private void Protocol(Link carrying, ProtocolType wanted)
    {
        var wasGranted =
            (wanted == ProtocolType.Default && mTcp is not null) || (wanted == ProtocolType.Speed && mUdp is not null);
        if (wasGranted || !Request(wanted))
            return;
        LogTools.Info("[ VORLAN ] send protocol:{0}", [wanted.Protocol()]);
        SendControl(VorlanType.Protocol, carrying.Type, carrying.Conn, wanted.Protocol().GetBytes());
    }
}
