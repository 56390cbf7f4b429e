/*
 * Builds a playable match core in one process from an encoded room record and a saved map, then
 * connects it to a hosted room. The constructor does the whole set-up in a fixed order, ending
 * with the core's own Ready; the public Ready comes later and reports to the host. From then on
 * Inbox is filled from outside, and each Update drains it through Receive before the core
 * advances. Orders and other outgoing data leave through SendToMaster as process messages, unless
 * a real room was given to carry them.
 */
namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Game.ClientServer;
using global::Game.Defines;
using Kiv;
using Kiv.ClientServer;
using Kiv.Halvex.Core;
using Kiv.Halvex.Network;

/// <summary>A player's real match core in a hosted room, built from the room's record and the map's file.</summary>
public sealed class RoomClient : RoomRuntimeAction
{
    private readonly string _id;
    private RoomRuntimeListener? _listener;
    /// <summary>
    /// Number of the last command sent; the first one goes out as 1.
    /// </summary>
    private int _commands;

    /// <param name="room">The real room; without it, this class hands all messages to the host.</param>
    public RoomClient(string roomId, string id, byte[] record, RoomRuntimeAction? room = null)
    {
        RoomId = roomId;
        _id = id;
        Map = MatchMap.OfRoom(RoomDataSerializer.DecodeRoom(record)!);
        var file = SavedMap.Read(File.ReadAllBytes(Map.path));
        Map.x = Map.y = 100;
        Map.ApplyMapData(Json.Parse(PackedBytes.Read<string>(file["data"])));

        Core.Init();
        Core.SetUserId(id);
        // The bound object carries the core's outgoing messages. When it is this client, the
        // core's SendToMaster calls reach HostRig under this player's id.
        Core.SyncModule.Bind(room ?? this);
        Core.SetRoomMode(master: false, online: true, room: true, waitPlayer: 0);
        Core.StartRender(thread: false, null, null);
        Core.GameModule.RoadModule.SetRoad(PackedBytes.Read<object?[]>(file["r"]));
        Core.GameModule.RoadModule.SetLand(PackedBytes.Read<object?[]>(file["a"]));
        Core.SetMap(Map);
        Core.SetRenderConfig(ServerGameCore.PlayerRules.CreateRenderConfig());
        Core.RenderLocal(PackedBytes.Read<object?[]>(file["info"]));
        if (file.TryGetValue("events", out var events))
            Core.RegisterEvents(PackedBytes.Read<object?[]>(events));
        ((GameCore)Core).Ready();
    }

    public string RoomId { get; }
    public MatchMap Map { get; }
    public PlayGameCore Core { get; } = new();
    public Queue<ServiceMessage> Inbox { get; } = [];

    /// <summary>What the master has sent to this player, frames apart.</summary>
    public List<(SyncMessageType Type, object? Payload)> Received { get; } = [];

    public GameLogicModule Logic => Core.GameModule.GameLogicModule;
    public global::Game.Basics.GamePlayer Side => Logic.GetPlayer(_id)!;
    public int Frame => Core.GameModule.FrameModule.CurrentFrame;

    public IEnumerable<object?> Payloads(SyncMessageType type) =>
        Received.Where(message => message.Type == type).Select(message => message.Payload);

    /// <summary>Tells the host that this player has loaded the map.</summary>
    public void Ready(bool isRunning = false) => Core.Ready(isRunning);

    public void Update(float seconds)
    {
        // The inbox is emptied first, so that frames and answers already delivered count in this
        // same update.
        while (Inbox.TryDequeue(out var message))
            Receive(message);
        Core.OnUpdate(seconds);
        Core.Update(seconds);
    }

    /// <summary>
    /// Numbers and wraps one order as [Action, [number, [side, code, arguments]]] and sends it
    /// directly, past the core's own input handling.
    /// </summary>
    public void Command(int side, GameAction code, params object?[] arguments) =>
        SendToMaster(
            new object?[]
            {
                (int)SyncMessageType.Action,
                new object?[] { ++_commands, new object?[] { side, (byte)code, arguments } },
            }
        );

    public void SendToMaster(object? data) =>
        HostRig.Rooms.DispatchMessage(RoomId, _id, (byte)RoomType.Process, Wire.Encode(data));

    public void BindRoomRuntimeListener(RoomRuntimeListener? listener) => _listener = listener;

    public void RequestFrameSync(int frame) { }

    public void SendChat(object? data) { }

    /// <summary>
    /// SendToClient and SendFrame also end here, so a core that acts as master by mistake fails the
    /// test at once.
    /// </summary>
    public void BroadcastRoom(object? data) => throw new InvalidOperationException("a client is no master");

    public void SendToClient(string clientId, object? data) => BroadcastRoom(data);

    public void SendFrame(long frameIndex, byte[] frameData) => BroadcastRoom(frameData);

    private void Receive(ServiceMessage message)
    {
        // Frames go to the listener only and are not recorded in Received; the next test then
        // returns, because their event is not Process.
        if (message.Event == (int)RoomType.Frame)
            _listener?.ReceiveFrame(Wire.Require<FrameData>(message.Data));
        if (message.Event != (int)RoomType.Process)
            return;
        var sent = Wire.Require<RoomMessage>(message.Data);
        // An empty clientId addresses the whole room; a message that names another player is
        // dropped before it is recorded.
        if (sent.clientId != "" && sent.clientId != _id)
            return;
        var parts = sent.Array()!;
        Received.Add(((SyncMessageType)Convert.ToInt32(parts[0]), parts[1]));
        // Before a listener is bound, a message is still recorded but handed to nobody.
        _listener?.ReceiveFromMaster(parts);
    }
}
