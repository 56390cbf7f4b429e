/*
 * Measures the delay of frames twice: when they leave the host and when a player receives them.
 * OpenRooms starts the server, connects the host to it, then queues the players one by one until
 * each has a match. The host advances in passes of _loop on the benchmark's thread, while
 * PumpPlayers serves the players on another. Stamp notes the start of a pass for each frame sent,
 * and Arrivals looks that time up by room and frame index; _rooms, _arrived and _isMeasuring are
 * what the two sides share.
 */
namespace Hexmarch.Bench;

using System.Collections.Concurrent;
using System.Diagnostics;
using BenchmarkDotNet.Attributes;
using global::Game.ClientServer;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Hexmarch.Tests;
using Kiv;
using Kiv.ClientServer;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// How late do the frames of 500 rooms leave their host, and reach the players, over real sockets on loopback? Host, centre
/// and 500 players share this process, so it has more to do than a real host.
/// </summary>
public class RoomHostSocketsBenchmark
{
    private const int Rooms = 500;
    /// <summary>
    /// The size of the ring of send times in each room. At one frame every 200 ms it holds more
    /// than 13 minutes, so a time is still there when its frame arrives.
    /// </summary>
    private const int FramesOfARoom = 4096;

    private static readonly ServiceRoomManager Host = ServiceRoomManager.Instance;

    private readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("hexmarch");
    private readonly Vorlan _centre = new();
    private readonly NetworkListener _connection = new();
    private readonly List<Peer> _players = [];
    private readonly ConcurrentDictionary<string, Room> _rooms = [];
    private readonly List<double> _sent = [];
    private readonly ConcurrentQueue<double> _arrived = [];
    private readonly CancellationTokenSource _end = new();
    private DevelopmentServer _server = null!;
    private HostLoop _loop = null!;
    private volatile bool _isMeasuring;

    [GlobalSetup]
    public void OpenRooms()
    {
        LogTools.debug = false;
        PlatformLog.Sink = (_, _) => { };
        HostSetUp.Begin(() => new ServerGameCore());

        // Everybody connects from loopback, so a limit per address would count all 500 players
        // together.
        var sockets = PatientServers.Sockets with
        {
            ConnectionsOfAnAddress = int.MaxValue,
            PlayersOfAnAddress = int.MaxValue,
            BotsAfter = TimeSpan.Zero,
        };
        _server = DevelopmentServer.Start(new(_folder.FullName) { Sockets = sockets });
        _loop = new(Step);
        ConnectHost();
        for (var room = 0; room < Rooms; room++)
            AddPlayer();
        // Starts only once _players is complete, because List.ForEach throws when the list changes
        // under it. The loop runs until the clean-up, so it asks for a thread of its own.
        _ = Task.Factory.StartNew(PumpPlayers, TaskCreationOptions.LongRunning);
        foreach (var player in _players)
        {
            // Two who search at the same time would share a room. The frames of all are spread over the 200 ms.
            player.Queue(mapId: "1");
            while (player.Match is null)
            {
                // The match begins when the centre has heard the player again, and a ping may be a second away.
                player.Rooms.RequestAllRooms();
                _loop.Run(seconds: 0.02);
            }
        }
        while (_rooms.Values.Count(room => room.HasFrames) < Rooms)
            _loop.Run(seconds: 0.02);
        // The first rooms have played for a minute or two by now, so the armies have grown. After four, they end.
        _loop.Run(seconds: 10);
        Console.WriteLine(HostLoop.MeasureBareLoop());
    }

    [GlobalCleanup]
    public void CloseRooms()
    {
        _end.Cancel();
        Host.Clear();
        _centre.Close();
        _players.ForEach(player => player.Dispose());
        _server.Dispose();
        Stage.End();
        _folder.Delete(recursive: true);
    }

    [Benchmark]
    public void TenSeconds()
    {
        // Old samples go before the flag is raised. A frame sent earlier but received during the
        // ten seconds still counts as arrived, so the two counts may differ.
        _sent.Clear();
        _arrived.Clear();
        _isMeasuring = true;
        var cost = _loop.Run(seconds: 10);
        _isMeasuring = false;
        Console.WriteLine(
            $"// {Rooms} rooms with sockets: 99 % of {_sent.Count} frames leave the host at most {HostLoop.Percentile99(_sent):F1} ms late, and are with the player after {HostLoop.Percentile99([.. _arrived]):F1} ms; {cost}"
        );
    }

    private void ConnectHost()
    {
        _centre.SetApp("hexmarch", "1", "");
        _centre.SwitchConnect($"ws://{_server.Address}");
        _centre.listener = _connection;
        _connection.Add(_centre);
        var proxy = ClientServerVorlanRoomService.Listener.Attach(_centre, ServiceNumber.Rooms);
        proxy.Auth(_server.Tokens.IssueHost(new("quarn", 1)));
        proxy.Join();
        // Keeps the callback that is already set, since the new one must pass messages on to it.
        // Reading the property inside the lambda instead would make it call itself without end.
        var send = Host.SendMessageCallback!;
        Host.SendMessageCallback = message =>
        {
            // Stamped before it is sent, so that the time is in place when the player gets the
            // frame.
            if (message.Event == (int)RoomType.Frame)
                Stamp(_rooms.GetOrAdd(message.RoomId, _ => new()));
            send(message);
        };
        // The passes of the loop read the centre's queue, so the wait for the login has to run
        // them.
        while (proxy.waitAuth)
            _loop.Run(seconds: 0.01);
    }

    private void Stamp(Room room)
    {
        // Frames are stamped outside the measurement too, because the running count has to match
        // the frameIndex by which Arrivals looks a time up. Frame 5000 goes into slot 904, over
        // the time of frame 904.
        room.Passes[room.Frames++ % FramesOfARoom] = _loop.StartOfPassBefore;
        if (_isMeasuring)
            _sent.Add(_loop.Lateness);
    }

    private void Step(float seconds)
    {
        _centre.Refresh();
        ClientServerVorlanRoomService.Tick();
        Host.UpdateAll(seconds);
        ServerGameCore.PerfTick();
        _centre.ReadQueue();
        _centre.WriteQueue();
    }

    private void AddPlayer()
    {
        var id = _server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;
        var player = new Peer(id, _server.Tokens.Issue(TokenKind.Centre, id), _server.EndPoint.Port);
        player.Rooms.BindRoomRuntimeListener(new Arrivals(this, player));
        player.Proxy.Join();
        _players.Add(player);
    }

    private void PumpPlayers()
    {
        while (!_end.IsCancellationRequested)
        {
            _players.ForEach(player => player.Pump());
            Thread.Sleep(50);
        }
    }

    private sealed class Room
    {
        public long[] Passes { get; } = new long[FramesOfARoom];
        public int Frames { get; set; }
        public bool HasFrames => Frames > 0;
    }

    private sealed class Arrivals(RoomHostSocketsBenchmark benchmark, Peer player) : RoomRuntimeListener
    {
        public void ReceiveFrame(FrameData frameData)
        {
            if (
                benchmark._isMeasuring
                && player.Match is { } match
                && benchmark._rooms.TryGetValue(match.RoomId, out var room)
            )
            {
                var pass = room.Passes[frameData.frameIndex % FramesOfARoom];
                // Counts from the start of the pass before the sending one, so the host's own
                // lateness is part of the figure.
                benchmark._arrived.Enqueue(Stopwatch.GetElapsedTime(pass).TotalMilliseconds);
            }
        }

        public void ReceiveFromClient(GamePlayer player, object? message) { }

        public void ReceiveFromMaster(object? message) { }

        public void OnReconnect() { }

        public void OnError(string reason) { }

        public void OnMasterSwitch(GamePlayer newMaster) { }

        public void OnPlayerLeave(GamePlayer player, byte exitSubType) { }

        public void ReceiveChat(string senderId, object? message) { }
    }
}
