namespace Kiv.Halvex.Network;

using Hexmarch;
using Kiv.Halvex.Logic;

/// <summary>A member of a room as the game sees it: a player whose record is decoded from the member's data.</summary>
public sealed class RoomClientWrapper : GamePlayer
{
    private volatile bool _isStale;

    public RoomClientWrapper(RoomClient client, bool isLocal)
        : base(isLocal, client.clientId)
    {
        RoomClient = client;
        RefreshInstance();
    }

    public RoomClient RoomClient { get; }
    public ProtocolConn? Connection => RoomClient.conn;
    public bool IsReady => RoomClient.isReady;

    /// <summary>
    /// Decoded when it is read: members arrive on a receive thread, where the game's decoder must not run.
    /// </summary>
    public override Json? Instance
    {
        get
        {
            if (_isStale)
                Instance = Decode() ?? base.Instance;
            return base.Instance;
        }
        set
        {
            _isStale = false;
            base.Instance = value;
        }
    }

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

    /// <summary>The next read decodes the record again from the member's data and flags.</summary>
    public void RefreshInstance()
    {
        // The local member's wrapper is older than its id.
        if (UserId.Length == 0 || IsLocal)
            UserId = RoomClient.clientId;
        _isStale = true;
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

    private Json? Decode()
    {
        if (
            RoomClient.data is not { Length: > 0 } data
            || RoomDataSerializer.DecodePlayer(data) is not { IsObject: true } record
        )
        {
            return null;
        }

        return record.With("isMaster", RoomClient.isMaster).With("isReady", RoomClient.isReady);
    }
}
