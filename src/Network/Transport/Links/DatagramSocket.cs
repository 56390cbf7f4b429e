namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;

/// <summary>A bound UDP socket that hands each datagram to a handler, one at a time, on a thread of the pool.</summary>
internal sealed class DatagramSocket : IDisposable
{
    private const int LongestDatagram = 65_535;

    /// <summary>
    /// For the socket of one link: what an Ethernet frame holds. Anybody can make a listening device open thousands of them a second,
    /// and large buffers would keep the garbage collector busy.
    /// </summary>
    public const int LongestOfLink = 1500;

    private volatile bool _isClosed;

    public DatagramSocket(IPEndPoint local)
    {
        Socket = new(local.AddressFamily, SocketType.Dgram, System.Net.Sockets.ProtocolType.Udp);
        try
        {
            Socket.Bind(local);
        }
        catch (SocketException)
        {
            Socket.Dispose();
            throw;
        }
        LocalEndPoint = (IPEndPoint)Socket.LocalEndPoint!;
    }

    public Socket Socket { get; }
    public IPEndPoint LocalEndPoint { get; }

    /// <summary>Where the datagram that is being handled was sent: one of this device's addresses, or a broadcast one.</summary>
    public IPAddress? CalledAddress { get; private set; }

    /// <param name="longest">A longer datagram is cut off or dropped.</param>
    public void StartReceiving(
        Action<ReadOnlySpan<byte>, IPEndPoint> received,
        Action<Exception> failed,
        int longest = LongestDatagram
    ) => _ = Task.Run(() => Receive(received, failed, longest));

    /// <summary>Datagrams may get lost anyway, so a failure is only logged.</summary>
    public void Send(ReadOnlySpan<byte> datagram, IPEndPoint target)
    {
        try
        {
            Socket.SendTo(datagram, target);
        }
        catch (Exception error) when (error is SocketException or ObjectDisposedException)
        {
            LogTools.Info("[UDP] Failed to send to {0}: {1}", [target, error.Message]);
        }
    }

    public void Dispose()
    {
        _isClosed = true;
        Socket.Dispose();
    }

    private async Task Receive(Action<ReadOnlySpan<byte>, IPEndPoint> received, Action<Exception> failed, int longest)
    {
        var buffer = new byte[longest];
        while (!_isClosed)
        {
            SocketReceiveMessageFromResult datagram;
            try
            {
                datagram = await Socket.ReceiveMessageFromAsync(buffer.AsMemory(), LocalEndPoint);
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
