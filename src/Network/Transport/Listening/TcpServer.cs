namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;

/// <summary>The counterpart of a TCP link, for a device that serves others that way. Rooms on the local network use UDP.</summary>
public sealed class TcpServer : ProtocolServer
{
    private readonly TcpListener _listener;
    private volatile bool _isClosed;

    internal TcpServer(IPEndPoint point, Action<ProtocolConn> accept)
    {
        _listener = new(point);
        _listener.Start();
        LocalEndPoint = (IPEndPoint)_listener.LocalEndpoint;
        _ = Task.Run(() => WaitForClients(accept));
    }

    public IPEndPoint LocalEndPoint { get; }

    public void Close()
    {
        _isClosed = true;
        _listener.Stop();
    }

    public void Disconnect(ProtocolConn conn)
    {
        if (conn is TcpSocket)
            conn.Close();
    }

    public void Refresh() { }

    public bool Pause() => false;

    public bool Resume() => false;

    private async Task WaitForClients(Action<ProtocolConn> accept)
    {
        while (!_isClosed)
        {
            try
            {
                var socket = await _listener.AcceptSocketAsync();
                // An owner who takes his time must not keep the next one waiting.
                _ = Task.Run(() => HandOn(new(socket), accept));
            }
            catch (Exception error)
            {
                if (!_isClosed)
                    NetworkLog.Caught("[ SOCKET ] a TCP connection was not accepted", error);
            }
        }
    }

    private static void HandOn(TcpSocket link, Action<ProtocolConn> accept) =>
        NetworkLog.Guard("[ SOCKET ] a TCP connection was not accepted", () => accept(link));
}
