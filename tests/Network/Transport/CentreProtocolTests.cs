/*
 * Runs a Peer against a ScriptedServer, which records the client's messages in Received and sends
 * the bytes that a test gives it. Most tests call Open first, then let the client act and take its
 * messages with Next or NextOf, in the order in which they are expected. The client's own work is
 * done by its pump, which the constructor puts into Pumps. Tests take it out when a ping of the
 * client's own would disturb them, or when another thread pumps. Skip moves the peer's clock, so
 * timeouts need no real waiting.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Hexmarch.Servers;
using Kiv.Halvex.Network;
using ProtocolType = Kiv.Halvex.Network.ProtocolType;

/// <summary>The centre client against a server that the test plays, byte for byte.</summary>
public sealed class CentreProtocolTests : NetworkTest
{
    /// <summary>
    /// Codes as the test passes them to Send. On the wire the first byte is twice the code, so 0x40
    /// travels as 0x80.
    /// </summary>
    private const int Created = 0x40,
        JoinAnswered = 0x42,
        Changed = 0x45,
        Listed = 0x47,
        Relayed = 0x48;

    private readonly ScriptedServer _server;
    private readonly Peer _peer;
    private readonly Service _service = new();
    private readonly VorlanProxy _proxy;

    public CentreProtocolTests()
    {
        _server = Own(new ScriptedServer());
        _peer = Own(new Peer("anna", "key", _server.Port));
        _peer.Proxy.LocalTimestamp = _peer.Now;
        // Service 3 has the codes from 0x30 on: its event 2 is code 0x32 and starts with the byte
        // 0x64.
        _proxy = _peer.Centre.Register(3, _service);
        Pumps.Add(_peer.Pump);
    }

    [Fact]
    public async Task AWebSocketAsksItsProxyForTheServer()
    {
        // Port 0 lets the system choose a free one, which proxyUri below then names.
        using var proxy = new TcpListener(IPAddress.Loopback, 0);
        proxy.Start();
        var link = new WebSocketAgent(new("ws://centre.test:91/socket"))
        {
            proxyUri = new($"http://{proxy.LocalEndpoint}"),
        };
        link.Connect(() => { }, () => { }, _ => { });
        using var client = await proxy.AcceptTcpClientAsync().WaitAsync(TimeSpan.FromSeconds(30));
        using var request = new StreamReader(client.GetStream());
        // The name and port of the server stand in the request to the proxy, so centre.test need
        // not resolve on this machine.
        Assert.Equal("CONNECT centre.test:91 HTTP/1.1", await request.ReadLineAsync());
        link.Close();
    }

    [Fact]
    public void AnOpenIsFollowedByIdentityTokensAndAPing()
    {
        _peer.Proxy.Join();
        Assert.Equal(Hex("00"), Next());
        // The keep-alive could put a ping of its own between them.
        Pumps.Clear();
        // Code 0 with a body of one byte, 53. The client shows the same byte again in 02 01 53
        // when it returns to its session.
        _server.Send(Hex("00 01 53"));
        string[] expected =
        [
            "0A 0D 93 A8 6865786D61726368 A131 A0",
            "0C 04 04 6B6579",
            "0E 03 746370",
            "0C 04 04 6B6579",
            "06",
        ];
        // Next skips nothing, so this checks the order and also that no other message comes
        // between.
        Assert.Equal(expected.Select(Hex), expected.Select(_ => Next()).ToList());

        // The server's clock is an hour ahead.
        _server.Send([0x08, 8, .. BitConverter.GetBytes(_peer.Now() + 3_600_000)]);
        // The server's time has code 4 and a body of eight bytes. The client replies with the same
        // code and no body.
        Assert.Equal(Hex("08"), NextOf(0x04));
        // An hour is 3,600,000 ms, and a minute is allowed either way for the time that the
        // exchange takes.
        Assert.InRange(_peer.Centre.DiffTimestamp, 3_540_000, 3_660_000);

        // Put back before the link is cut, so that the client can do its work for the return.
        Pumps.Add(_peer.Pump);
        _peer.Centre.SimulateDisconnect();
        Assert.Equal(Hex("02 01 53"), NextOf(0x01));
    }

    /// <summary>The game fetches the token while the connection opens, and either may be first.</summary>
    [Fact]
    public void AServiceThatJoinsAfterTheOpenShowsTheTokenThatItWasGivenBefore()
    {
        Pumps.Clear();
        // Connects without a joined service, so the link is open before anybody shows a token.
        _peer.Centre.Connect();
        Assert.Equal(Hex("00"), Next());
        _server.Send(Hex("00 01 53"));
        // With the ping, the connection has shown all tokens that it will.
        Assert.Equal(Hex("06"), NextOf(0x03));
        _peer.Proxy.Join();
        Assert.Equal(Hex("0C 04 04 6B6579"), NextOf(0x06));
    }

    /// <summary>An extra link tells the centre that others live, and is closed again without a word.</summary>
    [Fact]
    public void ALostLinkIsReplacedAndNoneIsOpenedBesideIt()
    {
        var hasEnded = false;
        // The game's main thread does not wait for the threads that receive.
        var pump = new Thread(() =>
        {
            while (!Volatile.Read(ref hasEnded))
                _peer.Pump();
        });
        AtEnd(() =>
        {
            Volatile.Write(ref hasEnded, true);
            pump.Join();
        });
        // The thread below takes over. Left in the list, the pump could run on two threads at
        // once.
        Pumps.Clear();
        _peer.Proxy.Join();
        pump.Start();
        for (var loss = 0; loss < 60; loss++)
        {
            // The first link opens a new session. The 59 after it must return to the session that
            // the server named.
            Assert.Equal(loss == 0 ? Hex("00") : Hex("02 01 53"), NextOf(loss == 0 ? 0 : 1));
            _server.Send(Hex("02 01 53"));
            Until(() => _peer.Centre.IsConnected);
            _peer.Skip(3000);
            // Code 2 is the close, which starts the next round.
            _server.Send(Hex("04"));
        }
        Assert.Equal(0, _server.ExtraLinks);
    }

    [Fact]
    public void AServerThatLeavesAnOpenLinkWithoutAnswerIsCalledAgain()
    {
        Open();
        _server.Send(Hex("04"));
        Assert.Equal(Hex("02 01 53"), NextOf(0x01));
        // Just past five seconds after the return went unanswered. The client has to call again by
        // itself.
        _peer.Skip(5001);
        Assert.Equal(Hex("02 01 53"), NextOf(0x01));
        _server.Send(Hex("02 01 53"));
        UntilHeard(_peer, "reconnect True");
    }

    [Fact]
    public void NothingThatAServerSendsHangsTheLink()
    {
        Open();
        string[] oddities =
        [
            "",
            "62 00",
            "6C 01 FF",
            "62 01 C1",
            "63 03 010203",
            "FE 01 90",
            "1E 01 00",
            "08 02 0000",
            "0C 01 09",
            "0E 02 3A2F",
        ];
        foreach (var oddity in oddities)
            _server.Send(Hex(oddity));
        // A good frame behind the odd ones. When it arrives, the link has got past all of them.
        _server.Send(0x31, "still", "here");
        Until(() => !_service.Heard.IsEmpty);
        // Both lists are compared whole: none of the odd frames reached the service, and the link
        // was neither lost nor opened again.
        Assert.Equal(["1: still here"], _service.Heard);
        Assert.Equal(["connect True"], _peer.Heard);
    }

    [Fact]
    public void TokensNoticesAndTheCloseReachTheJoinedServices()
    {
        // The plugin is attached before the token and the join, so that it hears "token waits",
        // which comes before the server has said anything about the token.
        _proxy.Plugin(_service);
        _proxy.Auth("other");
        _proxy.Join();
        Open();
        // The body begins with the service, 3, and the refused token follows. The acceptance below
        // carries just the service.
        _server.Send(Hex("12 04 03 6F6C64"));
        _server.Send(Hex("0C 01 03"));
        _server.Send(0x0A, "update", 5000, "z1");
        Until(() => _service.Heard.Count == 4);
        Assert.Equal(["token waits", "token refused: old", "token accepted", "update 5000 z1"], _service.Heard);

        _peer.Proxy.Leave();
        // Two proxies have joined this link. It must outlive the first to leave, and close when
        // the second goes.
        Assert.True(_peer.Centre.IsConnected);
        _proxy.Leave();
        Assert.Equal(Hex("04"), NextOf(0x02));
        Assert.Equal(ConnectionState.Disconnected, _peer.Centre.State);
    }

    [Theory]
    [InlineData(100, false)]
    [InlineData(101, true)]
    public void OnlyALongArrayIsCompressed(int encodedLength, bool compressed)
    {
        // The header of the array takes one byte and that of the text two, so 97 letters make 100
        // bytes and 98 make 101.
        var text = new string('x', encodedLength - 3);
        _proxy.SendObject(2, [text]);
        Open();
        var message = NextOf(0x32);
        // The lowest bit of the first byte marks a compressed body.
        Assert.Equal(compressed, message[0] % 2 == 1);
        Assert.Equal(text, Pack.Read(ScriptedServer.Decode(message).Body).Text(0));
    }

    [Fact]
    public void AServersCloseLosesNoMessage()
    {
        Open();
        _server.Send(Hex("04"));
        // Waits until the client has asked to return. The message below is then sent while that
        // request is still unanswered.
        NextOf(0x01);
        _proxy.Send(2, [7]);
        // Gives the client a chance to handle the message too early, before the server lets it
        // back in.
        Pump();
        _server.Send(Hex("02 01 53"));
        Assert.Equal(Hex("64 01 07"), NextOf(0x32));
    }

    [Fact]
    public void AGrantedUdpLinkOpensAndCarriesItsService()
    {
        using var socket = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        // Stays null until the first datagram, whose first four bytes give the conversation number
        // that both sides must share.
        IPEndPoint? client = null;
        Kcp? kcp = null;
        List<byte[]> received = [];
        Pumps.Add(() =>
        {
            while (socket.Available > 0)
            {
                var datagram = socket.Receive(ref client);
                kcp ??= new(
                    BitConverter.ToUInt32(datagram),
                    bytes => socket.Send(bytes, client),
                    () => (uint)Environment.TickCount
                );
                kcp.Input(datagram);
                received.AddRange(KcpTests.TakeAll(kcp));
            }
            // KCP sends and repeats its segments during Update, so it has to be called even when
            // nothing has arrived.
            kcp?.Update();
        });
        Open();
        _proxy.SetProtocolType(ProtocolType.Speed);
        _proxy.Send(1, [1]);
        // The client has asked for a UDP link. Nothing is granted until the server sends the frame
        // below.
        Until(() => _server.Received.Any(message => message.SequenceEqual(Hex("0E 03 756470"))));

        _server.Send(new Frame(0x07, $"udp://default:{((IPEndPoint)socket.Client.LocalEndPoint!).Port}").ToBytes());
        Until(() => received.Count > 0);
        // The new link returns to the session of the first one instead of opening its own.
        Assert.Equal(Hex("02 01 53"), received[0]);
        kcp!.Send(Hex("02 01 53"));
        Until(() => received.Count > 1);
        _proxy.Send(1, [2]);
        // 62 is twice 0x31, event 1 of service 3, and it is found among what the UDP socket
        // received.
        Until(() => received.Exists(message => message.SequenceEqual(Hex("62 01 02"))));
    }

    [Fact]
    public void AnUnansweredCreateLeavesNoRoomAndItsLateAnswerIsGivenBack()
    {
        Open();
        _peer.Rooms.CreateRoom([], 2, "1");
        // Past the time that the client waits for an answer, which it then reports as a timeout.
        _peer.Skip(6100);
        UntilHeard(_peer, "refused: timeout");
        Assert.Equal((null, false), (_peer.Rooms.CurrentRoom, _peer.Rooms.IsMaster()));
        // The answer may never arrive, and others would wait in that room.
        NextOf(0x43);

        _server.Send(Created, "late"u8.ToArray(), true, "", 0);
        // A second 0x43 gives back the room that the late answer names, and the player is not
        // admitted to it.
        NextOf(0x43);
        Assert.Equal(0, _peer.Count("admitted"));
    }

    /// <summary>A server reads only so many returns at once, and a bad line may break dozens of times in a row.</summary>
    [Fact]
    public void WhoeverReturnsToAMatchAsksUntilTheServerAnswers()
    {
        Open();
        _peer.Rooms.SetMatchRoom("room", "anna");
        _peer.Rooms.Rejoin();
        // Three requests go unanswered, and after each the clock moves on by 5.1 seconds. The
        // fourth gets its answer.
        for (var unanswered = 0; unanswered < 3; unanswered++)
        {
            NextOf(0x41);
            _peer.Skip(5100);
        }
        NextOf(0x41);
        _server.Send(JoinAnswered, null, true, "running", 0);
        UntilHeard(_peer, "rejoined");
    }

    [Fact]
    public void TheWaitOfARoomThatWasLeftDoesNotEndTheNextJoin()
    {
        Open();
        _peer.Rooms.CreateRoom([], 2, "1");
        _peer.Rooms.Leave();
        _peer.Skip(4000);
        AskToJoin();
        // 6100 ms after the create, when its wait would have run out, but 2100 ms after the join.
        // A wait left over from the first room would now refuse the second.
        _peer.Skip(2100);
        // A leftover wait would show itself here, before the answer comes.
        Pump();
        _server.Send(JoinAnswered, null, true, "anna", 0);
        UntilHeard(_peer, "admitted");
        Assert.Equal("other", _peer.Rooms.CurrentRoom!.identity);

        // A master whom nobody knows is not this player. The room has changed all the same.
        _server.Send(Changed, null, false, "stranger", 2);
        _server.Send(Changed, Wire.Encode("hello"), false, "ben", 4);
        UntilHeard(_peer, "ben says hello");
        Assert.Equal(["connect True", "admitted", "room is ", "ben says hello"], _peer.Heard);
    }

    [Fact]
    public void EveryTenthFrameIsAcknowledged()
    {
        Open();
        _peer.Rooms.SetMatchRoom("room", "anna");
        // Twenty frames, 5 to 24. The tenth is 14 and the twentieth 24, so the client counts what
        // it has received and does not go by round numbers.
        for (var index = 5; index < 25; index++)
            _server.Send(Relayed, index, new byte[1]);
        var acks = new[] { NextOf(0x49), NextOf(0x49) }.Select(message =>
            RoomNote.Read(RoomEvent.Sync, Pack.Read(ScriptedServer.Decode(message).Body).Bytes(1))
        );
        Assert.Equal(
            [(RoomAct.FrameAck, 14L), (RoomAct.FrameAck, 24L)],
            acks.Select(ack => (ack.Act, Pack.Read(ack.Data!).Number(0)))
        );
    }

    private void AskToJoin()
    {
        _server.Send(Listed, Pack.Write([new[] { new object?[] { "other", 2, 1, false, "1", null } }]), false, "", 1);
        // The list has to arrive before Join, so that the client knows the room.
        Until(() => _peer.Rooms.GetAllDiscoveredRooms().Count == 1);
        _peer.Rooms.Join("other", "1");
    }

    private void Open()
    {
        // Returns when the client has reported its connection, with the opening taken from the
        // queue. Messages sent before this call, such as a queued event, are still to come.
        _peer.Proxy.Join();
        NextOf(0x00);
        _server.Send(Hex("00 01 53"));
        UntilHeard(_peer, "connect True");
    }

    private byte[] Next()
    {
        byte[]? message = null;
        Until(() => _server.Received.TryDequeue(out message));
        return message!;
    }

    private byte[] NextOf(int code)
    {
        byte[]? message = null;
        // Throws away all messages before the wanted one, so a later call cannot find them.
        // Halving the first byte also drops the compression bit.
        Until(() => _server.Received.TryDequeue(out message) && message[0] / 2 == code, $"frame {code}");
        return message!;
    }

    /// <summary>Takes event 6 without reading it, and has all others queued for the main thread.</summary>
    private sealed class Service : NetworkListener, ServiceListener, ServiceAuthPlugin
    {
        /// <summary>
        /// The shutdown notice comes through an event, not through a listener method, and is
        /// written to the same list to show its place in the order.
        /// </summary>
        public Service() => OnServerShutdownEvent += (reason, delay, zone) => Heard.Enqueue($"{reason} {delay} {zone}");

        public ConcurrentQueue<string> Heard { get; } = [];

        public bool OnAcceptAsync(byte code, MessageReader message) => code == 6;

        public void OnAcceptSync(byte code, object?[]? objects) =>
            Heard.Enqueue($"{code}: {string.Join(' ', objects!)}");

        public void OnAuthRefresh(string reason) => Heard.Enqueue($"token refused: {reason}");

        public void OnAuthSuccess() => Heard.Enqueue("token accepted");

        public void OnAuthWait() => Heard.Enqueue("token waits");
    }
}
