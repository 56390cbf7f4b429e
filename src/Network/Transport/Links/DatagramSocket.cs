namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;

/// <summary>One of the system's. It calls the handler on a thread of the pool.</summary>
internal sealed class DatagramSocket : IDatagramSocket
{
    private const int LongestDatagram = 65_535;

    /// <summary>
    /// For the socket of one link: what an Ethernet frame holds. Anybody can make a listening device open thousands of them a second,
    /// and large buffers would keep the garbage collector busy.
    /// </summary>
    private const int LongestOfLink = 1500;

    /// <summary>Bytes that a listening socket keeps unread.</summary>
    private const int ListeningBuffer = 1 << 20;

    private readonly Socket _socket;
    private volatile bool _isClosed;

    public DatagramSocket(IPEndPoint local)
    {
        _socket = new(local.AddressFamily, SocketType.Dgram, System.Net.Sockets.ProtocolType.Udp);
        try
        {
            _socket.Bind(local);
        }
        catch (SocketException)
        {
            _socket.Dispose();
            throw;
        }
        LocalEndPoint = (IPEndPoint)_socket.LocalEndPoint!;
    }

    public IPEndPoint LocalEndPoint { get; }
    public IPAddress? CalledAddress { get; private set; }

    public void StartReceiving(Action<ReadOnlySpan<byte>, IPEndPoint> received, Action<Exception> failed, bool isOfLink)
    {
        if (!isOfLink)
        {
            _socket.EnableBroadcast = true;
            _socket.SendBufferSize = ListeningBuffer;
            _socket.ReceiveBufferSize = ListeningBuffer;
        }
        _ = Task.Run(() => Receive(received, failed, isOfLink ? LongestOfLink : LongestDatagram));
    }

    public void Send(ReadOnlySpan<byte> datagram, IPEndPoint target)
    {
        try
        {
            _socket.SendTo(datagram, target);
        }
        catch (Exception error) when (error is SocketException or ObjectDisposedException)
        {
            LogTools.Info("[UDP] Failed to send to {0}: {1}", [target, error.Message]);
        }
    }

    public void Dispose()
    {
        _isClosed = true;
        _socket.Dispose();
    }

    private async Task Receive(Action<ReadOnlySpan<byte>, IPEndPoint> received, Action<Exception> failed, int longest)
    {
        var buffer = new byte[longest];
        while (!_isClosed)
        {
            SocketReceiveMessageFromResult datagram;
            try
            {
                datagram = await _socket.ReceiveMessageFromAsync(buffer.AsMemory(), LocalEndPoint);
            }
            catch (SocketException error)
                when (error.SocketErrorCode is SocketError.ConnectionReset or SocketError.MessageSize)
            {
                // Windows reports here that an earlier datagram found its target closed, or that this one is too long.
                continue;
            }
            catch (Exception error) when (error is SocketException or ObjectDisposedException)
            {
                if (!_isClosed)
                    failed(error);
                return;
            }

            CalledAddress = datagram.PacketInformation.Address;
            try
            {
                received(buffer.AsSpan(0, datagram.ReceivedBytes), (IPEndPoint)datagram.RemoteEndPoint);
            }
            catch (Exception error)
            {
                NetworkLog.Caught($"[UDP] a datagram from {datagram.RemoteEndPoint} is dropped", error);
            }
        }
    }
}
