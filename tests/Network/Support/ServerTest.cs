namespace Hexmarch.Tests;

using System.Net;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

/// <summary>
/// A test against the development servers. Their timeouts and limits of speed are out of reach unless the test sets them.
/// </summary>
public abstract class ServerTest : NetworkTest
{
    protected static readonly TimeSpan Soon = TimeSpan.FromMilliseconds(300);

    private static readonly Limit Unlimited = new(atOnce: int.MaxValue, perSecond: int.MaxValue);

    private readonly Dictionary<Peer, (Line Web, Line? Tcp)> _lines = [];
    private DevelopmentServer? _server;

    /// <summary>Set it before the first use of the server.</summary>
    protected SocketOptions Sockets { get; set; } =
        PatientServers.Sockets with
        {
            TrafficOfALink = Unlimited,
            TrafficOfAnAddress = Unlimited,
            NewConnections = Unlimited,
            ConnectionsOfAnAddress = int.MaxValue,
            RoomListAge = TimeSpan.FromTicks(-1),
        };

    /// <summary>The server's clock. Set it before the first use of the server.</summary>
    protected TimeProvider Time { get; set; } = TimeProvider.System;

    protected DevelopmentServer Server => _server ??= Start();
    protected int Port => Server.EndPoint.Port;

    protected string NewPlayer() => Server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;

    protected void Befriend(string one, string other)
    {
        Assert.True(Server.Friendships.Ask(one, other));
        Assert.True(Server.Friendships.Answer(sender: one, addressee: other, accepts: true));
    }

    /// <summary>A new player behind lines of its own, not connected yet.</summary>
    protected Peer NewPeer(string? id = null, string? token = null)
    {
        id ??= NewPlayer();
        var web = Own(new Line(Port));
        var tcp = Server.Centre.TcpPort is { } port ? Own(new Line(port)) : null;
        var peer = Own(
            new Peer(id, token ?? Server.Tokens.Issue(TokenKind.Centre, id), web.Port) { GrantedPort = tcp?.Port }
        );
        _lines[peer] = (web, tcp);
        Pumps.Add(peer.Pump);
        return peer;
    }

    /// <summary>Returns when the centre knows the player, and carries its traffic on TCP if it offers that.</summary>
    protected Peer Connect(Peer? peer = null)
    {
        peer ??= NewPeer();
        peer.Proxy.Join();
        Until(() =>
        {
            // On a busy machine the first attempt may fail.
            if (!peer.Centre.IsStarting)
                peer.Proxy.Join();
            return peer.IsAuthenticated;
        });
        // The answer to the reopen, and behind it the first pong.
        Until(() => _lines[peer].Tcp is null or { BytesDown: > 34 });
        return peer;
    }

    /// <summary>The player leaves for good.</summary>
    protected void Forget(Peer peer)
    {
        Pumps.Remove(peer.Pump);
        peer.Dispose();
        WebLine(peer).Dispose();
        TcpLine(peer)?.Dispose();
        _lines.Remove(peer);
    }

    protected Line WebLine(Peer peer) => _lines[peer].Web;

    protected Line TcpLine(Peer peer) => _lines[peer].Tcp!;

    protected void Cut(Peer peer)
    {
        _lines[peer].Web.Cut();
        _lines[peer].Tcp?.Cut();
        Until(() => !peer.Centre.IsConnected);
    }

    protected void Mend(Peer peer) => _lines[peer].Web.Mend();

    /// <summary>
    /// The rooms that the centre lists. Everything that the peer has sent before has been served by then.
    /// </summary>
    protected List<RoomInfo> ListRooms(Peer peer)
    {
        var reports = 0;
        peer.Events.OnGetRoomAllEvent += Count;
        peer.Rooms.RequestAllRooms();
        Until(() => reports >= 2);
        peer.Events.OnGetRoomAllEvent -= Count;
        return peer.Rooms.GetAllDiscoveredRooms();

        void Count(List<RoomInfo> _) => Interlocked.Increment(ref reports);
    }

    protected Peer Host(int places, string data = "map")
    {
        var master = Connect();
        master.Rooms.CreateRoom(data.GetBytes(), places, "1");
        UntilHeard(master, "admitted");
        return master;
    }

    protected Peer Join(Peer master, Peer? member = null)
    {
        member ??= Connect();
        ListRooms(member);
        member.Rooms.Join(master.Rooms.CurrentRoom!.identity!, "1");
        UntilHeard(master, $"{member.Id} joins");
        Until(() => member.Rooms.GetAllClient().Exists(client => client.isMaster));
        return member;
    }

    /// <summary>A running room; the first peer is its master.</summary>
    protected Peer[] StartRoom(int people)
    {
        var master = Host(people);
        Peer[] peers = [master, .. Enumerable.Range(1, people - 1).Select(_ => Join(master))];
        master.Rooms.StartRoom();
        Until(() => peers.All(peer => peer.Heard.Contains("start")));
        return peers;
    }

    /// <summary>The same port and the same database, but no session and no room.</summary>
    protected void RestartServer(Action whileDown)
    {
        var options = Server.Options;
        Server.Dispose();
        _server = null;
        whileDown();
        _server = DevelopmentServer.Start(options);
    }

    /// <summary>Apart from all servers.</summary>
    protected static Rooms RoomsOf(ServerOptions options) =>
        new(options, new(options.Time), new(), dropLinks: _ => { });

    private DevelopmentServer Start()
    {
        var folder = Own(new DataFolder());
        AtEnd(() => _server?.Dispose());
        var options = new ServerOptions(folder.At("servers"))
        {
            Listen = new(IPAddress.Loopback, FreePort.Find()),
            Sockets = Sockets,
            Time = Time,
        };
        return DevelopmentServer.Start(options);
    }
}
