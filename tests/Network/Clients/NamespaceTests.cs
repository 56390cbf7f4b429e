/*
 * Drives the game server's client, and the area and cooperation clients that share its connection,
 * against a server played by the test. The constructor completes the login; after that a test
 * alternates between calling a client and playing the server with Send, Notice and Next. What the
 * clients call back is written as text into _heard, so most tests end by comparing one ordered
 * list. Next reads packets in the order sent and drops those of another kind, so a test must ask
 * for packets in the order in which it provokes them. The clients are static, and what a test
 * changes on them is put back through AtEnd.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Numerics;
using Hexmarch.Servers;
using Kiv.Halvex;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Client = Kiv.Halvex.Client;

/// <summary>
/// The game-server client, and the clients of areas and shared maps, against a server that the test plays.
/// </summary>
public sealed class NamespaceTests : NetworkTest
{
    /// <summary>
    /// Spare has no client of its own here, so ConnectSpare puts a spy on it. The other two are the
    /// numbers under which the cooperation and area clients expect their answers.
    /// </summary>
    private const byte Spare = 7,
        Cooperation = 4,
        Area = 10;

    /// <summary>
    /// Concurrent, because a callback without needSync runs on another thread than the test.
    /// </summary>
    private readonly ConcurrentQueue<string> _heard = [];
    private readonly ScriptedServer _server;
    /// <summary>
    /// One frame can carry several packets. Those that Next has not taken yet wait here, in order.
    /// </summary>
    private readonly Queue<Fields> _packets = [];
    private readonly List<int> _packetsOfEachFrame = [];

    /// <summary>
    /// The order matters: the hub must know the server's port before the client connects, and the
    /// client's first message is awaited before the server answers it. Namespace 0 is then
    /// acknowledged through Accept, whose flush also drops the packets of the login, so a test
    /// begins with none left over.
    /// </summary>
    public NamespaceTests()
    {
        _server = Own(new ScriptedServer());
        Own(new OnlineHub(_server.Port));
        Pumps.Add(OnlineHub.Pump);
        Client.OnError = text => _heard.Enqueue($"error {text}");
        Client.Connect();
        Until(() => _server.Received.TryDequeue(out _));
        _server.Send(Hex("00 01 53"));
        Until(() => Client.Connected);
        AuthConnect.App(null);
        Accept(0);
    }

    [Fact]
    public void ARequestIsAnsweredOnceByReplyErrorOrTimeout()
    {
        // Four requests meet four ends: a reply off the main thread, a reply on it, a refusal and
        // a timeout. The ids are read from the packets in the order of asking, so ids[0] belongs
        // to "reply" and ids[3], which is never answered, to "silence".
        var ns = ConnectSpare();
        var mainThread = Environment.CurrentManagedThreadId;
        Ask("reply");
        Ask("reply on main", needSync: true);
        Ask("refusal");
        Ask("silence");
        var ids = Enumerable.Range(0, 4).Select(_ => Next(DataType.Event).Number(1)).ToList();
        Send(DataType.Ack, Spare, new[] { 1 }, ids[0]);
        Send(DataType.Ack, Spare, new[] { 2 }, ids[1]);
        Send(DataType.Error, Spare, "no", ids[2]);
        // The first request is already answered, so its callback must not run again. The client
        // reports the unknown id to the server instead.
        Send(DataType.Ack, Spare, null, ids[0]);
        Assert.Equal($"Ack is error, id is miss,{ids[0]}", Next(DataType.Error).Text(3));

        // Registered before the clock is changed, so that it is put back even if an assertion
        // below fails.
        AtEnd(() => ConnectManager.GameClient.LocalTimestamp = Utility.UnixMilliseconds);
        // The clock jumps by 5.1 seconds, which makes the unanswered request overdue without a
        // real wait.
        ConnectManager.GameClient.LocalTimestamp = () => Utility.UnixMilliseconds() + 5100;
        Until(() => _heard.Count == 4);
        Assert.Equal(["reply: [1]", "reply on main: [2] main", "refusal: no main", "silence: timeout main"], _heard);

        ns.Disconnect();
        // Without a connection the callback runs inside the call itself, so the next line can look
        // at once without waiting.
        ns.EmitImmediate(1, [], needSync: false, (_, error) => _heard.Enqueue(error!));
        Assert.Equal("no connect", _heard.Last());

        void Ask(string name, bool needSync = false) =>
            ns.Emit(
                1,
                [],
                needSync,
                (result, error) =>
                    _heard.Enqueue(
                        $"{name}: {error ?? Recorder.Show(result)}{(Environment.CurrentManagedThreadId == mainThread ? " main" : "")}"
                    )
            );
    }

    /// <summary>The player may log in twice after an outage, and each login connects again.</summary>
    [Fact]
    public void AReconnectThatIsRefusedTwiceIsReportedOnce()
    {
        var ns = ConnectSpare();
        ((NetworkListener)ns.listener!).OnReconnectEvent += success => _heard.Enqueue($"reconnected {success}");
        // Both connects are on their way before either is refused, so the two refusals below meet
        // one pending reconnect.
        for (var login = 1; login <= 2; login++)
        {
            ns.Reconnect();
            Next(DataType.Connect);
        }
        for (var login = 1; login <= 2; login++)
            Send(DataType.Error, Spare, "not_found");
        // A second report could still be under way without this, and the comparison would pass too
        // early.
        Flush(Spare);
        Assert.Equal(["reconnected False"], _heard);
    }

    [Fact]
    public void EventsAreAnsweredAndPacketsLeaveInFramesOfOneNamespace()
    {
        var ns = ConnectSpare();
        // Nobody has connected namespace 99. The client drops the event without a word: an error
        // about it would be the first that Next finds below.
        Send(DataType.Event, 99, new[] { 1 });
        Send(DataType.Event, Spare, Array.Empty<object>());
        // The id asks for an acknowledgement, which carries what the listener returned. The empty
        // event before it is answered with an error, and that error must be read first, since
        // Next(DataType.Ack) would throw it away.
        Send(DataType.Event, Spare, new object[] { 5, "x" }, id: 7);
        Send(DataType.Error, Spare, "out of order");
        Assert.Equal("event is miss", Next(DataType.Error).Text(3));
        var ack = Next(DataType.Ack);
        Assert.Equal((7, "heard"), (ack.Number(1), ack.List(3).Text(0)));
        Until(() => _heard.Count == 2);
        Assert.Equal(["7/5 [x]", "7: out of order"], _heard);

        // Forgets the frames of connecting, so that the counts below belong to the 14 packets
        // alone.
        _packetsOfEachFrame.Clear();
        foreach (var sender in Enumerable.Repeat(ns, 12).Append(Client.Of(0)).Append(ns))
            sender.Emit(11);
        for (var packet = 0; packet < 14; packet++)
            Next(DataType.Event);
        // A frame holds at most ten packets, and neighbours of one namespace. Twelve of Spare
        // become 10 and 2, the one of namespace 0 stands alone, and the last of Spare does not
        // join the earlier ones, which keeps the order of sending.
        Assert.Equal([10, 2, 1, 1], _packetsOfEachFrame);
    }

    /// <summary>Where a device takes the place of the game server.</summary>
    [Fact]
    public void ADeviceThatServesANamespaceAnswersTheEventsOfOthers()
    {
        var ns = ConnectSpare();
        ns.master = Recorder.Of<MasterListener>(_heard);
        // Built by hand, since it stands for a request of another device and does not come from
        // the server. The acknowledgement for id 7 still leaves through the server's connection.
        var request = new NsData
        {
            type = DataType.Event,
            id = 7,
            data = new object?[] { 5, "x" },
        };
        Assert.True(ns.MasterAsync(request));
        Assert.Equal(7, Next(DataType.Ack).Number(1));
        Assert.Equal(["OnMaster 5 [x]"], _heard);
        Assert.False(ns.MasterAsync(new() { type = DataType.Disconnect }));
        Assert.False(ns.IsConnected);
    }

    [Fact]
    public void APumpThatIsBehindMakesUpForOneNetworkFrameInEachPass()
    {
        ConnectManager.RegisterFrame(Recorder.Of<FrameDispatch>(_heard));
        ConnectManager.frameStatus = true;
        AtEnd(() => ConnectManager.frameStatus = false);
        var pump = new DispatchManager();
        // This one long pass puts the pump behind. The eight short ones add just 8 ms together, so
        // the frames they raise come from the debt: five in nine passes.
        pump.Update(0.45f);
        for (var pass = 0; pass < 8; pass++)
            pump.Update(0.001f);
        Assert.Equal(5, _heard.Count("UpdateFrame".Equals));
    }

    [Fact]
    public void ServerTimesAreShiftedByTheClockOfThePong()
    {
        SetServerClock(ahead: 3_600_500);
        // The server is 3,600.5 seconds ahead, so 10,000 becomes about 6,400, with 60 seconds of
        // tolerance to either side. The next line checks the same shift in milliseconds.
        Assert.InRange(Client.FixTimestamp(10_000), 6340, 6460);
        Assert.InRange(Client.ServerMillisecond - Client.LocalMillisecond, 3_540_000, 3_660_000);
        // The shift is kept in static state and would move the times of later tests.
        SetServerClock(ahead: 0);

        void SetServerClock(long ahead)
        {
            // Read once, because the wait below compares exactly this value.
            var clock = Client.LocalMillisecond + ahead;
            _server.Send([0x40, 8, .. BitConverter.GetBytes(clock)]);
            Until(() => ConnectManager.GameClient.LastServerTimestamp == clock);
        }
    }

    [Fact]
    public void AnAreaIsEnteredEditedAndLeftWhereThePlayerStands()
    {
        ConnectManager.ObjectSync = Recorder.Of<ObjectSync>(_heard);
        var listener = Recorder.Of<GameAreaListener>(_heard);
        AreaConnect.Connect("1.0.0", success => _heard.Enqueue($"connected {success}"));
        Assert.Throws<InvalidOperationException>(() => AreaConnect.Join("home", listener));
        Assert.Equal("/?token=1.0.0", Accept(Area));
        // An edit before joining sends nothing: the first event that the server sees is the join.
        AreaConnect.Edit(Vector3.Zero, [1]);
        AreaConnect.Join("home", listener);
        Assert.Equal("[0 home]", NextEvent());

        Notice(Area, AreaEvent.OnJoin, 1, true, 1, true, Hex("AB"), Hex("03 84"));
        // Six entries are due by now, from "Register 2" to "OnEnterArea". The bytes 03 84 have
        // arrived there as x 3 and z -4.
        Until(() => _heard.Count == 6);
        // The bound entity tells where the player stands. Leaving sends its x and z, 05 06, and
        // not the place of the last edit; the height 9 is not sent.
        AreaConnect.Bind(new Standing(new(5, 9, 6)));
        AreaConnect.Edit(new(1, 0, 2), [7]);
        Assert.Equal("[4 0102 07]", NextEvent());
        AreaConnect.Leave(() => _heard.Enqueue("left"));
        var leave = Next(DataType.Event);
        Assert.Equal(Hex("0506"), leave.List(3).Bytes(1));
        // Even a refused leave counts as done: the callback runs, and the client disconnects.
        Send(DataType.Error, Area, "whatever", leave.Number(1));
        Next(DataType.Disconnect);

        string[] steps =
        [
            "Register 2",
            "connected True",
            "StartInit",
            "Join True",
            "SwitchArea AB",
            "OnEnterArea World <3, 0, -4>",
            "Bind",
            "Leave True",
            "left",
        ];
        Assert.Equal(steps, _heard);
    }

    [Theory]
    [InlineData(MapStatus.Success, 16, "Success 5 6")]
    [InlineData(MapStatus.Success, 0, "Fail 0 0")]
    [InlineData(MapStatus.Wait, 16, "Wait 0 0")]
    public void ASharedMapCountsOnlyWithABlockSize(MapStatus status, int size, string outcome)
    {
        // A success without a block size is reported as a failure with zeros, and no block is
        // bound. The last two numbers of the answer, 5 and 6, reach the caller in the case of
        // success alone.
        ConnectCooperation();
        SwitchMap(status, size);
        Assert.Equal(outcome, _heard.Last());
        Assert.Equal(outcome.StartsWith("Success"), _heard.Contains("BindBlock 16,2"));
    }

    [Fact]
    public void ASharedMapIsReadyOnceItsFeedIsJoinedAndHasItsToken()
    {
        ConnectCooperation();
        SwitchMap(MapStatus.Success, 16);
        _heard.Clear();
        // The feed waits for its token, is joined, and then finds the token expired. The client
        // has to fetch a fresh one from the server before the feed can succeed.
        CooperateConnect.Listener.OnAuthWait();
        CooperateConnect.Join();
        CooperateConnect.Listener.OnAuthRefresh("expired");
        Send(DataType.Ack, Cooperation, new[] { "fresh" }, Next(DataType.Event).Number(1));
        Until(() => _heard.Contains("RefreshToken fresh"));
        CooperateConnect.Listener.OnAuthSuccess();
        // The second success must change nothing, so the list below has a single OnReady.
        CooperateConnect.Listener.OnAuthSuccess();
        Assert.Equal(["Join m1 16,2 nil", "Switch", "RefreshToken fresh", "OnReady False", "OnRender False"], _heard);
    }

    [Fact]
    public void NoticesOfASharedMapReachTheirListenersAndIncompleteOnesAreDropped()
    {
        ConnectCooperation();
        _heard.Clear();
        object?[] task = ["m1", null, 3, null, 1000, null, 42, true];
        // Five notices give four calls. The account notice without an account arrives as
        // OnRegister; the create notice lacks its last item and is dropped, while a delete notice
        // with the same items is passed on with nil.
        Notice(Cooperation, CooperateEvent.OnAccount, [null]);
        Notice(Cooperation, CooperateEvent.OnNoticeCreate, 1, 2, "id");
        Notice(Cooperation, CooperateEvent.OnNoticeDelete, 1, 2, "id");
        Notice(Cooperation, CooperateEvent.OnManagerUpdate, "m1", 1, "boss", 2, "id", new[] { 9 });
        Notice(Cooperation, CooperateEvent.OnTask, [new[] { task, null }]);
        Until(() => _heard.Count == 4);
        CooperateConnect.QueryMap(null, 1, 2, 3, ["a"], answer => _heard.Enqueue($"query {answer}"));
        var query = Next(DataType.Event);
        Assert.Equal("[17  1 2 3 [a]]", Recorder.Show(query[3]));
        // A refused query is told twice: to the client's general error handler, and to the
        // callback of the query.
        Send(DataType.Error, Cooperation, "busy", query.Number(1));
        Until(() => _heard.Count == 6);

        string[] calls =
        [
            "OnRegister",
            "OnDelete 1 2 id nil",
            "OnManagerUpdate m1 1 boss 2 id [9]",
            "OnTask [task 42 of m1 nil]",
            "error busy",
            "query busy",
        ];
        Assert.Equal(calls, _heard);
    }

    private void ConnectCooperation()
    {
        // The listeners are bound before connecting, so that no early notice is missed. The
        // clients are static, hence the disconnect at the end.
        ConnectManager.MapNodeFeed = Recorder.Of<MapNodeFeed>(_heard);
        CooperateConnect.BindUpdateNotice(Recorder.Of<CooperateNoticeListener>(_heard));
        CooperateConnect.BindTask(Recorder.Of<CooperateTaskListener>(_heard));
        CooperateConnect.Connect(
            Recorder.Of<CooperateAccountListener>(_heard),
            Recorder.Of<CooperateRenderListener>(_heard),
            Recorder.Of<CooperateManagerNoticeListener>(_heard),
            null
        );
        AtEnd(CooperateConnect.Disconnect);
        Assert.Equal("/?&server=1", Accept(Cooperation));
    }

    private void SwitchMap(MapStatus status, int size)
    {
        var isAnswered = false;
        CooperateConnect.SwitchMap(
            "m1",
            tmp: false,
            (outcome, a, b) =>
            {
                _heard.Enqueue($"{outcome} {a} {b}");
                isAnswered = true;
            }
        );
        // The block is size and size / 8, so 16 gives "16,2" and 0 gives no block.
        Send(DataType.Ack, Cooperation, new object[] { status, size, size / 8, 5, 6 }, Next(DataType.Event).Number(1));
        Until(() => isAnswered);
    }

    private Namespace ConnectSpare()
    {
        var ns = Client.Of(Spare);
        ns.listener = new NamespaceSpy(Spare, _heard);
        // The second call finds the first still connecting and returns true. Its query is not
        // used: the server sees a=1.
        Assert.Equal((false, true), (ns.Connect("a=1"), ns.Connect("a=2")));
        Assert.Equal("/?a=1", Accept(Spare));
        return ns;
    }

    /// <summary>Acknowledges the next connect, and returns its query.</summary>
    private string Accept(byte ns)
    {
        var query = Next(DataType.Connect).Text(3);
        Send(DataType.Connect, ns, null);
        Flush(ns);
        return query;
    }

    /// <summary>Behind the answer to this, the main thread has been told of everything before.</summary>
    private void Flush(byte ns)
    {
        Send(DataType.Event, ns, Array.Empty<object>());
        // Skips and drops the packets before the error, so a test must have taken those it still
        // needs. The Pump after it runs what has been queued for the main thread.
        Next(DataType.Error);
        Pump();
    }

    /// <summary>
    /// The number of the notice is the first item of the data, and its arguments follow.
    /// </summary>
    private void Notice(byte ns, Enum what, params object?[] items) =>
        Send(DataType.Event, ns, (object?[])[what, .. items]);

    /// <summary>
    /// One frame with one packet: kind, id, namespace, data. Namespace 0 is written as no bytes at
    /// all.
    /// </summary>
    private void Send(DataType type, byte ns, object? data, long id = 0) =>
        _server.Send(GameSession.PacketsCode, [new[] { type, id, ns == 0 ? [] : new[] { ns }, data }]);

    private string NextEvent() => Recorder.Show(Next(DataType.Event)[3]);

    private Fields Next(DataType type)
    {
        Fields packet = default;
        Until(
            () =>
            {
                // Empties the server's inbox first, then looks at one packet per pass. A packet of
                // another kind is taken off the queue and lost.
                while (_server.Received.TryDequeue(out var message))
                    Unpack(ScriptedServer.Decode(message));
                return _packets.TryDequeue(out packet) && packet.Kind<DataType>(0) == type;
            },
            $"a packet {type}"
        );
        return packet;
    }

    private void Unpack(Frame frame)
    {
        if (frame.Code != GameSession.PacketsCode)
            return;
        var packets = Pack.Read(frame.Body);
        // Counted even for packets that Next drops later.
        _packetsOfEachFrame.Add(packets.Count);
        for (var index = 0; index < packets.Count; index++)
            _packets.Enqueue(packets.List(index));
    }

    private sealed record Standing(Vector3 position) : SyncedEntity;
}
