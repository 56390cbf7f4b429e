namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;
using System.Net;

/// <summary>
/// The listening side of the frame protocol. It accepts links, cuts their frames and keeps a send queue for each.
/// What the frames mean is up to the derived server, which is called on the links' receive threads.
/// </summary>
public abstract class Server
{
    private readonly ConcurrentDictionary<ProtocolConn, SendQueue> _sendQueues = [];
    private readonly Deadlines<Action> _callbacks = new();
    private volatile ConnectionState _state = ConnectionState.Disconnected;
    private AppPacket? _app;

    /// <summary>Broadcasts go to each of these ports.</summary>
    protected int[] discoveryPorts = [30000, 30001, 30002, 30003];

    /// <summary>A link for which more messages wait is closed.</summary>
    protected int mostWaiting = int.MaxValue;

    public TimestampDelegate LocalTimestamp = Utility.UnixMilliseconds;

    public NetworkStack Stack { get; init; } = NetworkStack.Own;

    public ConnectionState State => _state;
    public ExitStatus exitStatus { get; private set; }
    public bool IsConnected => _state == ConnectionState.Connected;
    public bool IsRuning => _state is ConnectionState.Connecting or ConnectionState.Connected;
    public TcpServer? TcpListener { get; private set; }
    public UdpServer? UdpListener { get; private set; }

    /// <summary>A copy of the list of open links.</summary>
    public ICollection<ProtocolConn> Peers => _sendQueues.Keys;

    public void SetApp(string appId, string version, string token) => _app = new(appId, version, token);

    /// <summary>True when the server runs already.</summary>
    public bool StartListen()
    {
        if (_app is null)
            throw new InvalidOperationException("Please set app info");
        if (IsRuning)
            return true;
        exitStatus = ExitStatus._;
        _state = ConnectionState.Connecting;
        return false;
    }

    public void Tcp(int port)
    {
        TcpListener?.Close();
        TcpListener = TcpSocket.Listen(new(IPAddress.Any, port), conn => Accept(conn, ProtocolType.Default));
        _state = ConnectionState.Connected;
    }

    public void Udp(int port)
    {
        UdpListener?.Close();
        UdpListener = UdpServer.Listen(Stack, new(IPAddress.Any, port), OnUdp, discoveryPorts);
        _state = ConnectionState.Connected;
    }

    /// <summary>
    /// Gives a link to the device that the socket stands for: the socket itself when it is connected, else a new one.
    /// </summary>
    public void Connect(UdpSocket? socket, Action<ProtocolConn>? onConnected, Action<string>? onFailed)
    {
        if (socket is null)
            onFailed?.Invoke("socket is null");
        else if (socket.Connected)
            onConnected?.Invoke(socket);
        else if (UdpListener is { } udp)
            udp.ConnectTo(socket.RemoteEndPoint, onConnected, onFailed);
        else
            onFailed?.Invoke("UDP server not available");
    }

    public void Write(MessageWriter message, ProtocolType protocolType, ProtocolConn conn)
    {
        if (_sendQueues.TryGetValue(conn, out var queue))
        {
            queue.Add(message);
            if (queue.Count > mostWaiting)
                conn.Close();
            return;
        }
        LogTools.Error("send write queue is empty:" + conn);
        message.Close();
        OnClose(conn, protocolType);
    }

    /// <summary>One frame as a single datagram to the device that the link stands for.</summary>
    public void Direct(ProtocolConn conn, MessageWriter message)
    {
        if (UdpListener is not { } udp || conn is not UdpSocket target)
            LogTools.Error("[ DIRECT ] UDP server not found, cannot direct");
        else if (message.TryBuild(out var frame, out var length))
            udp.Direct(target, frame.AsSpan(0, length));
        message.Close();
    }

    /// <summary>One frame as a single datagram to every device on the local network.</summary>
    public void Broadcast(MessageWriter message)
    {
        if (UdpListener is not { } udp)
            LogTools.Error("[ BROADCAST ] UDP server not found, cannot broadcast");
        else if (message.TryBuild(out var frame, out var length))
            udp.Broadcast(frame.AsSpan(0, length));
        message.Close();
    }

    /// <summary>Once a pump pass: drives the KCP links and closes the silent ones.</summary>
    public void Refresh()
    {
        try
        {
            UdpListener?.Refresh();
        }
        catch (Exception error)
        {
            NetworkLog.Caught("[ SOCKET ] Refresh", error);
        }
    }

    /// <param name="timeout">Seconds.</param>
    public int AddCallback(Action callback, int timeout) => _callbacks.Add(callback, LocalTimestamp() / 1000 + timeout);

    public void RemoveCallback(int no) => _callbacks.TryTake(no, out _);

    public void OnTimeout() => _callbacks.Expire(LocalTimestamp() / 1000, callback => callback());

    public void CloseConnect()
    {
        _state = ConnectionState.Disconnecting;
        exitStatus = ExitStatus.Server;
        LogTools.Process("[ SOCKET ] {0}", ["forced server close"]);
        TcpListener?.Close();
        UdpListener?.Close();
        TcpListener = null;
        UdpListener = null;
        foreach (var conn in Peers)
            conn.Close();
        _state = ConnectionState.Disconnected;
    }

    protected abstract bool NeedReadContinue(ProtocolType protocolType, byte code);

    /// <summary>Of a frame on this link, in bytes.</summary>
    protected virtual int LongestBody(ProtocolConn conn) => FrameFormat.ListenerCap;

    protected abstract void OnAccept(ProtocolConn conn, ProtocolType protocolType, MessageReader message);

    /// <summary>A link has closed, or something was sent to one that is not open.</summary>
    protected abstract void OnClose(ProtocolConn conn, ProtocolType protocolType);

    private void OnUdp(UdpSocket sender, ReadOnlySpan<byte> datagram)
    {
        if (MessageReader.FromDatagram(sender, datagram) is not { } message)
        {
            Accept(sender, ProtocolType.Speed);
            return;
        }
        try
        {
            OnAccept(sender, ProtocolType.Speed, message);
        }
        finally
        {
            message.Close();
        }
    }

    private void Accept(ProtocolConn conn, ProtocolType protocolType)
    {
        new FrameCutter(conn)
        {
            Cap = () => LongestBody(conn),
            HasBody = code => NeedReadContinue(protocolType, code),
            Deliver = message => OnAccept(conn, protocolType, message),
            Fail = error => Fail("Accept Error", error),
        }.Attach();
        conn.Connect(Opened, Closed, error => Fail("Connect error", error));

        // A ping before this would be lost, and whatever is sent after it would wait for ever.
        void Opened()
        {
            _sendQueues[conn] = new(conn);
            LogTools.Info("[ SOCKET ] {0}: Connect open", [protocolType]);
        }

        void Closed()
        {
            _sendQueues.TryRemove(conn, out _);
            NetworkLog.Guard($"[ SOCKET ] {protocolType}: Close Error", () => OnClose(conn, protocolType));
            LogTools.Info("[ SOCKET ] {0}: Connect close", [protocolType]);
        }

        void Fail(string what, Exception error)
        {
            NetworkLog.Caught($"[ SOCKET ] {protocolType}: {what}", error);
            conn.Close();
        }
    }
}
