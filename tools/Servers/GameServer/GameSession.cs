namespace Hexmarch.Servers;

using Kiv.Halvex.Network;

/// <summary>The namespaces of the game server.</summary>
public enum GameChannel : byte
{
    Account,
    Lobby,
    GameRoom,
    Team,
    SharedMap,
    Area = 10,
}

/// <summary>A client of the game server.</summary>
public sealed class GameSession : Session
{
    public const int PacketsCode = 6 * 8;

    private readonly Dictionary<string, string> _preferences = [];
    private long _preferenceBytes;

    /// <summary>Null before the login.</summary>
    public string? AccountId { get; set; }
    public HashSet<GameChannel> Channels { get; } = [];

    /// <summary>What the player has stored here, until the logout.</summary>
    public IReadOnlyDictionary<string, string> Preferences => _preferences;

    /// <summary>Preferences count too: a session may have half a megabyte of them.</summary>
    public override long Unread => base.Unread + _preferenceBytes;

    public string PlayerId => AccountId ?? throw Refusal.AuthError();

    public void Prefer(string key, string value)
    {
        _preferenceBytes += SizeOf(key, value) - (_preferences.TryGetValue(key, out var old) ? SizeOf(key, old) : 0);
        _preferences[key] = value;

        static int SizeOf(string key, string value) =>
            sizeof(char) * (key.Length + value.Length) + RoomLimits.AroundAFrame;
    }

    public void ForgetPreferences()
    {
        _preferences.Clear();
        _preferenceBytes = 0;
    }

    public void Send(DataType type, long id, byte[] path, object? data) => Send(FrameOf(type, id, path, data));

    /// <summary>An event of the server's own; a client that has not connected the namespace does not get it.</summary>
    public void Notify(GameChannel channel, Enum what, params object?[] items) => Notify([this], channel, what, items);

    /// <summary>The same for many. A player can send 128 KB to fifteen others, so it is packed once for all.</summary>
    public static void Notify(IEnumerable<GameSession> sessions, GameChannel channel, Enum what, params object?[] items)
    {
        byte[] path = channel == GameChannel.Account ? [] : [(byte)channel];
        var frame = FrameOf(DataType.Event, 0, path, (object?[])[what, .. items]).ToBytes();
        foreach (var session in sessions.Where(session => session.Channels.Contains(channel)))
            session.Send(frame);
    }

    private static Frame FrameOf(DataType type, long id, byte[] path, object? data) =>
        new(PacketsCode, Pack.Write([new[] { type, id, path, data }]));
}

/// <summary>The logic of one namespace. It refuses by throwing a <see cref="Refusal"/>.</summary>
public interface IChannelService
{
    /// <summary>Checks a connect, and returns what to do once it is acknowledged.</summary>
    Action? Connect(GameSession session, string token) => null;

    /// <summary>Returns the reply. The first item is the event's number.</summary>
    object?[] Receive(GameSession session, Fields request);

    /// <summary>The session has disconnected the namespace, or has ended.</summary>
    void Forget(GameSession session) { }
}
