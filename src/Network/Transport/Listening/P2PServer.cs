namespace Kiv.Halvex.Network;

using System.Buffers.Binary;

/// <summary>The control messages between devices: the messages of service 0.</summary>
public enum P2PType : byte
{
    Open,
    Close,
    Ping,
    Pong,
    Error,
    NSRequest,
    NSResponse,
}

/// <summary>What the host needs of a service that lives on the local network.</summary>
public interface IP2PService
{
    void OnConnectionClosed(ProtocolConn conn);

    /// <summary>Once a second: the service looks which links have fallen silent.</summary>
    void CheckLines();

    /// <summary>True when this device is a member of another one's room: then it pings only that one.</summary>
    bool HoldPing([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out ProtocolConn? masterConn);
}

/// <summary>The body of a ping or a pong: the sender's clock.</summary>
public sealed class PingPacket(long time) : DataPacket
{
    public void Packet(Stream stream)
    {
        Span<byte> timeBytes = stackalloc byte[sizeof(long)];
        BinaryPrimitives.WriteInt64LittleEndian(timeBytes, time);
        stream.Write(timeBytes);
    }
}

/// <summary>
/// A device's presence on the local network. It carries numbered services as the centre client does, but to other
/// devices. The same object serves the master of a room and its members.
/// </summary>
public sealed class P2PServer : Server, VorlanProtocol
{
    /// <summary>Milliseconds between a member's pings to its master, and of silence after which it asks at once.</summary>
    private const long HeartbeatInterval = 5000,
        ShortSilence = 1500;

    /// <summary>
    /// Anybody can ask faster than his link takes the answers, and would fill the memory. A member whose cable is out for a
    /// minute misses some hundreds.
    /// </summary>
    private const int MostWaiting = 4096;

    /// <summary>
    /// Bytes of a control message, which is a clock or a sentence. Some KB can hold a packed megabyte, and a battle would stop for the
    /// garbage collector several times a second.
    /// </summary>
    private const int LargestControl = 1 << 10;

    private readonly ServiceTable _services = new();

    public P2PServer()
    {
        SetApp("", "", "");
        mostWaiting = MostWaiting;
    }

    public int PP { get; private set; }
    public long PingTime { get; private set; }
    public long DiffTimestamp { get; private set; }
    public long LastPingTimestamp { get; private set; }
    public long ServerTimestamp => LocalTimestamp() + DiffTimestamp;

    public VorlanProxy Register(byte no, ServiceListener service) => _services.Register(no, this, service);

    /// <param name="disPort">Where broadcasts go; the own port when null.</param>
    public void StartServer(int udpPort, int[]? disPort = null)
    {
        LogTools.Process("[ P2P Server ] Starting server on UDP port: {0}", [udpPort]);
        discoveryPorts = disPort ?? [udpPort];
        if (disPort is null)
            LogTools.Process("[ P2P Server ] Using discovery port: {0}", [udpPort]);
        else
            LogTools.Process("[ P2P Server ] Using custom discovery ports: {0}", [string.Join(", ", disPort)]);
        StartListen();
        try
        {
            Udp(udpPort);
        }
        catch (InvalidOperationException)
        {
            // Or the host would count as running, and take the rooms away from the centre.
            CloseConnect();
            throw;
        }
        UdpListener!.HangUp = HangUp;
        LogTools.Process("[ P2P Server ] UDP server started successfully on port {0}", [udpPort]);
        LogTools.Process("[ P2P Server ] P2P server started successfully");
    }

    public void Close()
    {
        LogTools.Process("[ P2P Server ] Closing P2P server...");
        Disconnect(true);
    }

    public void Disconnect(bool force)
    {
        LogTools.Process("[ P2P Server ] Disconnecting from network (force: {0})", [force]);
        PP = 0;
        if (!force && _services.Joined.Any())
        {
            LogTools.Process("[ P2P Server ] Cannot disconnect - services still active");
            return;
        }
        LogTools.Process("[ P2P Server ] Closing all network connections...");
        foreach (var proxy in _services.Joined)
            proxy.listener.OnDisconnect();
        // Or the others would wait for this device until its links expire.
        WriteQueue();
        foreach (var peer in Peers)
            HangUp(peer);
        CloseConnect();
        LogTools.Process("[ P2P Server ] P2P server disconnected successfully");
    }

    /// <summary>Closes one link and tells the other side, which would else wait for it to expire.</summary>
    public void HangUp(ProtocolConn conn)
    {
        if (conn.Connected)
            Write(MessageWriter.Get((byte)P2PType.Close, compress: false, (byte[]?)null), ProtocolType.Speed, conn);
        if (conn is UdpSocket link)
            link.CloseOnceConfirmed();
        else
            conn.Close();
    }

    public void SendService(
        byte serviceNo,
        byte eventType,
        ProtocolType protocolType,
        ProtocolConn conn,
        bool compress,
        DataPacket data
    ) => Write(MessageWriter.Get(FrameFormat.ServiceCode(serviceNo, eventType), compress, data), protocolType, conn);

    public void Direct(byte serviceNo, byte eventType, ProtocolConn conn, DataPacket data) =>
        Direct(conn, MessageWriter.Get(FrameFormat.ServiceCode(serviceNo, eventType), compress: false, data));

    public void Broadcast(byte serviceNo, byte eventType, DataPacket data) =>
        Broadcast(MessageWriter.Get(FrameFormat.ServiceCode(serviceNo, eventType), compress: false, data));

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

    /// <summary>
    /// A member pings its master every five seconds, and more often while it hears nothing. Any other device pings all its
    /// peers at each call.
    /// </summary>
    public void BroadcastPing()
    {
        if (!IsConnected)
            return;
        foreach (var service in JoinedServices())
            service.CheckLines();
        foreach (var service in JoinedServices())
        {
            if (!service.HoldPing(out var master))
                continue;
            var isDue = LocalTimestamp() - LastPingTimestamp > HeartbeatInterval;
            if (isDue || master is UdpSocket { Silence: > ShortSilence })
                SendPing([master]);
            return;
        }
        SendPing(Peers);
    }

    void VorlanProtocol.Connect() => LogTools.Process("[ P2P Server ] Attempting to connect to P2P network");

    /// <summary>Nobody logs in on the local network.</summary>
    void VorlanProtocol.SetAuth(string token, byte no) { }

    void VorlanProtocol.SendByte(byte no, byte type, ProtocolType kind, bool compress, byte[]? bytes) =>
        RefuseUnaddressed(no);

    void VorlanProtocol.Send(byte no, byte type, ProtocolType kind, bool compress, DataPacket packet) =>
        RefuseUnaddressed(no);

    protected override bool NeedReadContinue(ProtocolType protocolType, byte code) => code != (byte)P2PType.Close;

    protected override int LongestBody(ProtocolConn conn) =>
        conn is UdpSocket { HasBeenInRoom: false } ? FrameFormat.StrangerCap : base.LongestBody(conn);

    protected override void OnAccept(ProtocolConn conn, ProtocolType protocolType, MessageReader message)
    {
        if (_services.TryDeliver(message))
            return;
        if (message.IsDatagram)
        {
            LogTools.Error("[ P2P Server ] control message {0} outside a link is dropped", [message.code]);
            return;
        }
        message.Limit(LargestControl);
        switch ((P2PType)message.code)
        {
            case P2PType.Close:
                conn.Close();
                break;
            case P2PType.Ping when message.ReadClock() is not null:
                conn.Available = true;
                SendClock(P2PType.Pong, protocolType, conn);
                break;
            case P2PType.Pong when message.ReadClock() is { } time:
                OnPongHandle(conn, time);
                break;
            case P2PType.Open:
            // A ping without a clock. Any device on the network can send those, so they leave no line in the log.
            case P2PType.Ping or P2PType.Pong:
                break;
            case P2PType.Error:
                LogTools.Error("Server accept error:{0}", [message.ReadString()]);
                break;
            default:
                // Among them NSRequest and NSResponse: no namespace is served on the local network.
                LogTools.Error("Server accept error type:{0}", [message.code]);
                break;
        }
    }

    protected override void OnClose(ProtocolConn conn, ProtocolType protocolType)
    {
        foreach (var service in JoinedServices())
            service.OnConnectionClosed(conn);
    }

    private void OnPongHandle(ProtocolConn conn, long time)
    {
        if (LastPingTimestamp > 0)
        {
            var now = LocalTimestamp();
            PingTime = (now - LastPingTimestamp) / 2;
            DiffTimestamp = time + PingTime - now;
        }
        PP = 0;
        conn.Available = true;
    }

    private void SendPing(IEnumerable<ProtocolConn> targets)
    {
        LastPingTimestamp = LocalTimestamp();
        PP++;
        foreach (var conn in targets)
            SendClock(P2PType.Ping, ProtocolType.Speed, conn);
    }

    private void SendClock(P2PType type, ProtocolType protocolType, ProtocolConn conn)
    {
        if (conn.Connected)
            SendService(0, (byte)type, protocolType, conn, compress: false, new PingPacket(LocalTimestamp()));
    }

    private IEnumerable<IP2PService> JoinedServices() =>
        _services.Joined.Select(proxy => proxy.listener).OfType<IP2PService>();

    private static void RefuseUnaddressed(byte no) =>
        LogTools.Error("[ P2P Server ] service {0} sent a message without naming a peer", [no]);
}
