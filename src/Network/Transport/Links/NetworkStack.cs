namespace Kiv.Halvex.Network;

using System.Net;

/// <summary>
/// What the network uses of its computer: the clock, the addresses and the sockets. Tests put devices of their own into a simulated
/// network.
/// </summary>
public class NetworkStack
{
    public static readonly NetworkStack Own = new();

    /// <summary>For all timeouts of the local network.</summary>
    public virtual TimeProvider Time => TimeProvider.System;

    /// <summary>Milliseconds of a clock that nobody sets.</summary>
    public long Now => (long)(Time.GetTimestamp() * 1000.0 / Time.TimestampFrequency);

    /// <summary>Read afresh when they may have changed a moment ago.</summary>
    public virtual IEnumerable<IPAddress> CurrentAddresses()
    {
        LocalAddresses.RefreshIPAddressCache();
        return LocalAddresses.GetLocalIPAddresses();
    }

    /// <inheritdoc cref="LocalAddresses.IsLocalAddress"/>
    public virtual bool IsOwn(IPAddress address) => LocalAddresses.IsLocalAddress(address);

    /// <inheritdoc cref="LocalAddresses.IsInUse"/>
    public virtual bool IsInUse(IPAddress own) => LocalAddresses.IsInUse(own);

    /// <inheritdoc cref="LocalAddresses.SourceFor"/>
    public virtual IPAddress SourceFor(IPEndPoint remote) => LocalAddresses.SourceFor(remote);

    /// <inheritdoc cref="LocalAddresses.BroadcastAddresses"/>
    public virtual IPAddress[] BroadcastAddresses() => LocalAddresses.BroadcastAddresses();

    /// <exception cref="System.Net.Sockets.SocketException">The port is taken, or the address is not ours.</exception>
    public virtual IDatagramSocket Open(IPEndPoint own) => new DatagramSocket(own);

    public virtual ProtocolConn OpenTcp(IPEndPoint server) => new TcpSocket(server);

    /// <inheritdoc cref="WebSocketAgent(Uri, Uri?, bool)"/>
    public virtual ProtocolConn OpenWebSocket(Uri url, Uri? address, bool keepsLinks) =>
        new WebSocketAgent(url, address, keepsLinks);
}
