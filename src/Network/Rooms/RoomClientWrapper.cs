namespace Kiv.Halvex.Network;

using Kiv.Halvex.Logic;

/// <summary>A member of a room as the game sees it: a player whose record is decoded from the member's data.</summary>
public sealed class RoomClientWrapper : GamePlayer
{
    public RoomClientWrapper(RoomClient client, bool isLocal)
        : base(isLocal, client.clientId)
    {
        RoomClient = client;
        RefreshInstance();
    }

    public RoomClient RoomClient { get; }
    public ProtocolConn? Connection => RoomClient.conn;
    public bool IsReady => RoomClient.isReady;

    public static RoomClientWrapper Create(RoomClient client, bool isLocal) => new(client, isLocal);

    public static RoomClientWrapper? FromGamePlayer(GamePlayer? player, RoomClient? client)
    {
        if (player is null || client is null)
            return null;
        return new(client, player.IsLocal)
        {
            UserId = player.UserId,
            Instance = player.Instance,
            IsInactive = player.IsInactive,
        };
    }

    /// <summary>Decodes the record again from the member's present data and flags.</summary>
    public void RefreshInstance()
    {
        // The local member's wrapper is older than its id.
        if (UserId.Length == 0 || IsLocal)
            UserId = RoomClient.clientId;
        if (
            RoomClient.data is not { Length: > 0 } data
            || RoomDataSerializer.DecodePlayer(data) is not { IsObject: true } record
        )
        {
            return;
        }

        record["isMaster"] = RoomClient.isMaster;
        record["isReady"] = RoomClient.isReady;
        Instance = record;
    }

    public void SetReady(bool ready) => RoomClient.isReady = ready;

    public void UpdateConnection(ProtocolConn? conn) => RoomClient.conn = conn;

    public bool IsConnectionValid() => Connection is { Connected: true };

    public string GetConnectionStatus() =>
        Connection switch
        {
            null => "No Connection",
            { Connected: true } => "Connected",
            _ => "Disconnected",
        };

    public override string ToString()
    {
        var activity = IsInactive ? " (inactive)" : "";
        var readiness = IsReady ? " (ready)" : " (not ready)";
        var link = IsConnectionValid() ? " (connected)" : " (disconnected)";
        return $"'{UserId}'{activity}{readiness}{link}";
    }
}
