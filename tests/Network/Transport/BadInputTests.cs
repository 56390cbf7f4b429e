namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using Hexmarch.Servers;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// Mutated frames and datagrams into every decoder. Bad input is a warning with its reason. Any other exception is
/// logged as an error, and fails the test.
/// </summary>
public sealed class BadInputTests : ServerTest
{
    private const int Inputs = 100_000;

    /// <summary>
    /// On average, with the test's own work and the exceptions. One trusted length would be far more.
    /// </summary>
    private const long BytesOfAnInput = 100_000;

    private static readonly object?[] Room = ["room", 4, 1, false, "1", new byte[3]];

    /// <summary>Every room message as event and record.</summary>
    private static readonly (int Event, object?[] Record)[] RoomMessages =
    [
        .. Enum.GetValues<RoomAct>()
            .Select(act => ((int)act >> 8, new object?[] { DataOf(act), true, "ben", (int)act & 255 })),
        (7, [new Packed(Room), false, "ben", 1]),
        (7, [new Packed(Room), false, "ben", 2]),
        (8, [0, new byte[] { 0x90 }]),
    ];

    private readonly Mutations _mutations = new(seed: 1);

    // The inputs leave gaps between the frames of a match. A quick machine has filled them before the centre drops the link.
    public BadInputTests() => Sockets = Sockets with { FrameGap = TimeSpan.FromHours(1) };

    [Fact]
    public void IntoTheCentreClient()
    {
        var server = Own(new ScriptedServer());
        // Grants of links are damaged too: whatever they name, the peer dials this closed line.
        var nowhere = Own(new Line(0));
        nowhere.Cut();
        var peer = Own(new Peer("anna", "key", server.Port) { GrantedPort = nowhere.Port });
        ChatService.Register(peer.Centre, ServiceNumber.Chat);
        AtEnd(() => ChatService.Register(ConnectManager.CenterClient, ServiceNumber.Chat));
        // Most messages count only inside a room.
        EnterRoom();
        peer.Events.OnKickEvent += EnterRoom;
        peer.Events.OnDisbandEvent += EnterRoom;
        Pumps.Add(peer.Pump);
        peer.Proxy.Join();
        Until(() => !server.Received.IsEmpty);
        server.Send(Hex("00 01 53"));
        (int, object)[] samples =
        [
            .. RoomMessages.Select(message => (0x40 + message.Event, (object)message.Record)),
            (0x04, new byte[8]),
            (0x06, Hex("04")),
            (0x09, Hex("04 41")),
            (0x0A, new object[] { "update", 1, "z" }),
            (0x07, "tcp://default:1"u8.ToArray()),
            (0x13, new object[] { "topic", "text", "ben" }),
            (0x53, new object[] { 1, 2, 3 }),
            (
                0x54,
                new object[]
                {
                    "room",
                    new object[] { new object[] { "ben", 1, new byte[1] } },
                    "match",
                    "1",
                    0,
                    new byte[1],
                }
            ),
        ];

        Feed(
            () => Unless(_mutations.FrameOf(_mutations.Pick(samples)), 0x02),
            server.Send,
            afterBatch: batch =>
            {
                server.Send(0x55, $"batch {batch}");
                UntilHeard(peer, $"no match: batch {batch}");
                peer.Heard.Clear();
                server.Received.Clear();
            }
        );

        void EnterRoom() => peer.Rooms.SetMatchRoom("room", "anna");
    }

    [Fact]
    public void IntoTheGameServerClient()
    {
        var server = Own(new ScriptedServer());
        Own(new OnlineHub(server.Port));
        Pumps.Add(OnlineHub.Pump);
        ConnectManager.ObjectSync = Recorder.Of<ObjectSync>([]);
        ConnectManager.MapNodeFeed = Recorder.Of<MapNodeFeed>([]);
        CooperateConnect.BindUpdateNotice(Recorder.Of<CooperateNoticeListener>([]));
        CooperateConnect.BindTask(Recorder.Of<CooperateTaskListener>([]));
        AtEnd(() => ConnectManager.GameClient.Of(2).listener!.OnDisconnect());
        AtEnd(() => ConnectManager.GameClient.Of(2).Disconnect());
        AtEnd(() => ConnectManager.GameClient.Of(3).listener!.OnDisconnect());
        Kiv.Halvex.Client.Connect();
        Until(() => !server.Received.IsEmpty);
        server.Send(Hex("00 01 53"));
        AuthConnect.App(null);
        SceneConnect.Connect(null);
        TeamConnect.Join("team", null);
        CooperateConnect.Connect(null, null, null, null);
        AreaConnect.Connect("1", null);
        EnterRoom();
        ConcurrentQueue<string> spied = [];
        Kiv.Halvex.Client.Of(200).listener = new NamespaceSpy(200, spied);
        (int, object)[] samples =
        [
            Packet(0, 2, 125, "gift", 3, 4),
            Packet(0, 2, 127, "ben", true),
            Packet(1, 2, 126, "room", 2),
            Packet(2, 2, 0, "ben", true, true),
            Packet(2, 2, 6, new Packed("march")),
            Packet(2, 2, 127, null, 0),
            Packet(3, 2, 2, "ben", true, true, "", false, new Packed(1)),
            Packet(3, 2, 4, "ben"),
            Packet(4, 2, 126, 1, 2, "id", new object[0]),
            Packet(4, 2, 140, new object?[] { new object?[] { "m", 0, 1, null, 2, null, 3, true } }),
            Packet(10, 2, 6, 1, true, true, true, new byte[1], new byte[2]),
            Packet(1, 0),
            Packet(1, 1),
            Packet(1, 3, true),
            Packet(1, 4),
            Packet(1, 5),
        ];

        Feed(
            () => _mutations.FrameOf(_mutations.Pick(samples)),
            server.Send,
            afterBatch: batch =>
            {
                server.Send(GameSession.PacketsCode, [new object[] { 2, 0, new byte[] { 200 }, new[] { 1, batch } }]);
                Until(() => spied.Contains($"200/1 [{batch}]"));
                server.Received.Clear();
                EnterRoom();
            }
        );

        static void EnterRoom()
        {
            if (!RoomConnect.inRoom)
                RoomConnect.ConnectGame("room", Recorder.Of<GameBeforeListener>([]));
        }
    }

    [Fact]
    public void IntoTheCentreAndTheGameServer()
    {
        Server.AddAreas();
        var bystanders = StartRoom(2);
        var id = NewPlayer();
        byte[] place = [1, 2];
        object[] values = [1, 2];
        (int, object)[] toCentre =
        [
            .. RoomMessages.Select(message =>
                (0x40 + message.Event, (object)new object[] { 1, new Packed(message.Record) })
            ),
            (0x11, "topic"u8.ToArray()),
            (0x13, new object[] { "topic", "text" }),
            (0x21, new object[] { 2, 1 }),
            (0x22, new object[] { new object[] { 1, place, 0, values, values, values, id, 0 } }),
            (
                0x24,
                new object[] { new object[] { 1, 5, 9, new object[] { place, 0, values }, new[] { values, values } } }
            ),
            (0x25, new object[] { place, 1, new Packed("call") }),
            (0x26, new object[] { 1, 2, 2 }),
            (0x31, new object[] { place }),
            (0x33, new object[] { "world", place }),
            (0x34, new object[] { 1 }),
            (0x51, new object[] { id, "match", 1, "1", new byte[1], 1 }),
        ];
        (int, object)[] toGameServer =
        [
            Packet(0, 0),
            Packet(1, 0),
            Packet(0, 2, 4, "name", "avatar"),
            Packet(0, 2, 15, new object[] { "key", "value" }),
            Packet(0, 2, 18, new object[0], true),
            Packet(1, 2, 0, "duel", null),
            Packet(1, 2, 2, 4),
            Packet(1, 2, 3, "board", 1),
            Packet(2, 0),
            Packet(3, 0),
            Packet(3, 2, 0, true, ""),
        ];
        var centre = Dial("/vorlan.socket", new Frame(6, [4, .. Server.Tokens.Issue(TokenKind.Centre, id).GetBytes()]));
        centre.Send(new Frame(0x20, Pack.Write(["area", 1])).ToBytes());
        var logIn = Pack.Write([
            new object[] { 0, 0 },
            new object?[] { 2, 0, null, new object[] { 2, Server.Tokens.Issue(TokenKind.Login, id) } },
        ]);
        var gameServer = Dial("/dravin.socket", new Frame(GameSession.PacketsCode, logIn));

        Feed(
            () => Unless(_mutations.FrameOf(_mutations.Pick(toCentre)), 0x02, 0x03),
            centre.Send,
            _ => centre.Ping(0x06, pong: 0x08)
        );
        Feed(
            () => Unless(_mutations.FrameOf(_mutations.Pick(toGameServer)), [.. Enumerable.Range(0x10, 16)]),
            gameServer.Send,
            _ => gameServer.Ping(0x30, pong: 0x40)
        );
        bystanders[0].Rooms.SendFrame(0, [1]);
        Until(() => !bystanders[1].Frames.IsEmpty);
    }

    [Fact]
    public void IntoALocalNetworkHostAsDatagramsAndOnALink()
    {
        // What fits into a socket buffer, and into the send window of a link.
        const int Window = 100;
        var (anna, ben) = (Own(new LanPeer("anna")), Own(new RecordingServer()));
        ben.Udp(0);
        Pumps.AddRange([anna.Pump, ben.Refresh]);
        anna.Rooms.CreateRoom([], 2, "1");
        (int, object)[] samples =
        [
            .. RoomMessages.Select(message => (0x40 + message.Event, (object)message.Record)),
            (5, new object[1]),
        ];
        byte[][] handshakes =
        [
            [.. UdpServer.ConnectMessage, 1, 0, 0, 0],
            [.. UdpServer.AuthMessage],
        ];
        using var stranger = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));

        var count = 0;
        Feed(
            () =>
                _mutations.Damage(
                    ++count % 20 == 0 ? _mutations.Pick(handshakes) : _mutations.FrameOf(_mutations.Pick(samples))
                ),
            datagram => stranger.Send(datagram, anna.Address.RemoteEndPoint),
            batch =>
            {
                stranger.Send(new Frame(0x47, Notice($"datagram {batch}")).ToBytes(), anna.Address.RemoteEndPoint);
                Until(() => IsListed($"datagram {batch}"));
            },
            batchSize: Window
        );
        Assert.InRange(anna.Rooms.GetAllDiscoveredRooms().Count, 1, 256);

        ProtocolConn? link = null;
        OpenLink();
        Feed(
            () => Unless(_mutations.FrameOf(_mutations.Pick(samples)), 0x01),
            Resend,
            batch =>
            {
                Resend(new Frame(0x47, Notice($"link {batch}")).ToBytes());
                Until(() => IsListed($"link {batch}") || anna.Host.Peers.Count == 0);
                if (anna.Host.Peers.Count == 0)
                    OpenLink();
            },
            batchSize: Window
        );
        Assert.True(anna.Rooms.IsMaster() && anna.Rooms.CurrentRoom is not null);

        // A damaged control message costs the link.
        void OpenLink()
        {
            link = null;
            ben.Connect(anna.Address, opened => link = opened, Assert.Fail);
            Until(() => link is not null);
            Resend(new Frame(0x47, Notice("the first word")).ToBytes());
            Until(() => anna.Host.Peers.Count > 0);
        }

        bool IsListed(string id) => anna.Rooms.GetAllDiscoveredRooms().Exists(room => room.identity == id);

        static byte[] Notice(string id) =>
            Wire.Encode(new RoomMessage(Wire.Encode(new RoomInfo { identity = id }), false, "", 1));

        // As it is, also with a damaged compressed stream.
        void Resend(byte[] frame) => link!.Write(frame, frame.Length, () => { });
    }

    [Fact]
    public void IntoKcp()
    {
        List<byte[]> valid = [];
        var time = 0u;
        var sender = KcpTests.Tuned(new(7, datagram => valid.Add(datagram.ToArray()), () => time));
        var receiver = KcpTests.Tuned(new(7, datagram => valid.Add(datagram.ToArray()), () => time));
        var refused = 0;
        for (var count = 0; count < Inputs; count++, time += 5)
        {
            if (sender.WaitSnd < 20)
                sender.Send(FrameTests.Noise(1 + count % 3000));
            foreach (var end in new[] { sender, receiver })
            {
                end.Update();
                refused += end.Input(_mutations.Damage(_mutations.Pick(valid))[..^1]) ? 0 : 1;
                Assert.All(KcpTests.TakeAll(end), message => Assert.InRange(message.Length, 0, 256 * 1300));
            }
            valid.RemoveRange(0, Math.Max(0, valid.Count - 50));
        }
        Assert.InRange(refused, Inputs / 10, 2 * Inputs - Inputs / 10);
    }

    private static object DataOf(RoomAct act) =>
        act switch
        {
            RoomAct.Create => new Packed(4, "1", new byte[2], new byte[2]),
            RoomAct.RoomList => new Packed([new object[] { Room }]),
            RoomAct.Frames => new Packed(0, 0, new object[] { new object[] { 0, new byte[1] } }),
            _ => new Packed(0, 0),
        };

    private static (int, object) Packet(byte ns, int type, params object?[] data) =>
        (
            GameSession.PacketsCode,
            new object[]
            {
                new object?[] { type, 1, ns == 0 ? Array.Empty<byte>() : new[] { ns }, data is [] ? null : data },
            }
        );

    /// <summary>
    /// A request to close, or a ping, would upset the test itself: it becomes a frame of an unknown code.
    /// </summary>
    private static byte[] Unless(byte[] frame, params int[] codes) =>
        codes.Contains(frame[0] / 2) ? [0xFE, 1, 0] : frame;

    private void Feed(Func<byte[]> next, Action<byte[]> send, Action<int> afterBatch, int batchSize = 1000)
    {
        var dropped = 0;
        var sink = PlatformLog.Sink;
        PlatformLog.Sink = (_, _) => Interlocked.Increment(ref dropped);
        AtEnd(() => PlatformLog.Sink = sink);
        var before = GC.GetTotalAllocatedBytes();
        for (var batch = 0; batch < Inputs / batchSize; batch++)
        {
            for (var count = 0; count < batchSize; count++)
                send(next());
            afterBatch(batch);
            Errors.ExpectNone();
        }
        Assert.InRange((GC.GetTotalAllocatedBytes() - before) / Inputs, 0, BytesOfAnInput);
        Assert.True(dropped > Inputs / 10, $"only {dropped} reasons were logged");
    }

    private RawClient Dial(string path, Frame logIn) =>
        Own(new RawClient(new($"ws://{Server.Address}{path}"), logIn.ToBytes()));

    /// <summary>Sends frames as they are.</summary>
    private sealed class RawClient : IDisposable
    {
        private readonly byte[] _buffer = new byte[1 << 16];
        private readonly ClientWebSocket _socket = new();

        public RawClient(Uri address, byte[] logIn)
        {
            _socket.ConnectAsync(address, default).Wait();
            Send([0]);
            Send(logIn);
        }

        public void Send(byte[] frame) => _socket.SendAsync(frame, WebSocketMessageType.Binary, true, default).Wait();

        /// <summary>Returns when the server has worked through everything before.</summary>
        public void Ping(byte ping, byte pong)
        {
            Send([ping]);
            while (_socket.ReceiveAsync(_buffer, default).Result.Count != 10 || _buffer[0] != pong) { }
        }

        public void Dispose() => _socket.Dispose();
    }
}
