namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;
using Hexmarch;
using Kiv.Network;

/// <summary>
/// A link over KCP, on a UDP socket of its own. Until a conversation starts it has no socket and only stands for the
/// sender of a datagram. It has no timeout: its owner decides when silence is the end.
/// </summary>
public sealed class UdpSocket(IPEndPoint point, NetworkStack stack) : ProtocolConn
{
    /// <summary>Milliseconds: as long as a player waits for another one.</summary>
    private const long LongestLinger = 60_000;

    /// <summary>Milliseconds. A device that hears nothing sends something several times a second.</summary>
    private const long LongSilence = 2000;

    private static readonly TimeSpan LingerInterval = TimeSpan.FromMilliseconds(50);

    private readonly Lock _lock = new();
    private IDatagramSocket? _socket;
    private volatile KcpStateObject? _state;
    private uint _conv;
    private byte[] _head = [];
    private Action _message = () => { };
    private Action? _close;
    private Action<Exception>? _error;
    private DatagramTest? _awaitsAnswer;
    private NetworkQuality _lastNetworkQuality = NetworkQuality.Good;

    /// <summary>When the last long silence was over. What was sent before is only confirmed a moment later.</summary>
    private long _heardAgainAt;
    private volatile bool _isConnected,
        _isClosed,
        _lingers;

    public UdpSocket(IPEndPoint point)
        : this(point, NetworkStack.Own) { }

    /// <summary>Whether the datagram is the one that is waited for. Any other changes nothing.</summary>
    internal delegate bool DatagramTest(ReadOnlySpan<byte> datagram, IPEndPoint sender);

    public IPEndPoint RemoteEndPoint { get; private set; } = point;

    /// <summary>Where the other side was called: its listening socket, if this side has made the link.</summary>
    internal IPEndPoint CalledPoint { get; private set; } = point;

    /// <summary>This device's own address in the conversation. The other side listens to no other.</summary>
    internal IPAddress LocalAddress { get; private set; } = IPAddress.None;

    /// <summary>The other side is a second game on this computer, which needs no network.</summary>
    internal bool StaysHere => LocalAddress.Equals(RemoteEndPoint.Address);

    /// <summary>This device still has the address that the other side listens to.</summary>
    internal bool HasNetwork =>
        StaysHere ? LocalAddress.Equals(stack.SourceFor(RemoteEndPoint)) : stack.IsInUse(LocalAddress);

    public bool Available { get; set; }
    public bool Writing { get; set; }
    public bool Connected => _isConnected && !_isClosed;
    internal bool IsClosed => _isClosed;

    /// <summary>It belongs to a room, and is not closed to make way for another.</summary>
    internal bool IsInRoom
    {
        get;
        set
        {
            field = value;
            HasBeenInRoom |= value;
        }
    }

    /// <summary>What the room has sent may still be on its way when it is left.</summary>
    internal bool HasBeenInRoom { get; private set; }

    /// <summary>Milliseconds of silence after which its owner closes it; the usual ones when null.</summary>
    internal long? Patience { get; set; }

    /// <summary>When the last datagram of the conversation arrived, on the network stack's clock.</summary>
    private long LastActivityTime { get; set; } = stack.Now;

    /// <summary>
    /// Milliseconds for which the other side was not heard, or has not heard this one: a line can break in one direction, and both
    /// sides must come to the same end.
    /// </summary>
    internal long Silence =>
        stack.Now - Math.Min(LastActivityTime, Math.Max(_heardAgainAt, _state?.UnconfirmedSince ?? long.MaxValue));

    /// <summary>The other side has confirmed everything that it was sent.</summary>
    internal bool IsConfirmed => _state?.UnconfirmedSince is null;

    public static bool IsPortAvailable(int port, IPAddress? address = null)
    {
        try
        {
            new DatagramSocket(new(address ?? IPAddress.Any, port)).Dispose();
            return true;
        }
        catch (Exception error) when (error is SocketException or ArgumentOutOfRangeException)
        {
            return false;
        }
    }

    /// <summary>The first free one of so many ports; -1 when all are taken.</summary>
    public static int FindAvailablePort(int startPort, int maxAttempts, IPAddress? address = null) =>
        Enumerable.Range(startPort, maxAttempts).FirstOrDefault(port => IsPortAvailable(port, address), -1);

    public void Connect(Action open, Action close, Action<Exception> error)
    {
        lock (_lock)
        {
            if (_isClosed)
                return;
            if (_state is null)
            {
                _close = close;
                _error = error;
                _state = new(_conv == 0 ? KcpStateObject.GenerateConv() : _conv, Output, _head, _message, stack);
                OpenSocket();
                // The client speaks first, so it cannot wait for a word from the other side.
                _isConnected = true;
            }
        }
        open();
    }

    public void Accept(ref byte[] head, Action message)
    {
        _head = head;
        _message = message;
    }

    public void Read(ref byte[] content, int length) => _state!.Read(content.AsSpan(0, length));

    public void Read(MemoryStream buffer, int length, Action finish) => _state!.Read(buffer, length, finish);

    public void Release() => _state?.Release();

    public void Write(byte[] content, int length, Action callback)
    {
        if (Connected || _lingers)
            _state?.Send(content.AsMemory(0, length), callback);
    }

    public void Refresh() => _state?.Update();

    public void Close()
    {
        lock (_lock)
        {
            if (_lingers)
                return;
            _isClosed = true;
            Available = false;
            _state?.Stop();
            _socket?.Dispose();
        }
        Interlocked.Exchange(ref _close, null)?.Invoke();
    }

    /// <summary>
    /// Closes the link for its owner, and goes on sending until the other side has everything: its line may be broken in this moment,
    /// and it would wait for a minute for somebody who has said goodbye.
    /// </summary>
    internal void CloseOnceConfirmed()
    {
        lock (_lock)
            _lingers = Connected;
        if (_lingers)
            _ = Linger(_state!);
        else
            Close();
    }

    private async Task Linger(KcpStateObject state)
    {
        _isClosed = true;
        Available = false;
        state.Stop();
        Interlocked.Exchange(ref _close, null)?.Invoke();
        for (var end = stack.Now + LongestLinger; stack.Now < end && state.UnconfirmedSince is not null; )
        {
            await Task.Delay(LingerInterval, stack.Time);
            KeepAddress();
            state.Update();
        }
        _lingers = false;
        Close();
    }

    /// <summary>
    /// Makes this the link to another device. The earlier conversation is given up without a word to its owner, and the
    /// next <see cref="Connect"/> begins a new one.
    /// </summary>
    public void Replace(IPEndPoint point)
    {
        lock (_lock)
        {
            _state?.Stop();
            _socket?.Dispose();
            _state = null;
            _socket = null;
            _close = null;
            _error = null;
            _awaitsAnswer = null;
            _conv = 0;
            _lastNetworkQuality = NetworkQuality.Good;
            _isConnected = false;
            _isClosed = false;
            Available = false;
            RemoteEndPoint = CalledPoint = point;
            LastActivityTime = stack.Now;
        }
    }

    /// <summary>Tunes the conversation when the quality of the line has changed.</summary>
    public void CheckAndUpdateNetworkStatus(LocalNetworkStatus localNetworkStatus)
    {
        var quality = localNetworkStatus.GetCurrentStatus().quality;
        if (quality == _lastNetworkQuality)
            return;
        _lastNetworkQuality = quality;
        AdjustKcpParameters(quality);
        PlatformLog.Info($"[UdpSocket] Network quality changed to {quality}, KCP parameters adjusted");
    }

    public void AdjustKcpParameters(NetworkQuality quality) => _state?.Tune(quality);

    public override string ToString() => $"udp {RemoteEndPoint}";

    /// <summary>
    /// Sends a handshake datagram from this link's own socket. What comes back goes to the callback, until it has its answer.
    /// Without one, the datagram is a repetition: its answer may have come in this moment.
    /// </summary>
    internal void Shake(byte[] datagram, DatagramTest? answered = null)
    {
        lock (_lock)
        {
            if (_isClosed)
                return;
            if (answered is not null)
                _awaitsAnswer = answered;
            OpenSocket();
            if (_isConnected)
                KeepAddress();
        }
        Output(datagram);
    }

    /// <summary>The handshake has settled the conversation's id and the other side's socket.</summary>
    /// <param name="called">The own address that the other side has called. It may be that of a second network card.</param>
    internal void Establish(uint conv, IPEndPoint remote, IPAddress? called = null)
    {
        _conv = conv;
        RemoteEndPoint = remote;
        LocalAddress = stack.SourceFor(remote);
        // This side may have called from another address than it speaks from by now.
        called ??= _socket?.CalledAddress;
        // Anybody can call a broadcast address too.
        if (called is not null && !called.Equals(LocalAddress) && stack.IsInUse(called))
            LocalAddress = called;
        LastActivityTime = stack.Now;
        _isConnected = true;
    }

    /// <summary>Whether this link was made by that handshake.</summary>
    internal bool IsOf(uint conv, IPEndPoint remote) => Connected && _conv == conv && RemoteEndPoint.Equals(remote);

    /// <summary>Whether the datagram belongs to the conversation that the handshake has settled.</summary>
    internal bool IsSpokenTo(ReadOnlySpan<byte> datagram) =>
        datagram.Length >= Kcp.HeaderLength && UdpServer.ReadUintAfter(datagram, 0) == _conv;

    /// <summary>
    /// A second network card, such as a cable that is plugged in beside the Wi-Fi, may change the address from which this device
    /// speaks, and the other side listens to the first one only. So the socket is bound to that. Until then it is not: it must
    /// outlive an address that goes with the cable and comes back.
    /// </summary>
    internal void KeepAddress()
    {
        lock (_lock)
        {
            if (_isClosed && !_lingers)
                return;
            if (_socket is not { LocalEndPoint: var bound } || bound.Address.Equals(LocalAddress))
                return;
            if (LocalAddress.Equals(stack.SourceFor(RemoteEndPoint)) || !HasNetwork)
                return;
            _socket.Dispose();
            try
            {
                OpenSocket(new(LocalAddress, bound.Port));
            }
            catch (SocketException)
            {
                // The address has just gone.
                _socket = null;
                OpenSocket();
            }
        }
    }

    private void OpenSocket()
    {
        if (_socket is not null)
            return;
        var any = RemoteEndPoint.AddressFamily == AddressFamily.InterNetworkV6 ? IPAddress.IPv6Any : IPAddress.Any;
        OpenSocket(new(any, 0));
    }

    private void OpenSocket(IPEndPoint own)
    {
        _socket = stack.Open(own);
        _socket.StartReceiving(OnDatagram, error => _error?.Invoke(error), isOfLink: true);
    }

    private void Output(ReadOnlySpan<byte> datagram) => _socket?.Send(datagram, RemoteEndPoint);

    internal void OnDatagram(ReadOnlySpan<byte> datagram, IPEndPoint sender)
    {
        if (!sender.Address.Equals(RemoteEndPoint.Address))
            return;
        if (Interlocked.Exchange(ref _awaitsAnswer, null) is { } answered)
        {
            if (!answered(datagram, sender))
                Interlocked.CompareExchange(ref _awaitsAnswer, answered, null);
            return;
        }
        // Whoever has recorded a datagram can send it again from another port. It must not draw our answers there.
        if (!sender.Equals(RemoteEndPoint) || _state?.Append(datagram) != true)
        {
            LogTools.Info("[UDP] a datagram from {0} is no part of the conversation", [sender]);
            return;
        }
        if (stack.Now - LastActivityTime > LongSilence)
            _heardAgainAt = stack.Now;
        LastActivityTime = stack.Now;
    }
}
