namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;

/// <summary>
/// A service's end of its carrier. Any thread may send: messages wait here until the pump writes them, also while the
/// carrier is not connected. Messages keep their order only within one way of sending.
/// </summary>
public sealed class VorlanProxy
{
    /// <summary>An encoded array that is longer is sent compressed.</summary>
    private const int LongestPlainArray = 100;

    private readonly VorlanProtocol _carrier;
    private readonly ConcurrentQueue<(byte Code, object?[]? Data)> _inQueue = [];
    private readonly ConcurrentQueue<(byte Code, byte[]? Data)> _outQueue = [],
        _outCompressQueue = [];
    private readonly ConcurrentQueue<(byte Code, DataPacket Data)> _outPacketQueue = [];
    private readonly ConcurrentQueue<(byte Code, ProtocolConn Conn, DataPacket Data)> _outConnQueue = [];
    private readonly Deadlines<Action> _callbacks = new();
    private ProtocolType _protocolType = ProtocolType.Default;
    private bool _compress;

    /// <summary>The clock of the timeouts.</summary>
    public TimestampDelegate LocalTimestamp = Utility.UnixMilliseconds;

    internal VorlanProxy(byte no, VorlanProtocol carrier, ServiceListener listener)
    {
        this.no = no;
        this.listener = listener;
        _carrier = carrier;
    }

    public byte no { get; }

    /// <summary>The service wants the connection, and hears of it.</summary>
    public bool join { get; private set; }

    /// <summary>A token has been given.</summary>
    public bool needAuth { get; private set; }

    /// <summary>The server has not accepted the token yet.</summary>
    public bool waitAuth { get; private set; }
    public bool IsConnected => _carrier.IsConnected;
    public bool IsRuning => _carrier.IsRuning;

    /// <summary>The other side has left a whole ping interval unanswered, or the connection is broken.</summary>
    public bool IsSilent => !_carrier.IsConnected || _carrier.PP > 1;

    internal ServiceListener listener { get; }
    internal ServiceAuthPlugin? plugin { get; private set; }
    internal string token { get; private set; } = "";

    public void Plugin(ServiceAuthPlugin? plugin) => this.plugin = plugin;

    public void SetCompress(bool compress) => _compress = compress;

    public void SetProtocolType(ProtocolType kind) => _protocolType = kind;

    public void Join()
    {
        join = true;
        if (!_carrier.IsConnected)
        {
            _carrier.Connect();
            return;
        }
        listener.OnConnect(true);
        // The connection may have opened since the token was given, and shows only the tokens of joined services.
        if (waitAuth)
            _carrier.SetAuth(token, no);
    }

    /// <summary>The connection closes when no other service is joined.</summary>
    public void Leave()
    {
        join = false;
        _carrier.Disconnect(false);
        // What waits for a broken line, such as the frames of a lost match, is not meant for the next connection.
        if (_carrier.IsConnected)
            return;
        _outQueue.Clear();
        _outCompressQueue.Clear();
        _outPacketQueue.Clear();
        _outConnQueue.Clear();
    }

    /// <summary>The token is sent now when connected, and again with every open of the connection.</summary>
    public void Auth(string token)
    {
        this.token = token;
        needAuth = true;
        AwaitAuth();
        if (_carrier.IsConnected)
            _carrier.SetAuth(token, no);
    }

    public void Send(byte code, byte[]? bytes) => _outQueue.Enqueue((code, bytes));

    public void SendObject(byte code, object?[] objects)
    {
        var bytes = Wire.EncodeShort(objects);
        var queue = bytes.Length > LongestPlainArray ? _outCompressQueue : _outQueue;
        queue.Enqueue((code, bytes));
    }

    public void SendObject(byte code, DataPacket packet) => _outPacketQueue.Enqueue((code, packet));

    /// <summary>Sends what a lost link may have swallowed, ahead of what waits for the connection.</summary>
    public void SendFirst(IEnumerable<(byte Code, DataPacket Data)> packets)
    {
        List<(byte, DataPacket)> all = [.. packets];
        while (_outPacketQueue.TryDequeue(out var waiting))
            all.Add(waiting);
        all.ForEach(_outPacketQueue.Enqueue);
    }

    /// <summary>To one peer on the local network.</summary>
    public void SendToConn(byte eventType, ProtocolConn conn, DataPacket packet) =>
        _outConnQueue.Enqueue((eventType, conn, packet));

    /// <summary>Runs the action on the main thread after so many whole seconds, unless it is removed before.</summary>
    public int AddCallback(Action action, int timeout) => _callbacks.Add(action, LocalTimestamp() / 1000 + timeout);

    public void RemoveCallback(int id) => _callbacks.TryTake(id, out _);

    public void OnTimeout() =>
        _callbacks.Expire(LocalTimestamp() / 1000, action => NetworkLog.Guard("[ VorlanProxy ] timeout", action));

    /// <summary>The main thread's read pass.</summary>
    public void InQueue()
    {
        while (_inQueue.TryDequeue(out var message))
        {
            try
            {
                listener.OnAcceptSync(message.Code, message.Data);
            }
            catch (Exception error)
            {
                ReportDropped(message.Code, error);
            }
        }
    }

    /// <summary>The main thread's write pass.</summary>
    public void OutQueue()
    {
        OnTimeout();
        while (IsConnected && _outQueue.TryDequeue(out var plain))
            _carrier.SendByte(no, plain.Code, _protocolType, _compress, plain.Data);
        while (IsConnected && _outCompressQueue.TryDequeue(out var large))
            _carrier.SendByte(no, large.Code, _protocolType, compress: true, large.Data);
        while (IsConnected && _outPacketQueue.TryDequeue(out var packet))
            _carrier.Send(no, packet.Code, _protocolType, _compress, packet.Data);
        while (IsConnected && _outConnQueue.TryDequeue(out var direct))
        {
            if (_carrier is P2PServer host)
            {
                host.SendService(no, direct.Code, _protocolType, direct.Conn, _compress, direct.Data);
            }
            else
            {
                LogTools.Warn(
                    "[ VorlanProxy ] SendToConn called on Vorlan protocol, which does not support direct connection sending. Message ignored."
                );
            }
        }
    }

    internal void OnAccept(byte code, MessageReader message)
    {
        try
        {
            if (!listener.OnAcceptAsync(code, message))
                _inQueue.Enqueue((code, message.ReadObject()));
        }
        catch (Exception error)
        {
            ReportDropped(code, error);
        }
    }

    internal void AwaitAuth()
    {
        waitAuth = true;
        plugin?.OnAuthWait();
    }

    internal void OnAuthSuccess()
    {
        waitAuth = false;
        plugin?.OnAuthSuccess();
    }

    private void ReportDropped(byte code, Exception error) =>
        NetworkLog.Caught($"[ VorlanProxy ] message {code} of service {no} is dropped", error);
}
