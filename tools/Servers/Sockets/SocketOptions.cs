namespace Hexmarch.Servers;

/// <summary>The timeouts of the centre and the game server, and whether the centre offers TCP.</summary>
public sealed record SocketOptions
{
    /// <summary>
    /// The port of the centre's TCP links; 0 for a free one. Without it everything goes by WebSocket.
    /// </summary>
    public int? TcpPort { get; init; }

    /// <summary>A link that is silent for longer is closed.</summary>
    public TimeSpan SilentLink { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>Tests replace the limits of connections.</summary>
    public Limit TrafficOfALink { get; init; } = Limits.TrafficOfALink;
    public Limit TrafficOfAnAddress { get; init; } = Limits.TrafficOfAnAddress;
    public Limit NewConnections { get; init; } = Limits.NewConnections;

    /// <summary>
    /// What may wait for all clients together, also for those without a link. Beyond that, the address for which the most waits loses
    /// a client's links, or the session of one who has none.
    /// </summary>
    public long UnreadBytes { get; init; } = 128 << 20;

    /// <summary>
    /// All frames of the players' own matches. A match of an hour has 3 MB. Beyond that, the address whose masters have the most loses its
    /// largest match: only programs that fill their matches with noise need so much.
    /// </summary>
    public long MatchBytes { get; init; } = 512 << 20;

    /// <summary>The list of rooms is made anew after so long.</summary>
    public TimeSpan RoomListAge { get; init; } = TimeSpan.FromSeconds(0.5);

    /// <summary>Far below the usual limit of a process for open files.</summary>
    public int Connections { get; init; } = 4000;

    /// <summary>Many players may be behind one address. Each keeps two connections, with TCP three, and a few more for moments.</summary>
    public int ConnectionsOfAnAddress { get; init; } = 800;

    /// <summary>With those who are away.</summary>
    public int PlayersOfAnAddress { get; init; } = 250;

    /// <summary>
    /// Its other players wait in the queue. All matches of a room host stand still while it collects garbage, for as long as their worlds are
    /// large together.
    /// </summary>
    public int RankedMatchesOfAnAddress { get; init; } = 60;

    /// <summary>A session without a link lives on for so long.</summary>
    public TimeSpan SessionWithoutLink { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>The same while the session has a seat in a running room, and for a room host.</summary>
    public TimeSpan SeatInMatch { get; init; } = TimeSpan.FromSeconds(60);

    /// <summary>A master who is away for longer is replaced. In a waiting room, the others are told of any member who is.</summary>
    public TimeSpan MasterAway { get; init; } = TimeSpan.FromSeconds(5);

    /// <summary>
    /// The same for one whose link is merely silent. A master sends five frames a second, and without them nobody plays.
    /// </summary>
    public TimeSpan SilentMaster { get; init; } = TimeSpan.FromSeconds(5);

    /// <summary>The same for one whose link works, but who has made no frame for so long.</summary>
    public TimeSpan IdleMaster { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>
    /// The same for one who has got the role while the match is loaded, and makes no first frame. Some computers load for half a
    /// minute longer than others.
    /// </summary>
    public TimeSpan LoadingMaster { get; init; } = TimeSpan.FromSeconds(30);

    /// <summary>The same for whoever has started the match. The others leave the room when it has not begun after two minutes.</summary>
    public TimeSpan LoadingStarter { get; init; } = TimeSpan.FromSeconds(90);

    /// <summary>Frames may overtake each other on two links. A frame that is missing for longer is lost.</summary>
    public TimeSpan FrameGap { get; init; } = TimeSpan.FromSeconds(1);

    /// <summary>
    /// After so long in the queue, the empty seats go to bots. While somebody else is in the menu, it takes twice as long.
    /// </summary>
    public TimeSpan BotsAfter { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Whoever looks for a match and is silent for longer has lost the line, and would miss it. A client pings once a second.
    /// </summary>
    public TimeSpan SilentInQueue { get; init; } = TimeSpan.FromSeconds(2.5);

    /// <summary>The time that a room host has to set up a match.</summary>
    public TimeSpan RoomSetUp { get; init; } = TimeSpan.FromSeconds(10);
}
