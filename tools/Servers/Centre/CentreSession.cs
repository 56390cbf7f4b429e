namespace Hexmarch.Servers;

/// <summary>A client of the centre: a player or a room host, once its token has said which.</summary>
public sealed class CentreSession : Session
{
    public string? PlayerId { get; set; }
    public HostGrant? Host { get; set; }
    public bool IsKnown => PlayerId is not null || Host is not null;

    /// <summary>The player has come to the centre on another device.</summary>
    public bool IsReplaced { get; set; }

    /// <summary>The player is in a match and can be reached there.</summary>
    public bool IsPlaying => Carrier is not null && Seat is { Room.HasMatch: true };

    /// <summary>The player's game has ended in a match, and may start again.</summary>
    public bool HasLeftMatch => Carrier is null && Seat is { Room.HasMatch: true };

    /// <summary>Service frames that have overtaken the token.</summary>
    public Queue<Frame> Early { get; } = [];
    public HashSet<string> Topics { get; } = [];

    /// <summary>The player's; a new connection must not bring new ones.</summary>
    public PlayerAllowances Allowances { get; set; } = new();
    public Seat? Seat { get; set; }
}

public sealed class PlayerAllowances
{
    /// <summary>Each brings all lines that a topic keeps. After a reconnect a client subscribes to all its topics again.</summary>
    public Allowance Subscriptions { get; } = new(atOnce: 2 * Chat.MostTopics, perSecond: 2);

    /// <summary>A game asks for the list of rooms once a second.</summary>
    public Allowance RoomLists { get; } = new(atOnce: 20, perSecond: 4);

    /// <summary>Bytes of a match to catch up with. A long one has 3 MB.</summary>
    public Allowance MissedFrames { get; } = new(atOnce: 16 << 20, perSecond: 1 << 20);

    /// <summary>Each makes the master's game seat everybody anew.</summary>
    public Allowance RoomNews { get; } = new(atOnce: 20, perSecond: 2);

    /// <summary>A room host builds a world for each ranked match, also when its players leave at once.</summary>
    public Allowance Queues { get; } = new(atOnce: 10, perSecond: 0.1);

    /// <summary>Lines of chat in a room. Those that were written during an outage come together.</summary>
    public Allowance RoomChat { get; } = new(atOnce: 40, perSecond: 1);
}

public enum Service
{
    Control,
    Chat,
    ObjectSync,
    MapNodes,
    Rooms,
    Matchmaking,
}

public static class ServiceFrames
{
    public const int EventsOfAService = 16;

    public static Frame Frame(this Service service, Enum what, byte[] body) =>
        new((int)service * EventsOfAService + Convert.ToInt32(what), body);
}
