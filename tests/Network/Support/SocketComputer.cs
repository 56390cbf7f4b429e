namespace Hexmarch.Tests;

using Hexmarch.Servers;

/// <summary>It reaches the servers over real sockets.</summary>
internal sealed class SocketComputer : IRoomComputer
{
    private readonly RestlessServer _server;
    private readonly Line _web,
        _tcp;
    private bool _isSilent;

    public SocketComputer(RestlessServer server)
    {
        _server = server;
        var address = Line.NewAddress();
        _web = new(Server.EndPoint.Port) { Address = address };
        _tcp = new(Server.Centre.TcpPort!.Value) { Address = address };
    }

    public DevelopmentServer Server => _server.Server;
    public bool ServerStandsStill => _server.StandsStill;

    public Peer StartGame(string id, string token) => new(id, token, _web.Port) { GrantedPort = _tcp.Port };

    public void Break(RoomStep step)
    {
        switch (step.Action)
        {
            case RoomAction.ServerHangs:
                _server.StandStill(step.Outage);
                return;
            case RoomAction.ServerRestarts:
                _server.Restart();
                return;
            case RoomAction.CutOneLink:
                var line = step.Whom % 2 == 0 ? _tcp : _web;
                line.Cut();
                line.Mend();
                return;
        }
        _isSilent = step.Action == RoomAction.Silence;
        foreach (var line in new[] { _web, _tcp })
        {
            if (_isSilent)
                line.Swallow();
            else
                line.Cut();
        }
    }

    /// <summary>What a silent line has lost never comes, so its connections are over.</summary>
    public void Mend()
    {
        foreach (var line in new[] { _web, _tcp })
        {
            if (_isSilent)
                line.Cut();
            line.Mend();
        }
    }

    public void Dispose()
    {
        _web.Dispose();
        _tcp.Dispose();
    }
}
