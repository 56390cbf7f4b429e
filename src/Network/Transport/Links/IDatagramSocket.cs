namespace Kiv.Halvex.Network;

using System.Net;

/// <summary>A bound UDP socket that hands each datagram to a handler, one at a time.</summary>
public interface IDatagramSocket : IDisposable
{
    IPEndPoint LocalEndPoint { get; }

    /// <summary>Where the datagram that is being handled was sent: one of this device's addresses, or a broadcast one.</summary>
    IPAddress? CalledAddress { get; }

    /// <param name="isOfLink">Only one other device speaks to it. A datagram that is longer than an Ethernet frame is cut off or dropped.</param>
    void StartReceiving(Action<ReadOnlySpan<byte>, IPEndPoint> received, Action<Exception> failed, bool isOfLink);

    /// <summary>Datagrams may get lost anyway, so a failure is only logged.</summary>
    void Send(ReadOnlySpan<byte> datagram, IPEndPoint target);
}
