namespace Hexmarch.Servers;

using Kiv.Halvex.Network;

/// <summary>How much one player or address may have of something: so much at once, and then so much a second.</summary>
public sealed class Limit(double atOnce, double perSecond)
{
    public double AtOnce => atOnce;
    public double PerSecond => perSecond;

    /// <summary>For something that ends with its own account, such as a link.</summary>
    public Allowance ForOne() => new(atOnce, perSecond);
}

/// <summary>
/// All rates of the servers. Each is here since without it a stranger could take a seat or an account, end or stall a match, keep others
/// from using their game, or fill the memory or the disk. <see cref="Allowances"/> knows who has used how much.
/// </summary>
public static class Limits
{
    private const double Hour = 3600,
        Day = 24 * Hour;

    /// <summary>
    /// Of an address: new accounts, which stay for good, and passwords, which could else be tried one after the other. Classes of a school
    /// start the game together.
    /// </summary>
    public static readonly Limit Logins = new(atOnce: 250, perSecond: 50 / Hour);

    /// <summary>
    /// Of an address, to the game server. Each keeps all others waiting for 70 ms. The game itself logs in with a token.
    /// </summary>
    public static readonly Limit Passwords = new(atOnce: 5, perSecond: 0.2);

    /// <summary>
    /// Of an address, since a program can make ever more players: kilobytes that stay on the disk, such as maps, likes and private chat.
    /// At once, each of 250 pupils has room for the largest map.
    /// </summary>
    public static readonly Limit Disk = new(atOnce: 1 << 20, perSecond: (100 << 10) / Day);

    /// <summary>Of an address. A program could else push everything else out of the log.</summary>
    public static readonly Limit LoggedRefusals = new(atOnce: 100, perSecond: 0.1);

    /// <summary>Of a player, for a ranked match. A room host builds a world for each, also when its players leave at once.</summary>
    public static readonly Limit Searches = new(atOnce: 10, perSecond: 0.1);

    /// <summary>Of a party. Each takes all its members into the queue, whatever they do.</summary>
    public static readonly Limit PartySearches = new(atOnce: 3, perSecond: 0.1);

    /// <summary>Of a player to one friend, into a party. Each opens a dialog over the friend's menu.</summary>
    public static readonly Limit Invitations = new(atOnce: 2, perSecond: 1 / 15.0);

    /// <summary>Of a player. Each shows up in the other's game, also one that is taken back at once.</summary>
    public static readonly Limit FriendRequests = new(atOnce: 10, perSecond: 0.2);

    /// <summary>Of a player: lines of chat. Each goes to all who are there.</summary>
    public static readonly Limit ChatLines = new(atOnce: 8, perSecond: 1 / 1.5);

    /// <summary>
    /// Of an address to one room. Each departure is a notice on the screens of the others, and one program can have any number of players.
    /// </summary>
    public static readonly Limit RoomJoins = new(RoomLimits.JoinsAtOnce, RoomLimits.JoinsPerSecond);

    /// <summary>Of an address to one room.</summary>
    public static readonly Limit RoomNews = new(RoomLimits.NewsAtOnce, RoomLimits.NewsPerSecond);

    /// <summary>Of a player.</summary>
    public static readonly Limit RoomChat = new(RoomLimits.ChatAtOnce, RoomLimits.ChatPerSecond);

    /// <summary>Of a player, to the master of the match. They go down a home line, in front of everybody's orders.</summary>
    public static readonly Limit ToMasters = new(RoomLimits.FromMemberAtOnce, RoomLimits.FromMemberPerSecond);

    /// <summary>
    /// The same of an address, to room hosts: as much as sixteen players may say. A school says less, and a host reads the messages of all
    /// its matches before it plays the next frame.
    /// </summary>
    public static readonly Limit ToRoomHosts = new(16 * ToMasters.AtOnce, 16 * ToMasters.PerSecond);

    /// <summary>
    /// Of a player, to the game server. All others wait while each is served, and what a member of a party says goes to the rest. The menu
    /// sends a few, and after a reconnect a dozen.
    /// </summary>
    public static readonly Limit Packets = new(atOnce: 200, perSecond: 20);

    /// <summary>
    /// Of an address. Each is served for a moment, also when its client leaves at once. Tens of thousands a second would keep the processor
    /// busy, and the system then turns away everybody's new connections.
    /// </summary>
    public static readonly Limit NewConnections = new(atOnce: 1000, perSecond: 250);

    /// <summary>
    /// Bytes that a client sends, and those that the servers send for them, such as a line of chat to everybody; a small frame counts as
    /// 1 KB. The client is read no faster. It does not count for the address: a chat of a whole school would hold up the school's matches.
    /// </summary>
    public static readonly Limit TrafficOfALink = new(atOnce: 4 << 20, perSecond: 1 << 20);

    /// <summary>
    /// Bytes that all clients of an address send together, in requests too. They are read no faster. With twice as many, others would notice
    /// a flood of small frames.
    /// </summary>
    public static readonly Limit TrafficOfAnAddress = new(atOnce: 1 << 20, perSecond: 4 << 20);
}
