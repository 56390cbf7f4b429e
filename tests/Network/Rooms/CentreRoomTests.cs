namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Net.WebSockets;
using System.Text;
using global::Core;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

public sealed class CentreRoomTests : ServerTest
{
    /// <summary>What one player sends must not make lists or messages that other clients refuse.</summary>
    [Fact]
    public void OversizedDataIsRefused()
    {
        var anna = Host(places: 2);
        var ben = Connect();
        ben.Rooms.CreateRoom(new byte[100_000], 2, "1");
        UntilHeard(ben, "refused: invalid_request");
        ben.Rooms.CreateRoom([], 2, new string('1', 1000));
        UntilHeard(ben, "refused: invalid_request", 2);
        ben.Rooms.Init(ben.Id, new byte[20_000]);
        ListRooms(ben);
        ben.Rooms.Join(anna.Rooms.CurrentRoom!.identity!, "1");
        UntilHeard(ben, "refused: invalid_request", 3);

        anna.Rooms.ChangeRoom(new byte[100_000]);
        Assert.True(Assert.Single(ListRooms(ben)).data!.Length < 100);
        ben.Queue("1", new byte[20_000]);
        UntilHeard(ben, "no match: invalid_request");
    }

    [Fact]
    public void TheLogTellsWhoHasPlayedAndHowItHasEnded()
    {
        var guest = Connect();
        // New players choose a name on the way into their first room.
        Server.Accounts.SetPreference(Server.Accounts.Find(guest.Id)!, "nickName", "Ben");
        var master = Host(2);
        // After the guest has left a room, the centre looks the name up before it reads the next request.
        Join(master, guest).Rooms.Leave();
        Peer[] peers = [master, Join(master, guest)];
        master.Rooms.StartRoom();
        UntilHeard(guest, "start");
        string[] players = [$"Player{master.Id} ({master.Id})", $"Ben ({guest.Id})"];
        // A changed game can name any number.
        var others = Enumerable.Repeat(Side("of no player", result: 2), 100);
        var sides = Json.List([Side(peers[0].Id, result: 2), Side(peers[1].Id, result: 1), .. others]);
        peers[0]
            .Rooms.BroadcastRoom(
                new object?[] { (int)SyncMessageType.Settlement, $"{Json.Object().With("playerList", sides)}" }
            );
        peers[0].Rooms.EndRoom();
        UntilHeard(peers[0], "end");
        peers[0].Rooms.StartRoom();
        UntilHeard(peers[0], "start", 2);
        peers[0].Rooms.Disband();
        UntilHeard(peers[1], "disbanded");

        var computers = string.Join(", ", Enumerable.Repeat("the computer has not won", RoomLimits.Places - 2));
        Assert.Equal(
            [
                $"[Servers] a battle begins: {players[0]}, {players[1]}",
                $"[Servers] a battle has ended: {players[0]} has not won, {players[1]} has won, {computers}",
                $"[Servers] a battle begins: {players[0]}, {players[1]}",
                $"[Servers] a battle of {players[0]}, {players[1]} is broken off: its master has closed the room",
            ],
            Log.Texts.Where(line => line.Contains("a battle"))
        );

        static Json Side(string id, int result) =>
            Json.Object()
                .With("user", Json.Object().With("id", id))
                .With("detail", Json.Object().With("result", result));
    }

    /// <summary>A guest can ask the host's game for the whole match, which may have megabytes.</summary>
    [Fact]
    public void AnAnswerOfTheHostThatIsTooLongDoesNotBreakItsLine()
    {
        var peers = StartRoom(2);
        var history = new byte[2 << 20];
        new Random(1).NextBytes(history);
        peers[0].Rooms.SendToClient(peers[1].Id, history);
        peers[0].Rooms.SendToClient(peers[1].Id, "short");
        UntilHeard(peers[1], "master sends short");
        Assert.DoesNotContain("reconnect True", peers[0].Heard);
    }

    [Fact]
    public void ManyLargeRoomsCannotMakeTheListTooLongForAClient()
    {
        var large = Enumerable.Range(0, 200).Select(number => RoomOf($"address {number}", 60_000));
        Room[] rooms = [RoomOf("her address", 300), .. large, RoomOf("his address", 200)];
        var listed = Rooms.FitIntoList(rooms).ToList();
        Assert.Equal((rooms[0], rooms[^1]), (listed[0], listed[^1]));
        Assert.InRange(listed.Sum(room => room.Data.Length), 200_000, 256 << 10);
    }

    [Fact]
    public void ManySmallRoomsOfOneAddressHideNobodyElses()
    {
        var anna = RoomOf("her address", 2000);
        Room[] rooms = [.. Enumerable.Range(0, 2000).Select(_ => RoomOf("their address", 300)), anna];
        var listed = Rooms.FitIntoList(rooms).ToList();
        Assert.Equal(anna, listed[1]);
        // Everybody who looks at the list is sent all of it once a second, and several people may share a slow line.
        Assert.InRange(listed.Sum(room => room.Data.Length), 120_000, 135_000);
    }

    [Fact]
    public void RoomsOfAnAddressCannotMakeTheListLongByTheirVersions()
    {
        var rooms = Enumerable.Range(0, 500).Select(_ => RoomOf("their address", 100, new('版', 100))).ToList();
        Assert.InRange(Rooms.FitIntoList(rooms).Count(), 300, 340);
    }

    /// <summary>Somebody may be about to click one of them.</summary>
    [Fact]
    public void ARoomThatIsOpenedPushesNoneOfTheOthersInTheListAway()
    {
        var hosts = new[] { "first", "second", "third" }.Select(name => Host(places: 2, name)).ToList();
        hosts[0].Rooms.Leave();
        ListRooms(hosts[0]);
        Host(places: 2, "new");
        Assert.Equal(
            ["second", "third", "new"],
            ListRooms(hosts[0]).Select(room => Encoding.UTF8.GetString(room.data!))
        );
    }

    /// <summary>The centre gives the role to guests whom nobody has chosen. Their programs may only keep their links alive.</summary>
    [Fact]
    public void AMasterWhoMakesNoOrFewFramesIsReplacedButNotSoonWhoeverLoadsTheOwnMatch()
    {
        var time = new JumpingTime();
        var options = new ServerOptions("")
        {
            Time = time,
            Sockets = Sockets with
            {
                IdleMaster = TimeSpan.FromSeconds(10),
                LoadingMaster = TimeSpan.FromSeconds(30),
                LoadingStarter = TimeSpan.FromSeconds(90),
            },
        };
        var rooms = RoomsOf(options);
        var (ada, eve, ben) = (Player("ada"), Player("eve"), Player("ben"));
        Send(ada, new(RoomAct.Create, Data: Pack.Write([3, "1", Array.Empty<byte>(), Array.Empty<byte>()])));
        var room = ada.Seat!.Room;
        Send(eve, new(RoomAct.Join, room.Id));
        Send(ben, new(RoomAct.Join, room.Id));
        Send(ada, new(RoomAct.Start));
        Assert.Equal("ada", MasterAfter(seconds: 60));

        SendFrame(ada, 0);
        Assert.Equal("ada", MasterAfter(seconds: 5));
        Assert.Equal("eve", MasterAfter(seconds: 6));
        Assert.Equal("ben", MasterAfter(seconds: 11));
        SendFrame(ben, 1);
        Assert.Equal("ben", MasterAfter(seconds: 5));
        // A frame now and then is no match either.
        SendFrame(ben, 2);
        Assert.Equal("ben", MasterAfter(seconds: 4));
        SendFrame(ben, 3);
        Assert.Equal("ada", MasterAfter(seconds: 4));
        // A slow computer makes three a second, and a changed client one: a battle at a fifth of its speed.
        for (var frame = 4; frame < 300; frame++)
        {
            SendFrame(ada, frame);
            Assert.Equal("ada", MasterAfter(seconds: frame % 3 == 0 ? 1 : 0));
        }
        for (var frame = 300; frame < 314; frame++)
        {
            SendFrame(ada, frame);
            Assert.Equal("ada", MasterAfter(seconds: 1));
        }
        Assert.Equal("eve", MasterAfter(seconds: 3));

        // Whoever gets the role while the next match is loaded, and does nothing, loses it too.
        Send(eve, new(RoomAct.End));
        Send(eve, new(RoomAct.Start));
        Send(eve, new(RoomAct.Leave));
        Assert.Equal("ben", MasterAfter(seconds: 29));
        Assert.Equal("ada", MasterAfter(seconds: 2));

        // Nor does a match wait for ever for whoever has started it.
        Send(ada, new(RoomAct.End));
        MasterAfter(seconds: 100);
        Send(ada, new(RoomAct.Start));
        Assert.Equal("ada", MasterAfter(seconds: 89));
        Assert.Equal("ben", MasterAfter(seconds: 2));

        CentreSession Player(string id)
        {
            var player = new CentreSession { PlayerId = id };
            player.CarryOn(new WebSocketLink(new ClientWebSocket(), "") { LastHeard = time.GetUtcNow() });
            return player;
        }

        void Send(CentreSession player, RoomNote note) => rooms.Receive(player, note.Event, note.ToBytes());

        void SendFrame(CentreSession player, int index) =>
            rooms.Receive(player, RoomEvent.Frame, Pack.Write([index, new byte[] { 1 }]));

        string MasterAfter(int seconds)
        {
            time.Ahead += TimeSpan.FromSeconds(seconds);
            rooms.Tick();
            return room.Master!.Id;
        }
    }

    /// <summary>A centre may name the members before it answers the request to join.</summary>
    [Fact]
    public void WhoIsNamedBeforeTheAdmissionIsAMemberAfterwards()
    {
        VorlanRoomService rooms = null!;
        rooms = new(new(() => rooms));
        rooms.Init("anna", []);
        var list = new RoomListResponse([new RoomInfo(3, "1", []) { identity = "r" }]);
        rooms.ProcessRoomMessage(RoomType.Discovery, new(Wire.Encode(list), false, "", (byte)DiscoverySubType.Notice));
        rooms.Join("r", "1");
        rooms.ProcessRoomMessage(RoomType.Join, new([], false, "ben"));
        Assert.Null(rooms.CurrentRoom);
        rooms.ProcessRoomMessage(RoomType.JoinResponse, new([], true, "anna"));
        Assert.Equal(
            ["ben"],
            rooms.GetAllClient().Where(member => member.clientId != "anna").Select(member => member.clientId)
        );
    }

    /// <summary>Each record has another seed, so whoever began with an older one would play another match.</summary>
    [Fact]
    public void AMemberKnowsTheLatestRecordOfARoomHoweverOftenItChanges()
    {
        const int Changes = 5000;
        var shown = 0;
        VorlanRoomService rooms = null!;
        var events = new CombinedP2PListener(() => rooms);
        events.OnChangeRoomEvent += _ => shown++;
        rooms = new(events);
        rooms.SetMatchRoom("r", "anna");
        for (var change = 1; change <= Changes; change++)
        {
            var record = $"{change}".GetBytes();
            rooms.ProcessRoomMessage(RoomType.Change, new(record, false, "", (byte)ChangeSubType.Room));
        }
        Assert.Equal($"{Changes}", rooms.CurrentRoom!.data.GetString());
        Assert.InRange(shown, 1, Changes - 1);
    }

    /// <summary>The game's own room services have no need of these two.</summary>
    [Fact]
    public void AnApplicationsRoomServiceCanReportItsRoomAndAReadyMember()
    {
        ConcurrentQueue<string> heard = [];
        var events = new CombinedP2PListener(() => Recorder.Of<IRoomService>([]));
        Peer.Listen(events, heard);
        events.OnJoinRoomEvent += room => heard.Enqueue($"in {room.identity}");
        var ben = new RoomClient { clientId = "ben", isReady = true };
        events.OnReadyResponse(ben);
        Assert.Empty(heard);

        events.OnJoinRoom(new() { identity = "r" });
        events.OnJoin(ben);
        events.OnReadyResponse(ben);
        Assert.Equal(["in r", "ben joins", "ben ready True"], heard);
    }

    [Fact]
    public void ALargerMapMakesPlaceForMore()
    {
        var anna = Host(places: 2, data: "island");
        var ben = Join(anna);
        anna.Rooms.ChangeRoom("lakes".GetBytes(), number: 3);
        UntilHeard(ben, "room is lakes");
        var carl = Join(anna);
        Assert.Equal("lakes", carl.Rooms.CurrentRoom!.data.GetString());
    }

    [Fact]
    public void ARoomGoesThroughTwoMatches()
    {
        var anna = Host(places: 3, data: "island");
        var ben = Join(anna);
        var carl = Join(anna);
        Assert.Equal(
            [(anna.Id, true), (ben.Id, false)],
            carl.Rooms.GetAllClient().Select(client => (client.clientId, client.isMaster))
        );
        Assert.Equal("island", carl.Rooms.CurrentRoom!.data.GetString());

        ben.Rooms.Change("""{"name":"Benno"}""".GetBytes());
        ben.Rooms.ChangeRoom("his own".GetBytes());
        Assert.Equal("island", ben.Rooms.CurrentRoom!.data.GetString());
        anna.Rooms.ChangeRoom("lakes".GetBytes());
        ben.Rooms.SendChat("hello");
        UntilHeard(anna, $"{ben.Id} is Benno");
        UntilHeard(carl, "room is lakes");

        for (var match = 1; match <= 2; match++)
        {
            ben.Rooms.Ready();
            UntilHeard(anna, $"{ben.Id} ready True", match);
            anna.Rooms.StartRoom();
            UntilHeard(ben, "start", match);
            Assert.Equal(-1, ben.Rooms.lastReceivedFrame);
            anna.Rooms.SendFrame(0, [1]);
            anna.Rooms.SendFrame(1, [2]);
            anna.Rooms.SendToClient(carl.Id, "only you");
            anna.Rooms.BroadcastRoom("all");
            UntilHeard(ben, "master sends all", match);
            anna.Rooms.EndRoom();
            UntilHeard(anna, "end", match);
            Until(() => !ben.Rooms.IsRunning() && !carl.Rooms.IsRunning());
            anna.Rooms.Back();
            ben.Rooms.Back();
        }

        Assert.Equal([0, 1, 0, 1], carl.Frames);
        Assert.Equal((0, 2), (ben.Count("master sends only you"), carl.Count("master sends only you")));
        Assert.All([anna, ben, carl], peer => Assert.Equal(1, peer.Count($"{ben.Id} says hello")));
        var listed = Assert.Single(ListRooms(anna));
        Assert.Equal((3, false, "lakes"), (listed.clients, listed.running, listed.data.GetString()));
        Assert.True(anna.Rooms.IsMaster());
    }

    /// <summary>Else both would wait for each other in a room that nobody can begin a battle in.</summary>
    [Fact]
    public void WhoeverComesBackFromABattleAfterARestartOfTheServerHearsThatTheRoomIsGone()
    {
        var anna = Host(places: 2);
        var ben = Join(anna);
        anna.Rooms.StartRoom();
        UntilHeard(ben, "start");
        anna.Rooms.EndRoom();
        Until(() => !ben.Rooms.IsRunning());
        RestartServer(() => Until(() => !anna.Centre.IsConnected && !ben.Centre.IsConnected));
        foreach (var peer in (Peer[])[anna, ben])
        {
            UntilHeard(peer, "reconnect True");
            peer.Rooms.Back();
            peer.Rooms.Ready();
            UntilHeard(peer, "disbanded");
            Assert.Null(peer.Rooms.CurrentRoom);
        }
    }

    [Theory]
    [InlineData("room is full")]
    [InlineData("running")]
    [InlineData("room_not_found")]
    [InlineData("version_mismatch")]
    [InlineData("not_initialized")]
    public void ARefusedJoinSaysWhyAndLeavesThePlayerFree(string reason)
    {
        var master = Host(places: reason == "room is full" ? 1 : 2);
        var joiner = Connect();
        var id = ListRooms(joiner)[0].identity!;
        if (reason == "running")
            master.Rooms.StartRoom();
        if (reason == "room_not_found")
            master.Rooms.Leave();
        if (reason == "not_initialized")
            joiner.Rooms.Init("", null);
        ListRooms(master);

        joiner.Rooms.Join(id, reason == "version_mismatch" ? "1 " : "1");
        UntilHeard(joiner, $"refused: {reason}");
        joiner.Rooms.CreateRoom([], 2, "1");
        UntilHeard(joiner, "admitted");
    }

    [Fact]
    public void AnAnswerThatComesTooLateLeavesNoRoomBehind()
    {
        var anna = Connect();
        anna.Proxy.LocalTimestamp = anna.Now;
        CreateInVain();
        Assert.Null(anna.Rooms.CurrentRoom);
        Until(() => ListRooms(anna).Count == 0);

        // The player tries again before the first answer has come, and it is taken for the second one.
        CreateInVain();
        anna.Rooms.CreateRoom("again".GetBytes(), 2, "1");
        UntilHeard(anna, "admitted");
        ListRooms(anna);
        var listed = Assert.Single(ListRooms(anna));
        Assert.Equal(("again", anna.Rooms.CurrentRoom!.identity), (listed.data.GetString(), listed.identity));
        anna.Rooms.Leave();
        Assert.Empty(ListRooms(anna));

        void CreateInVain()
        {
            anna.Heard.Clear();
            anna.Rooms.CreateRoom("map".GetBytes(), 2, "1");
            // The wait is over before the request has left this device.
            anna.Skip(6000);
            anna.Pump();
            Assert.Equal(1, anna.Count("refused: timeout"));
        }
    }

    [Fact]
    public void TheMasterKicksHandsOverLeavesAndDisbands()
    {
        var anna = Host(places: 5);
        var (ben, carl, dora, emil) = (Join(anna), Join(anna), Join(anna), Join(anna));
        anna.Rooms.Kick(emil.Id);
        UntilHeard(emil, "kicked");
        UntilHeard(dora, $"{emil.Id} leaves");
        Assert.Null(emil.Rooms.CurrentRoom);

        anna.Rooms.TransferMaster(anna.Id);
        anna.Rooms.TransferMaster("nobody");
        ben.Rooms.TransferMaster(carl.Id);
        emil.Rooms.TransferMaster(carl.Id);
        string[] refusals = ["cannot_transfer_self", "target_not_found", "only_master_can_transfer", "not_in_room"];
        Assert.Equal(
            refusals.Select(code => $"not transferred: {code}"),
            new[] { anna, ben, emil }.SelectMany(peer => peer.Heard).Where(line => line.StartsWith("not"))
        );
        anna.Rooms.TransferMaster(carl.Id);
        UntilHeard(carl, "master");
        UntilHeard(anna, "transferred");
        Until(() => !anna.Rooms.IsMaster());

        // The role goes to whoever has been there longest.
        carl.Rooms.Leave();
        UntilHeard(anna, "master");
        anna.Rooms.Disband();
        UntilHeard(ben, "disbanded");
        UntilHeard(dora, "disbanded");
        Assert.Empty(ListRooms(ben));
    }

    /// <summary>The page reads the whole room each time, and two strangers can pass the role on hundreds of times a second.</summary>
    [Fact]
    public void ARoleThatGoesToAndFroDoesNotKeepAGuestsGameBusy()
    {
        var anna = Host(places: 3);
        var (ben, carl) = (Join(anna), Join(anna));
        var record = new string('r', 30_000);
        anna.Rooms.ChangeRoom(record.GetBytes());
        UntilHeard(carl, $"room is {record}");
        for (var number = 0; number < 300; number++)
        {
            var master = number % 2 == 0 ? ben.Id : anna.Id;
            carl.Rooms.ProcessRoomMessage(RoomType.Change, new(null, false, master, (byte)ChangeSubType.MasterSwitch));
        }
        Assert.InRange(carl.Count($"room is {record}"), 2, 100);
    }

    /// <summary>Whoever is about to lose a battle could else leave it without anybody who leads it.</summary>
    [Fact]
    public void TheNextMasterHearsOfItHoweverMuchTheLastOneHasSaid()
    {
        var peers = StartRoom(2);
        for (var number = 0; number < 20; number++)
            peers[0].Rooms.ChangeRoom(new byte[60_000]);
        peers[0].Rooms.Leave();
        UntilHeard(peers[1], "leads the match");
    }

    [Fact]
    public void AMemberCannotSendWhatOnlyTheMasterMayNorSpeakForAnother()
    {
        var peers = StartRoom(3);
        var (master, liar, other) = (peers[0], peers[1], peers[2]);
        var roomId = master.Rooms.CurrentRoom!.identity;
        ListRooms(master);
        master.Heard.Clear();
        other.Heard.Clear();
        (RoomType Kind, RoomMessage Message)[] forged =
        [
            (RoomType.Exit, new(null, false, other.Id, (byte)ExitSubType.Kick)),
            (RoomType.Exit, new(roomId.GetBytes(), false, master.Id, (byte)ExitSubType.Disband)),
            (RoomType.Control, new(null, false, master.Id, (byte)ControlSubType.Start)),
            (RoomType.Control, new(null, false, roomId, (byte)ControlSubType.End)),
            (RoomType.Change, new([1], false, "", (byte)ChangeSubType.Room)),
            (RoomType.Change, new(null, false, liar.Id, (byte)ChangeSubType.MasterSwitch)),
            (RoomType.Change, new(null, false, liar.Id, (byte)ChangeSubType.TransferMaster)),
            (RoomType.Process, new(Wire.Encode("obey"), false, "", (byte)ProcessSubType.ToMaster)),
            (
                RoomType.Sync,
                new(Wire.Encode(new SyncFrameResponse(0, 0, [new(0, [1])])), false, "", (byte)SyncSubType.Response)
            ),
        ];
        foreach (var (kind, message) in forged)
            Send(kind, message);
        Send(RoomType.Frame, new FrameData(0, [1]));
        Send(RoomType.Process, RoomMessage.Of("give up", other.Id));
        Send(RoomType.Exit, new RoomMessage(null, false, other.Id, (byte)ExitSubType.Leave));
        UntilHeard(other, $"{liar.Id} leaves");
        UntilHeard(master, $"{liar.Id} leaves");

        Assert.Equal([$"{liar.Id} sends give up", $"{liar.Id} leaves"], master.Heard);
        Assert.Equal([$"{liar.Id} leaves"], other.Heard.Where(line => line != "room is map"));
        Assert.Empty(other.Frames);
        Assert.True(other.Rooms.IsRunning() && master.Rooms.IsMaster());
        Assert.Equal(forged.Length + 1, Log.Texts.Count(line => line.Contains("only the master may send")));

        void Send<T>(RoomType kind, T record) =>
            liar.Proxy.SendObject((byte)kind, new P2PPacket((byte)RoomTarget.All, Wire.Encode(record)));
    }

    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(true, true)]
    public void WhoeverMissesTheEndGetsTheFramesFirstAndThenTheEnd(bool isNoticedLate, bool isHeard)
    {
        var peers = StartRoom(2);
        var (master, member) = (peers[0], peers[1]);
        if (isHeard)
            WebLine(member).SwallowAnswers();
        else if (isNoticedLate)
            WebLine(member).Swallow();
        else
            Cut(member);
        // So much that the answer comes in several messages.
        for (var index = 0; index < 1000; index++)
            master.Rooms.SendFrame(index, FrameTests.Noise(1000));
        master.Rooms.SendChat("good game");
        master.Rooms.BroadcastRoom("settlement");
        master.Rooms.EndRoom();
        UntilHeard(master, "end");
        // The member has pinged since.
        var later = Environment.TickCount64 + (isHeard ? 2000 : 0);
        Until(() => Environment.TickCount64 > later);

        Cut(member);
        Mend(member);
        Until(() =>
        {
            Assert.False(member.Count("master sends settlement") > 0 && member.Frames.Count < 1000);
            return !member.Rooms.IsRunning();
        });
        Assert.Equal(Enumerable.Range(0, 1000).Select(index => (long)index), member.Frames);
        Assert.Equal(1, member.Count("master sends settlement"));
        Assert.Equal(1, member.Count($"{master.Id} says good game"));
    }

    /// <summary>As a member it had the first frames only, and it has played others than the match since.</summary>
    [Fact]
    public void WhoeverLostTheLineAsMasterGetsTheWholeMatchBeforeItsEnd()
    {
        Sockets = Sockets with { MasterAway = TimeSpan.FromMilliseconds(100) };
        var peers = StartRoom(2);
        var (anna, ben) = (peers[0], peers[1]);
        anna.Rooms.SendFrame(0, [1]);
        anna.Rooms.SendFrame(1, [1]);
        Until(() => ben.Frames.Count == 2);
        Cut(anna);
        UntilHeard(ben, "master");
        ben.Rooms.SendFrame(2, [1]);
        Mend(anna);
        Until(() => anna.Frames.Contains(2));

        Cut(ben);
        UntilHeard(anna, "master");
        ben.Frames.Clear();
        anna.Rooms.SendFrame(3, [1]);
        anna.Rooms.BroadcastRoom("settlement");
        anna.Rooms.EndRoom();
        UntilHeard(anna, "end");
        Mend(ben);
        UntilHeard(ben, "master sends settlement");
        Assert.Equal([0, 1, 2, 3], ben.Frames);
    }

    [Fact]
    public void AMasterWhoWasAwayDoesNotSendWhatItHasPlayedAlone()
    {
        var master = StartRoom(2)[0];
        Cut(master);
        for (var index = 0; index < 300; index++)
            master.Rooms.SendFrame(index, FrameTests.Noise(1000));
        var before = WebLine(master).BytesUp;
        Mend(master);
        UntilHeard(master, "master");
        ListRooms(master);
        Assert.InRange(WebLine(master).BytesUp - before, 1, 20_000);
    }

    /// <summary>Else it would wait for the old master to begin.</summary>
    [Fact]
    public void AMatchHearsThatItsPlayerHasBecomeMasterWhileItWasLoaded()
    {
        var peers = StartRoom(2);
        var (master, member) = (peers[0], peers[1]);
        member.Rooms.BindRoomRuntimeListener(null);
        master.Rooms.Leave();
        UntilHeard(member, "master");
        member.Rooms.BindRoomRuntimeListener(member);
        UntilHeard(member, "leads the match");
    }

    /// <summary>Its computer has stood still and asks only now, or its line has broken again. The centre keeps the seat all the same.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AMatchWaitsForTheAnswerHoweverLateItComes(bool isSwallowed)
    {
        var peers = StartRoom(2);
        var (master, member) = (peers[0], peers[1]);
        member.Proxy.LocalTimestamp = member.Now;
        if (isSwallowed)
            WebLine(member).Swallow();
        member.Rooms.Rejoin();
        member.Skip(6000);
        member.Pump();
        if (isSwallowed)
        {
            Cut(member);
            Mend(member);
        }
        UntilHeard(member, "rejoined");
        master.Rooms.SendFrame(0, [7]);
        Until(() => member.Frames.Contains(0));
        Assert.Null(member.WhyBrokenOff);
    }

    /// <summary>Else its player would wait for a start that nobody gives.</summary>
    [Fact]
    public void AMatchHearsThatItsRoomWasClosedWhileItWasLoaded()
    {
        var peers = StartRoom(2);
        var (master, member) = (peers[0], peers[1]);
        member.Rooms.BindRoomRuntimeListener(null);
        master.Rooms.Disband();
        UntilHeard(member, "disbanded");
        member.Rooms.BindRoomRuntimeListener(member);
        Until(() => member.WhyBrokenOff == "disband");
    }

    /// <summary>The battle would not wait for him.</summary>
    [Fact]
    public void AWaitingRoomHearsWhoseLineIsSilentAndDoesNotBeginWithoutHim()
    {
        Sockets = Sockets with { SilentMaster = TimeSpan.FromSeconds(3) };
        var master = Host(places: 4);
        var (member, other) = (Join(master), Join(master));
        WebLine(member).Swallow();
        UntilHeard(master, $"{member.Id}'s line is broken");
        UntilHeard(other, $"{member.Id}'s line is broken");
        var newcomer = Join(master);
        UntilHeard(newcomer, $"{member.Id}'s line is broken");
        master.Rooms.StartRoom();
        UntilHeard(master, "refused: guest_silent");

        Cut(member);
        Mend(member);
        UntilHeard(master, $"{member.Id}'s line works");
        master.Rooms.StartRoom();
        UntilHeard(member, "start");
    }

    /// <summary>The break was too short to be news in the waiting room.</summary>
    [Fact]
    public void ABattleHearsWhoWasAwayWhenItBegan()
    {
        var master = Host(places: 3);
        var (member, other) = (Join(master), Join(master));
        Cut(member);
        ListRooms(other);
        master.Rooms.StartRoom();
        UntilHeard(other, $"{member.Id}'s line is broken");
        Mend(member);
        UntilHeard(other, $"{member.Id}'s line works");
    }

    /// <summary>Else the master would play alone, while the others wait for the start.</summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void AMasterWhoseStartWasLostIsToldSo(bool withOneOfTwoLinks, bool andTheSeat)
    {
        Sockets = Sockets with { TcpPort = withOneOfTwoLinks ? 0 : null, FrameGap = Soon };
        if (andTheSeat)
            Sockets = Sockets with { SessionWithoutLink = Soon };
        var master = Host(places: 2);
        var member = Join(master);
        var line = withOneOfTwoLinks ? TcpLine(master) : WebLine(master);
        line.Swallow();
        var before = line.BytesUp;
        master.Rooms.StartRoom();
        Until(() => line.BytesUp > before);
        line.Cut();
        if (andTheSeat)
            UntilHeard(member, "master");
        line.Mend();
        var frame = 0;
        Until(() =>
        {
            // It says that the room plays.
            master.Rooms.ChangeRoom("map".GetBytes());
            master.Rooms.SendFrame(frame++, [1]);
            return master.Heard.Contains("refused: start_lost");
        });
        UntilHeard(member, "master");
        Assert.DoesNotContain("start", member.Heard);
    }

    /// <summary>Else the others would begin with a player who never comes.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoeverLeavesOnABrokenLineIsGoneWhenItWorksAgain(bool beforeTheAnswerToTheJoin)
    {
        var master = Host(places: 2);
        var member = beforeTheAnswerToTheJoin ? Connect() : Join(master);
        if (beforeTheAnswerToTheJoin)
        {
            ListRooms(member);
            member.Proxy.LocalTimestamp = member.Now;
            WebLine(member).SwallowAnswers();
            member.Rooms.Join(master.Rooms.CurrentRoom!.identity!, "1");
            UntilHeard(master, $"{member.Id} joins");
        }
        WebLine(member).Swallow();
        var before = WebLine(member).BytesUp;
        if (beforeTheAnswerToTheJoin)
            member.Skip(6000);
        else
            member.Rooms.Leave();
        Until(() => WebLine(member).BytesUp > before);
        Cut(member);
        Mend(member);
        UntilHeard(master, $"{member.Id} leaves");
    }

    [Fact]
    public void WhoeverReturnsToABattleKnowsTheOthersAlsoWhenTheLineBreaksAgain()
    {
        var peers = StartRoom(people: 2);
        var room = peers[1].Rooms.CurrentRoom!;
        peers[1].Centre.Abandon();
        Until(() => Server.Centre.FindLeftMatch(peers[1].Id) is not null);
        var back = Connect(NewPeer(peers[1].Id));
        WebLine(back).SwallowAnswers();
        back.Rooms.ReturnTo(room, back.Id);
        back.Rooms.Rejoin();
        Until(() => Server.Centre.IsPlaying(back.Id));
        Cut(back);
        Mend(back);
        Until(() => back.Rooms.GetAllClient().Exists(client => client.clientId == peers[0].Id));
    }

    [Fact]
    public void WhoseGameHasDiedInABattleFindsItAlsoWhenItHasEndedMeanwhile()
    {
        var peers = StartRoom(people: 2);
        var room = peers[1].Rooms.CurrentRoom!;
        peers[0].Rooms.SendFrame(0, [1]);
        peers[1].Centre.Abandon();
        Until(() => Server.Centre.FindLeftMatch(peers[1].Id) is { HasEnded: false });
        peers[0].Rooms.SendFrame(1, [1]);
        peers[0].Rooms.EndRoom();
        Until(() => Server.Centre.FindLeftMatch(peers[1].Id) is { HasEnded: true });
        var back = Connect(NewPeer(peers[1].Id));
        back.Rooms.ReturnTo(room, back.Id);
        back.Rooms.Rejoin();
        Until(() => back.Frames.Count == 2);
        Until(() => back.Rooms.CurrentRoom is { running: false });
    }

    [Fact]
    public void WhoseGameHasDiedBeforeABattleFindsItWithTheRecordOfItsStart()
    {
        var master = Host(places: 2);
        var member = Join(master);
        var room = member.Rooms.CurrentRoom!;
        member.Centre.Abandon();
        master.Rooms.ChangeRoom("another map".GetBytes());
        master.Rooms.StartRoom();
        LeftMatch? left = null;
        Until(() => (left = Server.Centre.FindLeftMatch(member.Id)) is not null);
        Assert.Equal("another map", left!.MissedStart.GetString());

        master.Rooms.SendFrame(0, [1]);
        var back = Connect(NewPeer(member.Id));
        back.Rooms.ReturnTo(room, back.Id);
        back.Rooms.Rejoin();
        Until(() => back.Frames.Count == 1);
        master.Rooms.SendFrame(1, [1]);
        Until(() => back.Frames.Count == 2);
        // It is in the battle already.
        Assert.DoesNotContain("start", back.Heard);
    }

    /// <summary>The centre still keeps the seat for the end of the battle, which the player has read before the line was lost.</summary>
    [Fact]
    public void WhoeverHasLostTheLineAfterABattleJoinsItsRoomAnew()
    {
        var peers = StartRoom(people: 2);
        peers[1].Centre.Abandon();
        Until(() => Server.Centre.FindLeftMatch(peers[1].Id) is not null);
        peers[0].Rooms.EndRoom();
        UntilHeard(peers[0], "end");
        var back = Connect(NewPeer(peers[1].Id));
        ListRooms(back);
        back.Rooms.Join(peers[0].Rooms.CurrentRoom!.identity!, "1");
        UntilHeard(back, "admitted");
        Assert.False(back.Rooms.CurrentRoom!.running);
        UntilHeard(peers[0], $"{back.Id} joins", 2);
    }

    /// <summary>Its seat is kept, since the end may not have arrived there.</summary>
    [Fact]
    public void AMasterWhoseGameDiesAsABattleEndsHasASuccessor()
    {
        Sockets = Sockets with { SessionWithoutLink = Soon };
        var peers = StartRoom(people: 2);
        peers[0].Rooms.EndRoom();
        Until(() => peers[1].Rooms.CurrentRoom is { running: false });
        peers[0].Centre.Abandon();
        UntilHeard(peers[1], "master");
    }

    /// <summary>Else they would fight different battles.</summary>
    [Fact]
    public void AllBeginWithTheRecordOfTheMasterAlsoWhenALostLinkHasSwallowedIt()
    {
        Sockets = Sockets with { TcpPort = 0 };
        var master = Host(places: 2);
        var member = Join(master);
        TcpLine(master).Swallow();
        var before = TcpLine(master).BytesUp;
        master.Rooms.ChangeRoom("another map".GetBytes());
        Until(() => TcpLine(master).BytesUp > before);
        TcpLine(master).Cut();
        // What the master says now goes over the other link.
        Until(() =>
        {
            master.Rooms.SendChat("hello");
            return member.Heard.Contains($"{master.Id} says hello");
        });
        master.Rooms.StartRoom();
        UntilHeard(member, "start");
        Assert.Equal("another map", member.Rooms.CurrentRoom!.data.GetString());
    }

    /// <summary>The other link works all the time, so the player does not reconnect.</summary>
    [Theory]
    [InlineData("leaves")]
    [InlineData("changes the room")]
    public void WhatAPlayerDoesOverADeadLinkIsSeenSoonAfterwards(string what)
    {
        Sockets = Sockets with { TcpPort = 0 };
        var master = Host(places: 2);
        var member = Join(master);
        var player = what == "leaves" ? member : master;
        player.Proxy.LocalTimestamp = player.Now;
        TcpLine(player).Swallow();
        if (player == member)
            member.Rooms.Leave();
        else
            master.Rooms.ChangeRoom("another map".GetBytes());
        for (var second = 0; second < 10; second++)
        {
            var before = player.Centre.LastPongTimestamp;
            player.Skip(1001);
            Until(() => player.Centre.LastPongTimestamp > before);
        }
        if (player == member)
            UntilHeard(master, $"{member.Id} leaves");
        else
            UntilHeard(member, "room is another map");
        Assert.Equal(0, player.Count("reconnect True"));
    }

    /// <summary>Else the room has no master, or the member waits in a room that is gone.</summary>
    [Theory]
    [InlineData("master")]
    [InlineData("kicked")]
    [InlineData("disbanded")]
    public void AMemberHearsWhatALostLinkHasSwallowed(string news)
    {
        Sockets = Sockets with { TcpPort = 0 };
        var master = Host(places: 2);
        var member = Join(master);
        TcpLine(member).Swallow();
        var before = TcpLine(member).BytesDown;
        if (news == "master")
            master.Rooms.Leave();
        else if (news == "kicked")
            master.Rooms.Kick(member.Id);
        else
            master.Rooms.Disband();
        Until(() => TcpLine(member).BytesDown > before);
        TcpLine(member).Cut();
        UntilHeard(member, news);
        Assert.Equal(0, member.Count("reconnect True"));
    }

    /// <summary>A server that has stood still reads the start from one link, and answers on others that are gone.</summary>
    [Fact]
    public void AMemberWhoseLineHasSwallowedTheStartHearsItAfterAll()
    {
        var master = Host(places: 3);
        Peer[] members = [Join(master), Join(master)];
        WebLine(members[0]).Swallow();
        master.Rooms.StartRoom();
        UntilHeard(members[1], "start");
        Cut(members[0]);
        Mend(members[0]);
        UntilHeard(members[0], "start");
        Cut(members[1]);
        Mend(members[1]);
        UntilHeard(members[1], "rejoined");
        ListRooms(members[1]);
        Assert.Equal(1, members[1].Count("start"));
    }

    [Fact]
    public void AMatchThatIsStartedDuringAnOutageBeginsAfterIt()
    {
        var master = Host(places: 2);
        var member = Join(master);
        Cut(master);
        master.Rooms.StartRoom();
        Mend(master);
        UntilHeard(member, "start");
        UntilHeard(master, "rejoined");
    }

    [Fact]
    public void ASeatThatExpiresIsALeaveAndItsPlayerIsToldThatTheMatchGoesOnWithoutHim()
    {
        Sockets = Sockets with { SeatInMatch = Soon };
        var peers = StartRoom(2);
        Cut(peers[1]);
        UntilHeard(peers[0], $"{peers[1].Id} leaves");
        Mend(peers[1]);
        UntilHeard(peers[1], "refused: running");
    }

    [Fact]
    public void APlayerWhoWasAwayInTheWaitingRoomLearnsWhatHappenedAndOldGoodbyesAreIgnored()
    {
        var anna = Host(places: 3);
        var ben = Join(anna);
        // Nobody has noticed that Ben's line is broken.
        WebLine(ben).Swallow();
        var carl = Join(anna);
        Cut(ben);
        Mend(ben);
        Until(() => ben.Rooms.GetAllClient().Exists(client => client.clientId == carl.Id));

        var stale = new RoomMessage("an earlier room".GetBytes(), false, ben.Id, (byte)ExitSubType.Leave);
        ben.Proxy.SendObject((byte)RoomType.Exit, new P2PPacket((byte)RoomTarget.Master, Wire.Encode(stale)));
        Assert.Equal(3, ListRooms(ben)[0].clients);
    }

    [Fact]
    public void ASubscriberThatThrowsDisturbsNeitherRoomNorLink()
    {
        var master = Host(places: 3);
        master.Events.OnJoinPlayerEvent += _ => throw new InvalidOperationException("a broken page");
        Join(master);
        Join(master);
        ListRooms(master);
        Assert.Equal(3, master.Rooms.CurrentRoom!.clients);
        Errors.Expect("Error in OnJoin");
    }

    private static Room RoomOf(string address, int bytes, string version = "")
    {
        var player = new CentreSession { PlayerId = "100000" };
        player.CarryOn(new WebSocketLink(new ClientWebSocket(), "") { Address = address });
        var room = new Room("", TimeProvider.System)
        {
            Places = 2,
            Data = new byte[bytes],
            AppVersion = version,
        };
        room.MakeMaster(room.Admit(player, []));
        return room;
    }
}
