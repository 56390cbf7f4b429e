namespace Kiv.Halvex.Network;

/// <summary>The events of the matchmaking service.</summary>
public enum MatchType : byte
{
    JoinMatch = 1,
    LeaveMatch,
    MatchStatus,
    MatchSuccess,
    MatchFailed,
}

public sealed class MatchRequest
{
    public string? PlayerId,
        Mode;
    public long Score;

    /// <summary>Empty for any map.</summary>
    public string? MapId;

    /// <summary>The player's record, which reaches the room host unchanged.</summary>
    public byte[]? Data;

    /// <summary>The room host must have this version.</summary>
    public int CsVersion;

    public object?[] ToArray() => [PlayerId, Mode, Score, MapId, Data, CsVersion];
}

public sealed record MatchStatusInfo(int Status, int QueueCount, long WaitTime)
{
    public static MatchStatusInfo FromArray(object?[]? values)
    {
        var items = new Items(values);
        return new(items.Int(0), items.Int(1), items.Long(2));
    }
}

public sealed record MatchFailedInfo(string Reason)
{
    public static MatchFailedInfo FromArray(object?[]? values) => new(new Items(values).Text(0));
}

public sealed record MatchPlayer(string OpenId, long Score, byte[]? Data)
{
    public static MatchPlayer FromArray(object?[]? values)
    {
        var items = new Items(values);
        return new(items.Text(0), items.Long(1), items.Optional(2) as byte[]);
    }
}

/// <summary>A match that was made. Everything but the room's id may be missing.</summary>
public sealed record MatchResult(
    string RoomId,
    MatchPlayer[] Players,
    string Mode,
    string MapId,
    int AiCount,
    byte[]? RoomData
)
{
    public static MatchResult FromArray(object?[]? values)
    {
        var items = new Items(values);
        var players = new Items(items.Optional(1) as object?[]);
        return new(
            RoomId: items.Text(0),
            Players:
            [
                .. Enumerable.Range(0, players.Count).Select(index => MatchPlayer.FromArray(players.Array(index))),
            ],
            Mode: Items.TextOf(items.Optional(2)),
            MapId: Items.TextOf(items.Optional(3)),
            AiCount: items.Count > 4 ? items.Int(4) : 0,
            RoomData: items.Optional(5) as byte[]
        );
    }
}
