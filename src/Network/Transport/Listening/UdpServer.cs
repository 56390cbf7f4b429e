namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;
using Hexmarch;

/// <summary>
/// The listening UDP socket on the local network. It sends and receives frames as single datagrams, which is how rooms
/// are found, and keeps one KCP link for each address that talks to it.
/// </summary>
public sealed partial class UdpServer : ProtocolServer
{
    /// <summary>So many ports after the wanted one are tried when it is taken.</summary>
    public const int SparePorts = 10;

    public const int MostPeers = 64;

    /// <summary>Milliseconds between two refreshes from which on this program itself has stood still.</summary>
    private const long Stall = 1000;

    /// <summary>Milliseconds of silence until a device that calls again gets a new link. A working one is heard every second.</summary>
    public const int LivelyFor = 3000;

    private readonly NetworkStack _stack;
    private readonly IDatagramSocket _socket;
    private readonly Action<UdpSocket, ReadOnlySpan<byte>> _accept;
    private long _refreshedAt,
        _resumedAt,
        _wokeAt;
    private readonly int[] _discoveryPorts;

    /// <summary>
    /// Guards the table only. Peers are updated and closed outside it, since that runs room handlers.
    /// </summary>
    private readonly Lock _lock = new();
    private volatile UdpSocket[] _peerList = [];
    private volatile bool _isListening = true,
        _isClosed;

    private UdpServer(
        NetworkStack stack,
        IDatagramSocket socket,
        Action<UdpSocket, ReadOnlySpan<byte>> accept,
        int[] discoveryPorts
    )
    {
        _stack = stack;
        _refreshedAt = stack.Now;
        _socket = socket;
        _accept = accept;
        _discoveryPorts = discoveryPorts;
        socket.StartReceiving(
            OnClientDiscovery,
            error => NetworkLog.Caught("[UDP] the listening socket failed", error),
            isOfLink: false
        );
    }

    public int ActualPort => _socket.LocalEndPoint.Port;

    /// <summary>A peer that is silent for longer is closed.</summary>
    public TimeSpan SocketTimeout { get; set; } = TimeSpan.FromSeconds(11);

    /// <summary>Closes the link of a waiting room that has fallen silent, and tells the other side.</summary>
    public Action<UdpSocket>? HangUp { get; set; }

    /// <param name="accept">Gets each new link with no bytes, and each datagram frame with its sender.</param>
    public static UdpServer Listen(
        NetworkStack stack,
        IPEndPoint point,
        Action<UdpSocket, ReadOnlySpan<byte>> accept,
        int[] discoveryPorts
    )
    {
        try
        {
            var server = new UdpServer(stack, BindFreePort(stack, point), accept, discoveryPorts);
            LogTools.Info(
                "[UDP] UdpServer created, originalPort={0}, actualPort={1}, discoveryPorts=[{2}]",
                [point.Port, server.ActualPort, string.Join(',', discoveryPorts)]
            );
            return server;
        }
        catch (Exception error) when (error is SocketException or InvalidOperationException)
        {
            throw new InvalidOperationException(
                $"Failed to create UDP client on port {point.Port}: {error.Message}",
                error
            );
        }
    }

    public bool Resume() => _isListening = true;

    /// <summary>Frames are discarded from now on; handshakes are still answered.</summary>
    public bool Pause()
    {
        _isListening = false;
        return true;
    }

    public void Refresh()
    {
        var now = _stack.Now;
        // While both sides load a battle, nobody pings: such a silence says nothing about the line.
        if (now - _refreshedAt > Stall)
            _resumedAt = now;
        if (now - _refreshedAt > SocketTimeout.TotalMilliseconds)
            _wokeAt = now;
        _refreshedAt = now;
        ForgetSilentCallers();
        foreach (var peer in _peerList)
        {
            var isSilent = IsSilentTooLong(peer, now);
            // The line may recover in one direction only. Whoever then hears the other side would wait for another whole timeout.
            if (isSilent && peer is { IsInRoom: true, IsClosed: false, Patience: null })
                HangUp?.Invoke(peer);
            if (isSilent || peer.IsClosed)
                Disconnect(peer);
            else
                peer.Refresh();
        }
    }

    public void Disconnect(ProtocolConn conn)
    {
        if (conn is not UdpSocket peer)
            return;
        lock (_lock)
        {
            if (!_peerList.Contains(peer))
                return;
            _peerList = [.. _peerList.Where(other => other != peer)];
        }
        peer.Close();
    }

    public void Close()
    {
        lock (_lock)
            _isClosed = true;
        _socket.Dispose();
        ForgetSilentCallers();
        foreach (var peer in _peerList)
            Disconnect(peer);
    }

    /// <summary>Closes the peer of that address, whatever its port.</summary>
    public void RemoveSocket(IPEndPoint endPoint)
    {
        if (PeerAt(endPoint.Address) is { } peer)
            Disconnect(peer);
    }

    public int GetActiveSocketCount() => _peerList.Length;

    public void Direct(UdpSocket conn, ReadOnlySpan<byte> datagram) => _socket.Send(datagram, conn.RemoteEndPoint);

    public void Broadcast(ReadOnlySpan<byte> datagram)
    {
        var addresses = _stack.BroadcastAddresses();
        foreach (var port in _discoveryPorts)
        {
            foreach (var address in addresses)
                _socket.Send(datagram, new(address, port));
        }
    }

    private void OnClientDiscovery(ReadOnlySpan<byte> datagram, IPEndPoint sender)
    {
        // Our own broadcast. A second program on this machine listens on another port and is heard.
        if (sender.Port == ActualPort && _stack.IsOwn(sender.Address))
            return;
        if (AnswerHandshake(datagram, sender) || datagram.IsEmpty)
            return;
        if (!_isListening)
        {
            LogTools.Info(
                "[UDP] Discarding broadcast from {0}: isListening=false, data.Length={1}",
                [sender, datagram.Length]
            );
            return;
        }
        // Another game on that computer has another port.
        var link = Array.Find(_peerList, peer => peer.Connected && peer.CalledPoint.Equals(sender));
        _accept(link ?? new(sender, _stack), datagram);
    }

    /// <summary>
    /// The other side comes to the same end at the same time, whoever's network is gone. After this computer has stood still, no link
    /// is closed for a while, since packets may still arrive. In a match only a long sleep counts: a busy computer stalls all the
    /// time, and the others would wait for ever.
    /// </summary>
    private bool IsSilentTooLong(UdpSocket peer, long now)
    {
        var timeout = SocketTimeout.TotalMilliseconds;
        return peer.Patience is { } patience
            ? peer.Silence > patience && now - _wokeAt > timeout
            : peer.Silence > timeout && now - _resumedAt > timeout;
    }

    private UdpSocket? PeerAt(IPAddress address) =>
        Array.Find(_peerList, peer => peer.RemoteEndPoint.Address.Equals(address));

    /// <summary>
    /// Begins the conversation of a new link, in place of an earlier one to its address: a device that starts again gets a
    /// fresh one. A link that a running match waits for stays beside it, until the match has another for that member.
    /// </summary>
    private bool Keep(UdpSocket peer, bool replacesLively = false)
    {
        UdpSocket? former;
        lock (_lock)
        {
            // A repeated handshake has made the link wait for its first word once more.
            if (_peerList.Contains(peer))
                return true;
            var address = peer.RemoteEndPoint.Address;
            former = Array.Find(
                _peerList,
                known => known.Patience is null && known.RemoteEndPoint.Address.Equals(address)
            );
            if (former is { IsClosed: false, Silence: < LivelyFor } && (!replacesLively || former.IsInRoom))
                return false;
            // Anybody can have many addresses, and needs a link only for the moment in which he asks to join.
            if (former is null && _peerList.Length >= MostPeers)
                former = Array.Find(_peerList, known => !known.IsInRoom);
            if (_isClosed || (former is null && _peerList.Length >= MostPeers))
            {
                LogTools.Warn("[UDP] no room for a link to {0}", [peer.RemoteEndPoint]);
                return false;
            }
            _callers.Remove(peer);
            _peerList = [.. _peerList.Where(other => other != former), peer];
        }
        former?.Close();
        _accept(peer, []);
        return true;
    }

    private static IDatagramSocket BindFreePort(NetworkStack stack, IPEndPoint point)
    {
        try
        {
            return stack.Open(point);
        }
        catch (SocketException error) when (error.SocketErrorCode == SocketError.AddressAlreadyInUse)
        {
            var port = UdpSocket.FindAvailablePort(point.Port + 1, SparePorts, point.Address);
            if (port < 0)
            {
                throw new InvalidOperationException(
                    $"Unable to find an available port starting from {point.Port + 1}. All ports in range are in use."
                );
            }
            PlatformLog.Warning($"[UDP] Using alternative port {port} instead of {point.Port}");
            return stack.Open(new(point.Address, port));
        }
    }
}
