namespace Hexmarch.Tests;

using System.Text;
using global::Game.ClientServer;
using Hexmarch.Engine;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

/// <summary>A room host's rooms without sockets: this class stands for the centre and hands messages over at once.</summary>
public sealed class HostRig : IDisposable
{
    public const float FrameTime = 0.2f;

    private readonly List<RoomClient> _clients = [];
    private readonly DataFolder _data = new();

    public HostRig()
    {
        HostSetUp.Begin(NewCore);
        Rooms.SendMessageCallback = Deliver;
    }

    public static ServiceRoomManager Rooms => ServiceRoomManager.Instance;
    public List<ServerGameCore> Cores { get; } = [];
    public Dictionary<string, byte[]> Records { get; } = [];
    public List<string> Closed { get; } = [];
    public IEnumerable<string> Files => _data.Files;

    /// <summary>Completes what a player states about himself.</summary>
    public Action<string, Json>? Describing { get; set; }

    public long TrophiesOfPlayers { get; set; } = 400;

    /// <summary>Called for every frame that leaves the host.</summary>
    public Action<ServiceMessage>? FrameSent { get; set; }

    /// <summary>Assigns and starts a room. Ids that begin with "bot" are bots.</summary>
    public void Open(string roomId, int mapId, params string[] players)
    {
        var request = Encoding.UTF8.GetBytes($$"""{"mapId":"{{mapId}}","mode":"match"}""");
        object?[] match = [roomId, players.Select(Describe).ToArray(), "match", $"{mapId}", 0, null];
        Rooms.JoinRoom(roomId, new(players.Length, "1", request), Wire.Encode(match));
        Rooms.GetRunner(roomId)!.OnGameStarted();
    }

    public RoomClient Enter(string roomId, string player)
    {
        var client = new RoomClient(roomId, player, Records[roomId]);
        _clients.Add(client);
        client.Ready();
        return client;
    }

    public void Step(float seconds = FrameTime)
    {
        Rooms.UpdateAll(seconds);
        foreach (var client in _clients)
            client.Update(seconds);
    }

    public void Run(int seconds, Func<bool>? until = null)
    {
        for (var i = 0; i < seconds / FrameTime && until?.Invoke() != true; i++)
            Step();
    }

    public void Dispose()
    {
        Rooms.Clear();
        Rooms.SendMessageCallback = null;
        Stage.End();
        _data.Dispose();
    }

    private object?[] Describe(string id)
    {
        var data = Json.Object().With("name", id).With("isBot", id.StartsWith("bot")).With("characterId", 1);
        data["characterLevel"] = 3;
        Describing?.Invoke(id, data);
        return [id, TrophiesOfPlayers, Encoding.UTF8.GetBytes(data.ToString())];
    }

    private ServerGameCore NewCore()
    {
        Cores.Add(new());
        return Cores[^1];
    }

    private void Deliver(ServiceMessage message)
    {
        if (message.Event == (int)ServiceSubType.RoomDataReady)
            Records[message.RoomId] = message.Data!;
        else if (message.Event == (int)RoomType.Exit)
            Closed.Add(message.RoomId);
        else if (message.Event == (int)RoomType.Frame)
            FrameSent?.Invoke(message);
        foreach (var client in _clients.Where(client => client.RoomId == message.RoomId))
            client.Inbox.Enqueue(message);
    }
}
