namespace Kiv.Halvex.Network;

using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Hexmarch;

/// <summary>
/// One side sends CONNECT and a conversation id from a new socket to the other's listening socket. The other answers
/// CONNECTED from a new socket of its own, and KCP runs between the two new ones. AUTH asks the receiver to begin.
/// <para>Anybody can send these datagrams in another device's name. So a caller gets a link only with the first word of the
/// conversation, which nobody can say without having received our answer.</para>
/// </summary>
public sealed partial class UdpServer
{
    // Every version of the game must know these.
    public static ReadOnlySpan<byte> ConnectMessage => "6f1c2a94-53be-4d07-9a18-c0e47b3d82f5"u8;
    public static ReadOnlySpan<byte> ConnectedMessage => "b83e07d1-9c46-4f2a-85d3-1a7f60c9e4b2"u8;
    public static ReadOnlySpan<byte> AuthMessage => "2d59f8c3-e1a0-47b6-b274-98c5d03e6a17"u8;

    /// <summary>CONNECT is sent again after so long without an answer.</summary>
    private static readonly TimeSpan HandshakeInterval = TimeSpan.FromSeconds(0.5);

    /// <summary>Each costs a socket. A device calls once, and repeats the same call.</summary>
    private const int MostCallers = 128,
        MostCallersOfADevice = 4;

    /// <summary>Milliseconds that a caller has for the first word, also while its address sends new calls all the time.</summary>
    private const long TimeForFirstWord = 250;

    /// <summary>Those that we have answered, and that have not spoken yet.</summary>
    private readonly List<UdpSocket> _callers = [];

    public TimeSpan HandshakeTimeout { get; set; } = TimeSpan.FromSeconds(5);

    /// <summary>
    /// Opens a new link to the listening socket of another device. Exactly one of the callbacks is called.
    /// </summary>
    public void ConnectTo(IPEndPoint target, Action<ProtocolConn>? onConnected, Action<string>? onFailed)
    {
        LogTools.Info("[UDP] ConnectTo: {0}", [target]);
        var peer = new UdpSocket(target, _stack);
        var conv = KcpStateObject.GenerateConv();
        var isDecided = false;
        try
        {
            peer.Shake(ConnectDatagram(conv), OnAnswer);
            _ = Insist();
        }
        catch (SocketException error)
        {
            FailUnlessDecided(error.Message);
        }

        async Task Insist()
        {
            for (var waited = HandshakeInterval; waited < HandshakeTimeout; waited += HandshakeInterval)
            {
                await Task.Delay(HandshakeInterval, _stack.Time);
                if (Volatile.Read(ref isDecided))
                    return;
                peer.Shake(ConnectDatagram(conv));
            }
            await Task.Delay(HandshakeInterval, _stack.Time);
            FailUnlessDecided("Connection timeout");
        }

        bool OnAnswer(ReadOnlySpan<byte> answer, IPEndPoint sender)
        {
            if (!answer.SequenceEqual(ConnectedMessage))
                return false;
            if (Interlocked.Exchange(ref isDecided, true))
                return true;
            peer.Establish(conv, sender);
            if (Keep(peer, replacesLively: true))
                onConnected?.Invoke(peer);
            else
                Fail("UDP server not available");
            return true;
        }

        void FailUnlessDecided(string reason)
        {
            if (!Interlocked.Exchange(ref isDecided, true))
                Fail(reason);
        }

        void Fail(string reason)
        {
            PlatformLog.Warning($"[UDP] ConnectTo {target} failed: {reason}");
            peer.Close();
            NetworkLog.Guard("[UDP] ConnectTo error", () => onFailed?.Invoke(reason));
        }
    }

    /// <summary>Asks every device on the network to open a link to this one.</summary>
    public void SendAuth()
    {
        if (_isListening)
            Broadcast(AuthMessage);
    }

    /// <summary>Whether both begin with the same bytes.</summary>
    public static bool CompareBits(ReadOnlySpan<byte> data1, ReadOnlySpan<byte> data2, int length) =>
        Math.Min(data1.Length, data2.Length) >= length && data1[..length].SequenceEqual(data2[..length]);

    public static uint ReadUintAfter(ReadOnlySpan<byte> data, int offset) =>
        BinaryPrimitives.ReadUInt32LittleEndian(data[offset..]);

    private bool AnswerHandshake(ReadOnlySpan<byte> datagram, IPEndPoint sender)
    {
        if (datagram.SequenceEqual(AuthMessage))
        {
            // Anybody can ask in the name of a linked device, and a link is silent while its battle loads.
            if (PeerAt(sender.Address) is not { Connected: true } && !CallsTooOften(sender.Address))
                MakeConnect(sender);
            return true;
        }
        var marker = ConnectMessage.Length;
        if (datagram.Length != marker + sizeof(uint) || !CompareBits(datagram, ConnectMessage, marker))
            return false;

        var conv = ReadUintAfter(datagram, marker);
        LogTools.Info("[UDP] Connect agent receive point: {0} {1}", [sender, conv]);
        if (Array.Find(_peerList, peer => peer.IsOf(conv, sender)) is { } known)
            known.Shake(ConnectedMessage.ToArray());
        else if (KnownCaller(conv, sender) is { } caller)
            AwaitFirstWord(caller);
        else if (!CallsTooOften(sender.Address))
            AwaitFirstWord(NewCaller(conv, sender));
        return true;
    }

    /// <summary>One whose first answer was lost.</summary>
    private UdpSocket? KnownCaller(uint conv, IPEndPoint sender)
    {
        lock (_lock)
            return _callers.Find(caller => caller.IsOf(conv, sender));
    }

    private UdpSocket NewCaller(uint conv, IPEndPoint sender)
    {
        var caller = new UdpSocket(sender, _stack);
        caller.Establish(conv, sender, _socket.CalledAddress);
        AddCaller(caller);
        return caller;
    }

    private bool CallsTooOften(IPAddress address)
    {
        lock (_lock)
            return CallersFrom(address) is { Count: >= MostCallersOfADevice } own && own[0].Silence < TimeForFirstWord;
    }

    private List<UdpSocket> CallersFrom(IPAddress address) =>
        _callers.FindAll(caller => caller.RemoteEndPoint.Address.Equals(address));

    private void AwaitFirstWord(UdpSocket caller)
    {
        caller.Shake(ConnectedMessage.ToArray(), OnWord);

        // KCP repeats a word that comes while the device's former link still works.
        bool OnWord(ReadOnlySpan<byte> word, IPEndPoint sender)
        {
            if (!caller.IsSpokenTo(word) || !Keep(caller))
                return false;
            caller.OnDatagram(word, sender);
            return true;
        }
    }

    private void MakeConnect(IPEndPoint target)
    {
        LogTools.Info("[UDP] make Connect receive point: {0}", [target]);
        var caller = new UdpSocket(target, _stack);
        var conv = KcpStateObject.GenerateConv();
        AddCaller(caller);
        caller.Shake(ConnectDatagram(conv), OnAnswer);

        bool OnAnswer(ReadOnlySpan<byte> answer, IPEndPoint sender)
        {
            if (!answer.SequenceEqual(ConnectedMessage))
                return false;
            caller.Establish(conv, sender);
            Keep(caller);
            return true;
        }
    }

    /// <summary>The oldest caller of the same device makes way for the newest, or else the oldest of all.</summary>
    private void AddCaller(UdpSocket caller)
    {
        UdpSocket? oldest = null;
        lock (_lock)
        {
            var own = CallersFrom(caller.RemoteEndPoint.Address);
            if (own.Count >= MostCallersOfADevice)
                oldest = own[0];
            else if (_callers.Count >= MostCallers)
                oldest = _callers[0];
            if (oldest is not null)
                _callers.Remove(oldest);
            _callers.Add(caller);
        }
        oldest?.Close();
    }

    private void ForgetSilentCallers()
    {
        List<UdpSocket> silent;
        lock (_lock)
        {
            silent = _callers.FindAll(caller => _isClosed || caller.Silence > SocketTimeout.TotalMilliseconds);
            _callers.RemoveAll(silent.Contains);
        }
        silent.ForEach(caller => caller.Close());
    }

    private static byte[] ConnectDatagram(uint conv)
    {
        byte[] datagram = [.. ConnectMessage, 0, 0, 0, 0];
        BinaryPrimitives.WriteUInt32LittleEndian(datagram.AsSpan(ConnectMessage.Length), conv);
        return datagram;
    }
}
