namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Game.ClientServer;
using global::Game.Defines;
using Kiv.ClientServer;
using Kiv.Halvex.Network;

public sealed class HostedMatchTests : IDisposable
{
    private const int Duel = 1;
    private const int Brawl = 3;
    private const int Teams = 4;

    private readonly HostRig _host = new();

    public void Dispose() => _host.Dispose();

    /// <summary>A desync would be an error in the log; the next test shows that one is noticed.</summary>
    [Fact]
    public void HostAndClientsAgreeOnEveryMapWithRoomsOfDifferentRulesSideBySide()
    {
        var files = GameCoreManager.single.GetMatchMapList().SelectMany(mode => mode.MapFiles).ToHashSet();
        var clients = new List<RoomClient>();
        var hands = new Dictionary<string, int[]>();
        for (var i = 0; files.Count > 0; i++)
        {
            var room = $"room{i}";
            if (i % 3 == 0)
                _host.Open(room, Duel, "anna", "bot1");
            else if (i % 3 == 1)
                _host.Open(room, Brawl, "bot1", "anna", "bot2");
            else
                _host.Open(room, Teams, "anna", "bot1", "bot2", "bot3");
            var match = _host.Cores[^1].Core!;
            hands[room] = [.. match.GameModule.GameLogicModule.GetPlayer("anna")!.account.itemList];
            if (files.Remove(match.BaseMap.ZipId))
                clients.Add(_host.Enter(room, "anna"));
            else
                HostRig.Rooms.LeaveRoom(room);
        }

        _host.Run(seconds: 920, until: () => _host.Closed.Count == clients.Count);

        Assert.Equal(
            [RankRule.Elimination, RankRule.BuildCount],
            clients.Select(client => client.Map.MapConfig!.RankRule).Distinct().Order()
        );
        Assert.All(
            clients,
            client =>
            {
                Assert.Empty(client.Payloads(SyncMessageType.Error));
                Assert.Equal(hands[client.RoomId], client.Side.account.itemList);
                Assert.Single(client.Payloads(SyncMessageType.End));
                var seats = Json.Parse((string)client.Payloads(SyncMessageType.Settlement).Single()!)["playerList"];
                // Anna does nothing, but her partner may win for her.
                var winner = seats.Last(seat => seat["detail"]["rank"].Int == 1);
                Assert.StartsWith("bot", winner["user"]["id"].Text);
                Assert.True(winner["detail"]["trophy"].Int >= 10);
            }
        );
    }

    /// <param name="anna">The gold that ben gets on her machine; the next is what he gets on his own.</param>
    [Theory]
    [InlineData(0, 100, "", "client_hash_error")]
    [InlineData(100, 100, "", "")]
    [InlineData(200, 100, "all_hash_error", "all_hash_error")]
    public void WhoFalsifiesTheStateGivesUpUnlessAllDiffer(int anna, int ben, string annaReads, string benReads)
    {
        _host.Open("room", Duel, "anna", "ben");
        var (one, other) = (_host.Enter("room", "anna"), _host.Enter("room", "ben"));
        _host.Run(seconds: 10);
        one.Logic.GetPlayer("ben")!.gold += anna;
        other.Side.gold += ben;
        _host.Run(seconds: 5);

        Assert.Equal(annaReads, string.Concat(one.Payloads(SyncMessageType.Error)));
        Assert.Equal(benReads, string.Concat(other.Payloads(SyncMessageType.Error)));
        Assert.Equal(["room"], _host.Closed);
        // An honest player has won.
        Assert.Equal(anna == 0 ? [1, 2] : [], RanksOf(one));
        var reports = _host.Files.Where(file => Path.GetFileName(file).StartsWith("desync-")).Select(File.ReadAllText);
        Assert.Contains(reports, text => text.StartsWith("written by the host of room,"));
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("[SERVER_DESYNC]");
    }

    /// <summary>One program can falsify a hundred matches at once, and all others would wait for the reports.</summary>
    [Fact]
    public void AHostReportsTenFalsifiedMatchesAnHour()
    {
        string[] rooms = [.. Enumerable.Range(1, 13).Select(number => $"room{number}")];
        foreach (var room in rooms)
        {
            _host.Open(room, Duel, "anna", "bot1");
            HostRig.Rooms.DispatchMessage(room, "anna", (byte)RoomType.Process, Say(SyncMessageType.Check, null));
        }
        _host.Run(seconds: 10);
        foreach (var room in rooms[..12])
            Falsify(room);
        Assert.Equal(rooms[..10].Order(), Reported().Order());

        Date(new(2020, 1, 1));
        Falsify(rooms[12]);
        Assert.Contains(rooms[12], Reported());
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("[SERVER_DESYNC]");

        void Falsify(string room)
        {
            HostRig.Rooms.DispatchMessage(room, "anna", (byte)RoomType.Process, Say(SyncMessageType.Hash, [10, 1]));
            Date(DateTime.UtcNow);
        }

        // The host counts its reports by their dates.
        void Date(DateTime date)
        {
            foreach (var report in Reports())
                File.SetLastWriteTimeUtc(report, date);
        }

        IEnumerable<string> Reported() => Reports().Select(report => File.ReadAllText(report).Split(' ', ',')[5]);
        IEnumerable<string> Reports() => _host.Files.Where(file => Path.GetFileName(file).StartsWith("desync-"));
        static byte[] Say(SyncMessageType what, object?[]? payload) => Wire.Encode<object?[]>([(int)what, payload]);
    }

    /// <summary>All matches wait for the report. Ten of them, with commands full of empty maps, took a second and more.</summary>
    [Fact]
    public void TheReportOfAFalsifiedMatchLeavesOutAFloodOfCommands()
    {
        _host.Open("room", Duel, "anna", "bot1");
        Say(SyncMessageType.Check, null);
        _host.Run(seconds: 20);
        var side = _host.Cores.Single().GameModule.GameLogicModule.GetPlayer("anna")!.id;
        var maps = Enumerable.Repeat<object?>(new Dictionary<object, object?>(), 5800).ToArray();
        for (var number = 1; number <= 10; number++)
        {
            Say(SyncMessageType.Action, [number, new object?[] { side, (byte)GameAction.UnitRecruit, maps }]);
            _host.Step();
        }
        var frame = _host.Cores.Single().GameModule.FrameModule.Times / 10 * 10;
        var before = GC.GetAllocatedBytesForCurrentThread();
        Say(SyncMessageType.Hash, [frame, 1]);

        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 5_000_000);
        var report = File.ReadAllText(_host.Files.Single(file => Path.GetFileName(file).StartsWith("desync-")));
        Assert.Contains("command left out, ", report);
        Assert.Contains("command side ", report);
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("[SERVER_DESYNC]");
        Errors.Expect("HandleGameAction: UnitRecruit");

        void Say(SyncMessageType what, object?[]? payload) =>
            HostRig.Rooms.DispatchMessage(
                "room",
                "anna",
                (byte)RoomType.Process,
                Wire.Encode<object?[]>([(int)what, payload])
            );
    }

    [Fact]
    public void ALoserAmongBotsCannotCancelTheMatch()
    {
        _host.Open("room", Brawl, "anna", "ben", "bot1");
        var (anna, ben) = (_host.Enter("room", "anna"), _host.Enter("room", "ben"));
        _host.Run(seconds: 10);
        HostRig.Rooms.DispatchMessage("room", "ben", (byte)RoomType.Exit, []);
        ben.Core.SyncModule.Close();
        anna.Side.gold += 100;
        _host.Run(seconds: 5);

        Assert.Equal(["client_hash_error"], anna.Payloads(SyncMessageType.Error));
        Assert.Equal(2, RanksOf(anna).Count(rank => rank > 1));
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("client=anna");
    }

    [Fact]
    public void TheRestCannotCancelTheMatchOfWhoHasLostAndLeft()
    {
        _host.Open("room", Brawl, "anna", "ben", "carl");
        var (anna, ben, carl) = (_host.Enter("room", "anna"), _host.Enter("room", "ben"), _host.Enter("room", "carl"));
        _host.Run(seconds: 10);
        anna.Command(anna.Side.id, GameAction.GiveUp);
        _host.Run(seconds: 1);
        HostRig.Rooms.DispatchMessage("room", "anna", (byte)RoomType.Exit, []);
        anna.Core.SyncModule.Close();
        ben.Side.gold += 100;
        carl.Side.gold += 100;
        _host.Run(seconds: 5);

        Assert.NotEmpty(RanksOf(ben));
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("client=ben");
        Errors.Expect("client=carl");
    }

    [Theory]
    [InlineData(Duel, 400, "anna ben", true, true)]
    [InlineData(Brawl, 400, "anna ben carl", true, true)]
    [InlineData(Teams, 400, "anna ben carl dora", true, true)]
    [InlineData(Duel, 399, "anna ben", true, false)]
    [InlineData(Duel, 199, "anna ben", false, false)]
    // A computer would see through the fog.
    [InlineData(Duel, 400, "anna bot1", true, false)]
    public void TrophiesHideTroopsAndBringTheFog(int mode, int trophies, string players, bool hidesTroops, bool hasFog)
    {
        _host.TrophiesOfPlayers = trophies;
        _host.Open("room", mode, players.Split(' '));
        var map = _host.Enter("room", "anna").Map;
        Assert.Equal((hidesTroops, hasFog), (!map.StatusShow, !map.ViewShow));
    }

    /// <summary>What a changed client may state about its player. It must not spoil the match of the others.</summary>
    [Theory]
    [InlineData("""{"heroList":[{"id":1}]}""")]
    [InlineData("""{"heroList":["1|1|0|0|0|0|0|x","99999999999|1|0|0|0|0|0|0","",7]}""")]
    [InlineData("""{"characterLevel":1000000}""")]
    [InlineData("""{"characterId":0}""")]
    [InlineData("""{"characterId":6}""")]
    [InlineData("""{"characterId":1000000}""")]
    public void DamagedDataOfAPlayerIsLeftOut(string data)
    {
        _host.Describing = (id, player) =>
        {
            foreach (var (key, value) in id == "ben" ? Json.Parse(data).Members : [])
                player[key] = value;
        };
        var (anna, ben) = StartBrawl();
        Assert.Empty(_host.Closed);
        Assert.Empty(anna.Payloads(SyncMessageType.Error));
        Assert.Equal(1, ben.Side.account.characterId);
        Assert.InRange(ben.Side.account.characterLevel, 0, 20);
        Assert.Empty(ben.Side.account.heroMap);
    }

    /// <summary>A record of the room that nobody can read would cost the others their match.</summary>
    [Fact]
    public void PlayersWhoSayTooMuchAboutThemselvesKeepNobodyFromTheMatch()
    {
        _host.Describing = (id, player) =>
        {
            if (id != "anna")
                player["heroList"] = Json.List(Enumerable.Repeat((Json)0, 1400));
        };
        _host.Open("room", Brawl, "anna", "ben", "carl");
        var players = new[] { "anna", "ben", "carl" }.Select(id => _host.Enter("room", id)).ToList();
        _host.Run(seconds: 10);
        Assert.All(players, player => Assert.True(player.Frame > 10));
    }

    [Fact]
    public void AFloodOfCommandsFillsNeitherTheFramesNorTheLog()
    {
        var (anna, ben) = StartBrawl();
        var largest = 0;
        _host.FrameSent = frame => largest = Math.Max(largest, frame.Data!.Length);
        for (var i = 0; i < 2000; i++)
            anna.Command(anna.Side.id, GameAction.Move, "nonsense", new byte[500]);
        _host.Run(seconds: 2);
        Assert.Equal(anna.Frame, ben.Frame);
        Assert.Empty(anna.Payloads(SyncMessageType.Error));
        Assert.InRange(largest, 1000, 8000);
        Errors.Expect("HandleGameAction: Move");
    }

    /// <summary>A second place is worth 5 trophies to whoever has fought for it.</summary>
    [Theory]
    [InlineData(true, true, 10, 0)]
    [InlineData(true, false, 10, 0)]
    [InlineData(true, false, 190, 5)]
    [InlineData(false, false, 190, 0)]
    public void WhoLeavesADuelLosesItAndWinsNoTrophies(bool fights, bool leaves, int seconds, int trophies)
    {
        _host.Open("room", Duel, "anna", "ben");
        var (anna, ben) = (_host.Enter("room", "anna"), _host.Enter("room", "ben"));
        _host.Run(seconds: 8);
        if (fights)
            ben.Command(ben.Side.id, GameAction.AutoUpgradeBuilds);
        anna.Command(anna.Side.id, GameAction.AutoUpgradeBuilds);
        _host.Run(seconds);
        if (leaves)
            HostRig.Rooms.DispatchMessage("room", "ben", (byte)RoomType.Exit, []);
        else
            ben.Command(ben.Side.id, GameAction.GiveUp);
        _host.Run(seconds: 2);

        Assert.Equal([1, 2], RanksOf(anna));
        Assert.Equal([10, trophies], SeatsOf(anna).Select(seat => seat["detail"]["trophy"].Int));
    }

    /// <summary>The matchmaker has to know guests who only fill the queue.</summary>
    [Fact]
    public void WhoeverGivesNoOrderHasQuit()
    {
        _host.Open("room", Duel, "anna", "ben");
        var (anna, _) = (_host.Enter("room", "anna"), _host.Enter("room", "ben"));
        _host.Run(seconds: 100);
        var match = _host.Cores.Single();
        Assert.False(match.HasQuit("ben"));
        anna.Command(anna.Side.id, GameAction.AutoUpgradeBuilds);
        _host.Run(seconds: 40);
        Assert.Equal((false, true), (match.HasQuit("anna"), match.HasQuit("ben")));
    }

    /// <summary>The players would lose their trophies.</summary>
    [Fact]
    public void ALargeHostDoesNotRestartBeforeTheServersHaveTakenTheResult()
    {
        Assert.True(Restarts());
        _host.Open("room", Duel, "anna", "ben");
        _host.Enter("room", "anna");
        _host.Enter("room", "ben");
        _host.Run(seconds: 10);
        HostRig.Rooms.DispatchMessage("room", "ben", (byte)RoomType.Exit, []);
        _host.Run(seconds: 2);
        HostRig.Rooms.LeaveRoom(Assert.Single(_host.Closed));
        Assert.Equal(0, HostRig.Rooms.RoomCount);
        Assert.False(Restarts());

        static bool Restarts()
        {
            var hasQuit = false;
            var performance = new HostPerformance
            {
                CommandLine = ["-cs-restart-min=0"],
                PrivateMegabytes = static () => 1000,
                Quit = () => hasQuit = true,
            };
            performance.Tick(HostRig.Rooms.RoomCount);
            return hasQuit;
        }
    }

    [Fact]
    public void PartnersAreSeatedTogetherAndWinAndLoseTogether()
    {
        _host.Open("room", Teams, "anna", "ben", "carl", "dora");
        RoomClient[] all = [.. ((string[])["anna", "ben", "carl", "dora"]).Select(name => _host.Enter("room", name))];
        _host.Run(seconds: 10);
        Assert.Equal([1, 1, 2, 2], all.Select(client => client.Side.GetGroup()));

        // Anna's capital is lost, and Ben holds out for both.
        all[0].Command(all[0].Side.id, GameAction.GiveUp);
        _host.Run(seconds: 5);
        Assert.Empty(_host.Closed);
        foreach (var leaver in (string[])["carl", "dora"])
            HostRig.Rooms.DispatchMessage("room", leaver, (byte)RoomType.Exit, []);
        _host.Run(seconds: 2);
        var seats = Json.Parse((string)all[0].Payloads(SyncMessageType.Settlement).Single()!)["playerList"];
        var ranks = seats.ToDictionary(seat => seat["user"]["name"].Text, seat => seat["detail"]["rank"].Int);
        Assert.Equal((1, 1, 2, 2), (ranks["anna"], ranks["ben"], ranks["carl"], ranks["dora"]));
    }

    [Theory]
    [InlineData(0.0089f)]
    [InlineData(0.0004f)]
    [InlineData(0.73f)]
    public void FramesKeepTimeHoweverLongAPassTakes(float pass)
    {
        _host.Open("room", Duel, "bot1", "bot2");
        _host.Run(seconds: 25);
        var frames = 0;
        _host.FrameSent = _ => frames++;
        var passes = (int)(60 / pass);
        for (var i = 0; i < passes; i++)
            _host.Step(pass);

        Assert.Equal(passes * pass / HostRig.FrameTime, frames, tolerance: 1.01);
    }

    /// <summary>Also for whoever goes away again and again, but not for ever.</summary>
    [Fact]
    public void AMatchStandsStillWhileNoneOfItsPlayersHasALine()
    {
        var (anna, _) = StartBrawl();
        var room = HostRig.Rooms.GetRunner("room")!;
        var frames = 0;
        _host.FrameSent = _ => frames++;

        Hold();
        _host.Run(seconds: 50);
        Assert.Equal(0, frames);
        var last = anna.Frame;
        room.OnGameStarted();
        _host.Run(seconds: 2);
        Assert.Equal(last + frames, anna.Frame);
        Assert.InRange(frames, 9, 11);

        // Ben's time to return is over.
        Hold();
        HostRig.Rooms.DispatchMessage("room", "ben", (byte)RoomType.Exit, []);
        _host.Run(seconds: 2);
        Assert.InRange(frames, 18, 22);

        Hold();
        _host.Run(seconds: 240);
        Assert.InRange(frames, 18, 22);
        _host.Run(seconds: 20);
        Assert.True(frames > 40);

        static void Hold() =>
            new ClientServerVorlanRoomService(HostRig.Rooms).Process(
                ServiceEventCode.ServiceEvent,
                [(byte)ServiceSubType.HoldRoom, 0, 0, 0, 4, .. "room"u8]
            );
    }

    [Fact]
    public void AClientCommandsOnlyItsOwnSideAndNonsenseIsDropped()
    {
        var (anna, ben) = StartBrawl();
        anna.Command(ben.Side.id, GameAction.GiveUp);
        HostRig.Rooms.DispatchMessage("room", "anna", (byte)RoomType.Process, [0xC1, 0xFF]);
        HostRig.Rooms.DispatchMessage("room", "stranger", (byte)RoomType.Process, Wire.Encode<object?[]>([4, null]));
        _host.Run(seconds: 1);
        Assert.True(ben.Side.live);

        // A client of another make writes whole numbers in their shortest form.
        ben.SendToMaster(
            new object?[]
            {
                (byte)SyncMessageType.Action,
                new object?[]
                {
                    (byte)1,
                    new object?[] { (byte)ben.Side.id, (byte)GameAction.GiveUp, Array.Empty<object?>() },
                },
            }
        );
        _host.Run(seconds: 1);
        Assert.False(ben.Side.live);
        Assert.Single(ben.Payloads(SyncMessageType.Die));
        Assert.Empty(_host.Closed);
    }

    [Fact]
    public void AMatchStartsWithoutAClientThatNeverAnswers()
    {
        _host.Open("room", Duel, "anna", "ben");
        var anna = _host.Enter("room", "anna");
        _host.Run(seconds: 14);
        Assert.Empty(anna.Payloads(SyncMessageType.Start));

        _host.Run(seconds: 12);
        Assert.InRange(anna.Frame, 10, 30);
        var late = _host.Enter("room", "ben");
        _host.Step();
        Assert.Single(late.Payloads(SyncMessageType.Restart));
    }

    [Fact]
    public void ARoomThatThrowsIsClosedAndDisturbsNoOther()
    {
        _host.Open("broken", Duel, "carl", "bot1");
        var carl = _host.Enter("broken", "carl");
        var (anna, _) = StartBrawl();
        _host.Cores[0].Core!.RegisterModule(new Throwing());
        _host.Run(seconds: 10);

        Assert.Equal(["broken"], _host.Closed);
        Assert.Single(carl.Payloads(SyncMessageType.Error));
        Assert.True(anna.Frame > 60);
        Errors.Expect("room broken failed");
    }

    [Fact]
    public void ARoomOnAnUnknownMapSendsNothing()
    {
        _host.Open("room", mapId: 99, "anna");
        _host.Run(seconds: 30);
        Assert.Empty(_host.Records);
        Errors.Expect("MatchMapDefine not found for mapId=99");
    }

    private static IEnumerable<int> RanksOf(RoomClient client) =>
        SeatsOf(client).Select(seat => seat["detail"]["rank"].Int);

    /// <summary>With their results; none without a settlement.</summary>
    private static IEnumerable<Json> SeatsOf(RoomClient client) =>
        client.Payloads(SyncMessageType.Settlement).SelectMany(sent => Json.Parse((string)sent!)["playerList"]);

    private (RoomClient Anna, RoomClient Ben) StartBrawl()
    {
        _host.Open("room", Brawl, "anna", "ben", "bot1");
        var anna = _host.Enter("room", "anna");
        var ben = _host.Enter("room", "ben");
        _host.Run(seconds: 10);
        Assert.True(anna.Frame > 10);
        return (anna, ben);
    }

    private sealed class Throwing : ModuleBase
    {
        public override string Key => "Throwing";

        public override void OnUpdate(float deltaTime) => throw new InvalidOperationException("broken");
    }
}
