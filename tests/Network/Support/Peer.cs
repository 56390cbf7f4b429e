namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// One player's centre client with its room and match services, apart from the process's own. It notes what it hears as
/// short lines. Whatever address it is given, it dials loopback.
/// </summary>
public sealed class Peer : RoomRuntimeListener, ClientIpCustom, IDisposable
{
    private long _skipped;

    /// <param name="port">Of the centre's WebSocket.</param>
    /// <param name="stack">Its clock is the player's.</param>
    public Peer(string id, string token, int port, NetworkStack? stack = null)
    {
        Centre = new() { Stack = stack ?? NetworkStack.Own };
        Time = Centre.Stack.Time;
        Id = id;
        Port = port;
        Events = new(() => Rooms!);
        Rooms = new PeerRooms(this);
        Centre.LocalTimestamp = Now;
        Centre.SetApp("hexmarch", "1", "");
        Centre.SwitchConnect("ws://centre.invalid");
        Centre.Custom = this;
        Centre.listener = Connection;
        Connection.Add(Centre);
        Proxy = Rooms.Attach(Centre, ServiceNumber.Rooms);
        Proxy.Auth(token);
        Matches.Attach(Centre, ServiceNumber.Matchmaking);
        Rooms.Init(id, $$"""{"name":"{{id}}"}""".GetBytes());
        Rooms.BindRoomRuntimeListener(this);
        Listen(Events, Heard);
        Connection.OnConnectEvent += success => Heard.Enqueue($"connect {success}");
        Connection.OnReconnectEvent += success => Heard.Enqueue($"reconnect {success}");
        Matches.OnMatchFailedEvent += failure => Heard.Enqueue($"no match: {failure.Reason}");
        Matches.OnMatchSuccessEvent += result =>
        {
            Rooms.SetMatchRoom(result.RoomId, Id);
            Match = result;
        };
    }

    public string Id { get; }

    /// <summary>The player's clock.</summary>
    public TimeProvider Time { get; set; }
    public int Port { get; set; }

    /// <summary>Where a granted link is dialled; the granted port when null.</summary>
    public int? GrantedPort { get; set; }
    public Vorlan Centre { get; }
    public NetworkListener Connection { get; } = new();
    public CombinedP2PListener Events { get; }
    public VorlanRoomService Rooms { get; }
    public VorlanProxy Proxy { get; }
    public VorlanMatchService Matches { get; } = new();
    public MatchResult? Match { get; private set; }

    /// <summary>The match has heard that it cannot go on.</summary>
    public string? WhyBrokenOff { get; private set; }
    public ConcurrentQueue<string> Heard { get; } = [];
    public ConcurrentQueue<long> Frames { get; } = [];

    /// <summary>The version of the game, which a room host must have too.</summary>
    public int CsVersion { get; set; } = 1;

    /// <summary>Asks for a ranked match.</summary>
    public void Queue(string mapId, byte[]? data = null) =>
        Matches.JoinMatch(
            new()
            {
                PlayerId = Id,
                Mode = "match",
                MapId = mapId,
                CsVersion = CsVersion,
                Data = data,
            }
        );

    /// <summary>Tries again when the attempts are used up, as the game's pages do.</summary>
    public bool NeverGivesUp { get; set; } = true;
    public bool IsAuthenticated => Centre.IsConnected && !Proxy.waitAuth;

    public static void Listen(CombinedP2PListener events, ConcurrentQueue<string> heard)
    {
        events.OnConnectEvent += reason => heard.Enqueue(reason == "" ? "admitted" : $"refused: {reason}");
        events.OnJoinPlayerEvent += player => heard.Enqueue($"{player.UserId} joins");
        events.OnLeavePlayerEvent += player => heard.Enqueue($"{player.UserId} leaves");
        events.OnReadyPlayerEvent += player =>
            heard.Enqueue($"{player.UserId} ready {((RoomClientWrapper)player).IsReady}");
        events.OnChangePlayerEvent += player => heard.Enqueue($"{player.UserId} is {player.Instance?["name"].Text}");
        events.OnChangeRoomEvent += room => heard.Enqueue($"room is {room.data.GetString()}");
        events.OnStartRoomEvent += _ => heard.Enqueue("start");
        events.OnEndRoomEvent += _ => heard.Enqueue("end");
        events.OnKickEvent += () => heard.Enqueue("kicked");
        events.OnDisbandEvent += () => heard.Enqueue("disbanded");
        events.OnBecomeMasterEvent += _ => heard.Enqueue("master");
        events.OnTransferMasterResultEvent += (success, _, code) =>
            heard.Enqueue(success ? "transferred" : $"not transferred: {code}");
        events.OnLineEvent += (id, works) => heard.Enqueue($"{id}'s line {(works ? "works" : "is broken")}");
        events.OnReceiveChatEvent += (sender, text) => heard.Enqueue($"{sender} says {text}");
    }

    public long Now() => Time.GetUtcNow().ToUnixTimeMilliseconds() + Interlocked.Read(ref _skipped);

    public void Skip(long milliseconds) => Interlocked.Add(ref _skipped, milliseconds);

    /// <summary>One pump pass. With the system's clock, the pauses between reconnect attempts pass quickly.</summary>
    public void Pump()
    {
        if (Centre.State == ConnectionState.WaitReconnect && Time == TimeProvider.System)
            Skip(50);
        Centre.Refresh();
        if (NeverGivesUp && Centre.State == ConnectionState.Reconnecting && Heard.LastOrDefault() == "reconnect False")
        {
            Heard.Enqueue("again");
            Centre.Reconnect();
        }
        Centre.ReadQueue();
        Centre.WriteQueue();
        if (Centre.IsConnected && Now() - Centre.LastPingTimestamp > 1000)
            Centre.Ping(false);
    }

    public int Count(string line) => Heard.Count(heard => heard == line);

    public Uri GetAddress(Uri uri) =>
        new UriBuilder(uri) { Host = "127.0.0.1", Port = uri.Scheme == "ws" ? Port : GrantedPort ?? uri.Port }.Uri;

    public void Dispose() => Centre.Close();

    void RoomRuntimeListener.ReceiveFromClient(GamePlayer player, object? message) =>
        Heard.Enqueue($"{player.UserId} sends {message}");

    void RoomRuntimeListener.ReceiveFromMaster(object? message) => Heard.Enqueue($"master sends {message}");

    void RoomRuntimeListener.ReceiveFrame(FrameData frameData) => Frames.Enqueue(frameData.frameIndex);

    void RoomRuntimeListener.OnReconnect() => Heard.Enqueue("rejoined");

    void RoomRuntimeListener.OnError(string reason) => WhyBrokenOff = reason;

    void RoomRuntimeListener.OnMasterSwitch(GamePlayer newMaster) => Heard.Enqueue("leads the match");

    void RoomRuntimeListener.OnPlayerLeave(GamePlayer player, byte exitSubType) { }

    void RoomRuntimeListener.ReceiveChat(string senderId, object? message) { }

    private sealed class PeerRooms(Peer peer) : VorlanRoomService(peer.Events)
    {
        protected override TimeProvider Time => peer.Time;
    }
}
