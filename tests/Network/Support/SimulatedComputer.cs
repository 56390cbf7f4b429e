namespace Hexmarch.Tests;

using System.Net;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>It reaches a <see cref="SimulatedServer"/> over a line for each kind of link.</summary>
internal sealed class SimulatedComputer(SimulatedServer server, SimulatedTime time, Random random)
    : NetworkStack,
        IRoomComputer
{
    private readonly SimulatedLine _web = new(server, time, random),
        _tcp = new(server, time, random);
    private readonly string _address = $"10.0.{random.Next(256)}.{random.Next(256)}";

    public override TimeProvider Time => time;
    public DevelopmentServer Server => server.Server;
    public bool ServerStandsStill => server.StandsStill;

    public override ProtocolConn OpenTcp(IPEndPoint server) =>
        new SimulatedLink(_tcp, end => new TcpLink(end.AsStream(), end.ShutDown) { Address = _address });

    public override ProtocolConn OpenWebSocket(Uri url, Uri? address, bool keepsLinks) =>
        new SimulatedLink(
            _web,
            end => new WebSocketLink(end.AsWebSocket(), url.Host) { Address = _address, KeepsLinks = keepsLinks }
        );

    public Peer StartGame(string id, string token) => new(id, token, port: 0, this);

    public void Break(RoomStep step)
    {
        SimulatedLine[] both = [_web, _tcp];
        var one = both[(step.Whom + 1) % 2];
        switch (step.Action)
        {
            case RoomAction.ServerHangs:
                server.StandStill(step.Outage);
                break;
            case RoomAction.ServerRestarts:
                server.Restart();
                break;
            case RoomAction.CutOneLink:
                one.Cut(0);
                break;
            case RoomAction.SilenceOneLink:
                one.Silence(step.Outage);
                break;
            case RoomAction.Cut:
                Array.ForEach(both, line => line.Cut(step.Outage));
                break;
            case RoomAction.Silence:
                Array.ForEach(both, line => line.Silence(step.Outage));
                break;
            case RoomAction.Stall:
                Array.ForEach(both, line => line.Stall(step.Outage));
                break;
            case RoomAction.Slow:
                Array.ForEach(both, line => line.Slow(step.Outage));
                break;
        }
    }

    /// <summary>Each trouble ends by itself.</summary>
    public void Mend() { }

    public void Dispose() { }
}
