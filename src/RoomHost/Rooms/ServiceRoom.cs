namespace Kiv.ClientServer;

using Kiv.Halvex.Network;

/// <summary>A room that the centre has assigned to this host, with the matchmaker's data. For the main thread.</summary>
public sealed class ServiceRoom(string roomId, RoomInfo? roomInfo, byte[]? data)
{
    /// <summary>The players that a caller has added, each with whether it is connected.</summary>
    private readonly OrderedDictionary<string, bool> _clients = [];

    public string RoomId => roomId;
    public RoomInfo? RoomInfo { get; private set; } = roomInfo;
    public byte[]? Data => data;
    public int ClientCount => _clients.Count;
    public int ConnectedClientCount => _clients.Count(client => client.Value);

    public void UpdateRoomInfo(RoomInfo? info) => RoomInfo = info;

    public void AddClient(string openId) => _clients[openId] = true;

    public void RemoveClient(string openId) => _clients.Remove(openId);

    /// <summary>A player who is not in the room is not added.</summary>
    public void SetClientConnected(string openId, bool isConnected)
    {
        if (HasClient(openId))
            _clients[openId] = isConnected;
    }

    public bool HasClient(string openId) => _clients.ContainsKey(openId);

    public bool IsClientConnected(string openId) => _clients.GetValueOrDefault(openId);

    public List<string> GetAllClientIds() => [.. _clients.Keys];

    public List<string> GetConnectedClientIds() => [.. _clients.Keys.Where(IsClientConnected)];
}
