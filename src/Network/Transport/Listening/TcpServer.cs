namespace Kiv.Halvex.Network;

using System.Net;
using System.Net.Sockets;

/// <summary>The counterpart of a TCP link, for a device that serves others that way. Rooms on the local network use UDP.</summary>
public sealed class TcpServer : ProtocolServer
{
    private const string NotAccepted = "[ SOCKET ] a TCP connection was not accepted";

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
                var link = new TcpSocket(await _listener.AcceptSocketAsync());
                // An owner who takes his time must not keep the next one waiting.
                _ = Task.Run(() => NetworkLog.Guard(NotAccepted, () => accept(link)));
            }
            catch (Exception error)
            {
                if (!_isClosed)
                    NetworkLog.Caught(NotAccepted, error);
            }
        }
    }
}
