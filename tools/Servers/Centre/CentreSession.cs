namespace Hexmarch.Servers;

/// <summary>A client of the centre: a player or a room host, once its token has said which.</summary>
public sealed class CentreSession : Session
{
    public string? PlayerId { get; set; }

    /// <summary>The player's name and id, for the log.</summary>
    public string Name { get; set; } = "";
    public HostGrant? Host { get; set; }

    /// <summary>The one that the centre has found the player or the host by.</summary>
    public string? Token { get; set; }
    public bool IsKnown => PlayerId is not null || Host is not null;

    /// <summary>The player has come to the centre on another device.</summary>
    public bool IsReplaced { get; set; }

    /// <summary>The player is in a match and can be reached there.</summary>
    public bool IsPlaying => Carrier is not null && Seat is { Room.HasMatch: true };

    /// <summary>The player's game has ended in a match, and may start again. The result waits for it as long as the match does.</summary>
    public bool HasLeftMatch => Carrier is null && Seat is { IsAwaited: true };

    /// <summary>Service frames that have overtaken the token.</summary>
    public Queue<Frame> Early { get; } = [];
    public HashSet<string> Topics { get; } = [];
    public Seat? Seat { get; set; }
    public override long Unread => base.Unread + (Seat?.KeptBytes ?? 0);

    /// <summary>Tells the player that the last seat is gone. It is said again when the link is lost over which it went.</summary>
    public (Frame Frame, DateTimeOffset At)? Farewell { get; set; }
}

/// <summary>A match that a player's game has left by ending.</summary>
/// <param name="TimeLeft">So long the seat is still kept.</param>
/// <param name="HasEnded">Only its result waits for the player.</param>
/// <param name="MissedStart">The room's record of a match that has begun without the player's game; else empty.</param>
public sealed record LeftMatch(string RoomId, TimeSpan TimeLeft, bool HasEnded, byte[] MissedStart);

/// <summary>What players can ask of the centre besides chat, rooms and matches. All runs under the centre's lock.</summary>
public interface ICentreService
{
    void Receive(CentreSession sender, int what, byte[] body);
    void Forget(IReadOnlyCollection<CentreSession> sessions);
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
