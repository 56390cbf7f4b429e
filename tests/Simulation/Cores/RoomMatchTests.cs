namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Defines;

public sealed class RoomMatchTests : IDisposable
{
    private const int Frames = 3000;
    private static readonly string[] People = ["anna", "ben", "carl", "dora"];

    private readonly DataFolder _data = new();
    private readonly LogCapture _log = PlatformLog.Capture();
    private readonly BadRoom _room = new();
    private readonly SeededRandom _random = new(5);
    private readonly List<Device> _here = [];
    private Thread? _line;
    private int _ticks;
    private bool _mayDiffer;
    private volatile bool _over;

    public void Dispose()
    {
        _over = true;
        _line?.Join();
        foreach (var device in _here)
            device.Core.Destroy();
        _log.Dispose();
        _data.Dispose();
    }

    private Device Join(string name, BaseMap map, int wait = 0, bool spectator = false, bool thread = false)
    {
        var seat = _room.Join(name);
        var device = new Device(
            name,
            map,
            core =>
            {
                core.SyncModule.Bind(seat);
                if (spectator)
                    core.SetSpectatorMode();
                else
                    core.SetRoomMode(master: _here.Count == 0, online: true, room: true, wait);
            },
            thread
        );
        _here.Add(device);
        return device;
    }

    private void Leave(Device gone)
    {
        _here.Remove(gone);
        foreach (var device in _here)
            device.Core.OnPlayerLeave(gone.Core.UserId);
        gone.Core.Destroy();
    }

    /// <summary>The reports that the peers have written because their states differ.</summary>
    private string[] DesyncReports =>
        [.. _data.Files.Where(file => Path.GetFileName(file).StartsWith("desync-")).Order()];

    /// <summary>Fails with the first difference between two peers, when the test has caused none.</summary>
    private void ExpectAgreement()
    {
        if (_mayDiffer || DesyncReports is not [var first, .. var others])
            return;
        foreach (var other in others)
        {
            var explained = Matches.Compare.Explain(File.ReadAllLines(first), File.ReadAllLines(other)).ToList();
            if (explained.Exists(line => line.StartsWith("The first difference")))
                Assert.Fail($"The peers disagree (docs/simulation.md):\n{string.Join('\n', explained)}");
        }
    }

    /// <summary>Updates every device once, with occasional stalls. Active players send troops.</summary>
    private void Tick(bool lineHasThread = false)
    {
        if (_ticks % 100 == 0)
            ExpectAgreement();
        if (++_ticks == 60_000)
        {
            Assert.Fail(
                $"stuck at {string.Join(", ", _here.Select(device => device.Frames.CurrentFrame))}\n{string.Join("\n", _log.Texts.TakeLast(20))}"
            );
        }

        _room.Tick();
        if (!lineHasThread)
            _room.Deliver();
        // Test time runs much faster than real time, so it slows down when a frame thread falls behind.
        var slow = _here.Exists(device => _here[0].Frames.Times - device.Frames.CurrentFrame > 60);
        if (slow)
            Thread.Sleep(1);
        foreach (var device in _here)
        {
            if (!slow && _random.Next(0, 100) == 0 && device.Frames.CurrentFrame > 0 && !device.Core.Spectator)
                device.March();
            if (slow)
                device.Step(0.001f);
            else
                device.Step(_random.Next(0, 60) == 0 ? 0.7f : _random.Next(1, 60) / 1000f);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void PeersOnABadNetworkStayInSyncDespiteLateJoinsCheatsAndLeavers(bool thread)
    {
        BaseMap Map()
        {
            var map = Device.Map<RoomMap>(People, category: "battle");
            // Without a rule for its end the match goes on whoever is beaten.
            map.EndType = "";
            return map;
        }
        _room.LosesRequests = true;
        var anna = Join("anna", Map(), wait: 3, thread: thread);
        var ben = Join("ben", Map(), wait: 3, thread: !thread);
        var carl = Join("carl", Map(), wait: 3, thread: thread);
        Device? dora = null;
        if (thread)
        {
            // The network has its own thread, as in the real game.
            _line = new(() =>
            {
                while (!_over)
                {
                    _room.Deliver();
                    Thread.Yield();
                }
            })
            {
                IsBackground = true,
            };
            _line.Start();
        }

        while (_here.Exists(device => device.Frames.CurrentFrame <= Frames))
        {
            Tick(thread);
            // The handshake has timed out after 15 seconds, and the match has started without her.
            if (dora is null && _room.Relayed.Count > 400)
                dora = Join("dora", Map(), wait: 3, thread: thread);
            if (_here.Contains(anna) && _room.Relayed.Count > 1400)
            {
                _room.ReplaceMaster();
                Leave(anna);
            }
            if (!(dora?.Frames.CurrentFrame > 2200 && _here.Contains(carl)))
                continue;
            // Causes a desync: ten gold on this peer only.
            _mayDiffer = true;
            carl.Frames.BetweenFrames(() => carl.Logic.AddGold(3, 10));
            if (carl.Heard.Contains("client_hash_error"))
                Leave(carl);
        }
        foreach (var device in _here)
            device.Frames.StopFrameThread();

        Assert.Empty(_room.Refused);
        var errors = _log.Lines.Where(entry => entry.Level == Severity.Error).ToList();
        Assert.NotEmpty(errors);
        Assert.All(errors, error => Assert.Matches(@"^\[SYNC_DESYNC\] frame=\d+ client=carl", error.Text));
        Assert.Contains("master", ben.Heard);
        Assert.Equal(
            [0, 0, 1],
            new[] { ben, dora!, carl }.Select(device => device.Heard.Count(line => line.EndsWith("hash_error")))
        );
        Assert.Contains(ben.Heard, line => line == "MoreMove: ");

        IEnumerable<KeyValuePair<int, int>> States(Device device, int until) =>
            device.Hashes.Where(hash => hash.Key <= until).OrderBy(hash => hash.Key);
        Assert.Equal(Frames / 10 + 1, States(ben, Frames).Count());
        Assert.Equal(States(ben, Frames), States(dora!, Frames));
        Assert.Equal(States(ben, 2000), States(carl, 2000));
        Assert.Equal(States(ben, 1390), States(anna, 1390));
        Errors.Expect("client=carl");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AMatchBeginsAlsoWhenItsMasterLeavesFirst(bool started)
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben", "carl"]);
        var anna = Join("anna", Map(), wait: 2);
        Device ben = Join("ben", Map(), wait: 2);
        Device carl = null!;
        if (started)
        {
            carl = Join("carl", Map(), wait: 2);
            // The countdown to the first frame is running.
            while (!ben.Heard.Contains("start") || !carl.Heard.Contains("start"))
                Tick();
        }
        else
        {
            for (var i = 0; i < 50; i++)
                Tick();
        }

        Assert.Empty(_room.Relayed);
        _room.ReplaceMaster();
        Leave(anna);
        if (!started)
            carl = Join("carl", Map(), wait: 2);
        while (carl.Frames.CurrentFrame < 20)
            Tick();
        Assert.Equal(ben.Hashes[10], carl.Hashes[10]);
        Assert.DoesNotContain(_log.Lines, line => line.Level == Severity.Error);
    }

    [Fact]
    public void WhoeverIsLeftAloneBeforeTheMatchWaitsForNobody()
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben"]);
        var anna = Join("anna", Map(), wait: 1);
        var ben = Join("ben", Map(), wait: 1);
        _room.ReplaceMaster();
        Leave(anna);
        for (; ben.Frames.CurrentFrame < 1; Tick())
            Assert.True(_ticks < 200, "ben waits for somebody who has gone");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AClientCatchesUpFromTheWholeHistory(bool thread)
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben", "carl"]);
        var anna = Join("anna", Map(), wait: 2);
        var ben = Join("ben", Map(), wait: 2, thread: thread);
        var carl = Join("carl", Map(), wait: 2);
        while (anna.Frames.CurrentFrame < 200)
            Tick();
        Leave(carl);
        // One that brings nothing new costs the client no time.
        anna.Core.SyncModule.Notice(SyncMessageType.AllFrame, "ben", new object?[] { Array.Empty<object?>() });
        for (var delivery = 0; delivery < 20; delivery++)
            Tick();
        Assert.DoesNotContain("catches up", ben.Heard);
        anna.Core.HandleRestart("ben");
        // Once more in the middle of it
        while (ben.Frames.CurrentFrame > 100)
            Tick();
        anna.Core.HandleRestart("ben");
        while (anna.Frames.CurrentFrame < 400 || ben.Frames.CurrentFrame < 400)
            Tick();
        ben.Frames.StopFrameThread();
        Assert.Equal(
            anna.Hashes.Where(hash => hash.Key is > 220 and <= 400).OrderBy(hash => hash.Key),
            ben.Hashes.Where(hash => hash.Key is > 220 and <= 400).OrderBy(hash => hash.Key)
        );
        Assert.Equal([true, true, false], ben.Core.BaseMap.PlayerList.Select(seat => seat["isUser"].Flag));
        Assert.Equal(ben.Frames.CurrentFrame + 1, ben.Core.GameModule.RecordModule.GetData().Length);
        Assert.DoesNotContain(_log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>Each history builds the world anew, and a stranger's game could send hundreds a second.</summary>
    [Fact]
    public void AMasterCannotMakeAClientCatchUpAllTheTime()
    {
        var anna = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        var ben = Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        while (ben.Frames.CurrentFrame < 10)
            Tick();
        for (var length = 100; length < 200; length++)
        {
            object?[] history = [.. Enumerable.Repeat(Array.Empty<object?>(), length)];
            anna.Core.SyncModule.Notice(SyncMessageType.AllFrame, "ben", history);
            Tick();
        }
        Assert.InRange(ben.Heard.Count(line => line == "catches up"), 1, 10);
    }

    /// <summary>The hand is a part of the world, so it must outlast everything that builds the world again.</summary>
    [Fact]
    public void CardsOfTheOwnHandAreNeverRefusedAlsoAfterAReturnAndPlayAlikeInTheReplay()
    {
        const string rules = """, "mapConfig": {"itemCardMode": true, "goldMultiplier": 50}""";
        static BaseMap Map()
        {
            var map = Device.Map<RoomMap>(["anna", "ben"], category: "battle", more: rules);
            map.EndType = "";
            return map;
        }
        var anna = Join("anna", Map(), wait: 1);
        var ben = Join("ben", Map(), wait: 1);
        var returns = 0;
        while (anna.Frames.CurrentFrame < 2000)
        {
            Tick();
            foreach (var device in _here)
            {
                if (device.Core.OpenCommands == 0 && _random.Next(0, 10) == 0)
                    device.PlayCard(_random.Next(0, GameLogicModule.CardModeHandSize));
            }
            if (anna.Frames.CurrentFrame < 500 * (returns + 1))
                continue;
            returns++;
            anna.Core.HandleRestart("ben");
        }
        while (ben.Frames.CurrentFrame < 2100)
            Tick();

        foreach (var device in _here)
        {
            var answers = device.Heard.Where(line => line.StartsWith("UseCard")).ToList();
            Assert.InRange(answers.Count(answer => answer == "UseCard: "), 50, answers.Count);
            Assert.DoesNotContain("UseCard: 操作被拒绝", answers);
        }
        Assert.Equal(Hands(anna.Logic), Hands(ben.Logic));

        var hashes = new Dictionary<int, int>();
        var replay = Device.Replay("ben", Map(), ben.Core.GameModule.RecordModule.GetData(), hashes);
        while (replay.GameModule.FrameModule.CurrentFrame < 2100)
            replay.Update(0.9f);
        Assert.Equal(anna.Hashes[2100], hashes[2100]);
        Assert.Equal(Hands(ben.Logic), Hands(replay.GameModule.GameLogicModule));

        static IEnumerable<int> Hands(GameLogicModule logic) =>
            logic.PlayerList.SelectMany(side => side.account.itemList);
    }

    /// <summary>The others' new frames wait behind them.</summary>
    [Fact]
    public void AClientGetsOnlySomeOldFramesThatItAsksFor()
    {
        var anna = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        while (anna.Frames.CurrentFrame < 20)
            Tick();
        var before = _room.Letters;
        for (var question = 0; question < 100; question++)
            anna.Core.HandleGetFrame("ben", 1);
        Assert.Equal(5, _room.Letters - before);

        // One that ben has filled takes as long as dozens of others.
        const byte UnknownCommand = 200;
        object?[] command = [1, new object?[] { 2, UnknownCommand, new object?[] { new byte[5000] } }];
        anna.Core.HandleAction("ben", command);
        var full = anna.Frames.Times + 1;
        while (anna.Frames.CurrentFrame < 70)
            Tick();
        Assert.Single(anna.Core.GameModule.RecordModule.ReadFrame(full)!);
        before = _room.Letters;
        for (; anna.Frames.CurrentFrame < 140; Tick())
            anna.Core.HandleGetFrame("ben", full);
        Assert.Equal(1, _room.Letters - before);
        // Nor is it packed for each question that is refused.
        var allocated = GC.GetAllocatedBytesForCurrentThread();
        for (var question = 0; question < 1000; question++)
            anna.Core.HandleGetFrame("ben", full);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - allocated, 0, 1_000_000);
        while (anna.Frames.CurrentFrame < 200)
            Tick();
        before = _room.Letters;
        for (var question = 0; question < 3; question++)
        {
            anna.Core.HandleRestart("ben");
            while (anna.Frames.CurrentFrame < 260 + 60 * question)
                Tick();
        }
        Assert.Equal(1, _room.Letters - before);
    }

    /// <summary>Else all hits and captures of the missed time would burst over the map together.</summary>
    [Fact]
    public void AMemberWhoWasAwaySeesOnlyTheWorldAsItIsNow()
    {
        var anna = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        var ben = Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1, thread: true);
        while (ben.Frames.CurrentFrame < 20)
            Tick();
        List<string> seen = [];
        ben.Logic.SetTransfer(Spy.On<CoreMapHandle>(seen));
        ben.Frames.WithoutFrames(() =>
        {
            while (anna.Frames.CurrentFrame < 70)
                Tick();
        });
        while (!ben.Heard.Contains("backlog 0"))
            Tick();
        ben.Frames.StopFrameThread();

        var atOnce = seen.SkipWhile(report => !report.StartsWith("DestroyBuild"))
            .TakeWhile(report => report.StartsWith("Destroy") || report.StartsWith("Create"));
        Assert.Equal(ben.Logic.BuildList.Count, atOnce.Count(report => report.StartsWith("CreateBuild")));
    }

    /// <summary>A hostile master can send many frames at once again and again, and the main thread has to build all elements each time.</summary>
    [Fact]
    public void TheWorldLeavesTheViewOnlyOnceInAWhile()
    {
        Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        var ben = Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1, thread: true);
        while (ben.Frames.CurrentFrame < 20)
            Tick();
        List<string> seen = [];
        ben.Logic.SetTransfer(Spy.On<CoreMapHandle>(seen));
        var builds = ben.Logic.BuildList.Count;
        SendAtOnce(until: 100);
        SendAtOnce(until: 200);
        Assert.Equal(builds, CountRemoved());
        // Of exactly the five seconds, rounding may take away a little.
        ben.Step(6);
        SendAtOnce(until: 300);
        Assert.Equal(2 * builds, CountRemoved());

        void SendAtOnce(int until)
        {
            ben.Frames.WithoutFrames(() =>
            {
                for (var frame = 0; frame <= until; frame++)
                    ben.Core.HandleFrame(frame, []);
            });
            SpinWait.SpinUntil(() => ben.Frames.CurrentFrame == until);
        }

        int CountRemoved()
        {
            var count = 0;
            ben.Frames.WithoutFrames(() => count = seen.Count(report => report.StartsWith("DestroyBuild")));
            return count;
        }
    }

    [Fact]
    public void AMatchNeitherWaitsForNorGoesOnAgainstWhoeverHasLeftWhileItWasLoaded()
    {
        _room.EarlyLeavers.Add("ben");
        var anna = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        anna.Run(seconds: 10);
        Assert.Equal([true, false], anna.Logic.PlayerList.Take(2).Select(player => player.live));
    }

    [Theory]
    [InlineData("the guest, while it loads")]
    [InlineData("the guest, in the countdown")]
    [InlineData("the master, in the countdown")]
    public void NobodyWinsABattleWhoseOpponentsHaveLeftBeforeItBegan(string leaver)
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben"], category: "battle");
        if (leaver.EndsWith("loads"))
            _room.EarlyLeavers.Add("ben");
        var present = Join("anna", Map(), wait: 1);
        if (leaver.EndsWith("countdown"))
        {
            var ben = Join("ben", Map(), wait: 1);
            while (!present.Heard.Contains("start") || !ben.Heard.Contains("start"))
                Tick();
            if (leaver.StartsWith("the master"))
            {
                _room.ReplaceMaster();
                (present, ben) = (ben, present);
            }
            Leave(ben);
        }
        while (!present.Heard.Contains("no_opponent"))
            Tick();
        Assert.Null(present.Settlement);
    }

    [Fact]
    public void WhoeverPlaysInOneTeamAgainstRebelsGoesOnWithoutThePartner()
    {
        var map = Device.Map<RoomMap>(["anna", "ben"], category: "battle");
        foreach (var seat in map.Data["playerList"])
            seat["data"]["group"] = 1;
        _room.EarlyLeavers.Add("ben");
        var anna = Join("anna", map, wait: 1);
        anna.Run(seconds: 10);
        Assert.DoesNotContain("no_opponent", anna.Heard);
        Assert.Null(anna.Settlement);
    }

    /// <summary>The master's word that the match is over comes right behind the frame that has decided it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AClientWhoLagsBehindPlaysAndRecordsTheMatchToItsEnd(bool thread)
    {
        BaseMap Map() => Device.Map<MatchMap>(["anna", "ben"]);
        _room.IsGood = true;
        var anna = Join("anna", Map(), wait: 1);
        var ben = Join("ben", Map(), wait: 1, thread: thread);
        while (ben.Frames.CurrentFrame < 20)
            Tick();
        ben.Frames.WithoutFrames(() =>
        {
            while (anna.Frames.CurrentFrame < 40)
                Tick();
            anna.Core.FastEnd();
            for (var delivery = 0; delivery < 10; delivery++)
                Tick();
            // Whoever tells another end meanwhile comes too late.
            ben.Core.HandleEnd((byte)GamePlayer.Status.Finish);
        });
        while (ben.Record is null)
            Tick();
        Assert.Equal(anna.Record!.Length, ben.Record.Length);
        Assert.DoesNotContain(ben.Heard, line => line.StartsWith("end Finish"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AClientWhoHearsNoResultMakesTheSame(bool thread)
    {
        BaseMap Map()
        {
            var map = Device.Map<RoomMap>(["anna", "ben"], category: "battle");
            // With a frame thread, nobody knows whether the map's rebels have been beaten by then.
            (map.EndType, map.TimeOut) = thread ? ("countdown", 20_000) : ("time", 0);
            return map;
        }
        _room.IsGood = true;
        var anna = Join("anna", Map(), wait: 1);
        var ben = Join("ben", Map(), wait: 1, thread: thread);
        while (ben.Frames.CurrentFrame < 20)
            Tick();
        _room.IsMute = true;
        List<string> seen = [];
        ben.Logic.SetTransfer(Spy.On<CoreMapHandle>(seen));
        anna.Do(GameAction.GiveUp);
        while (ben.Record is null)
            Tick();
        // The match ends once, and not with the next update again.
        Tick();
        ben.Frames.StopFrameThread();
        Assert.Equal(ben.Logic.UnitList.Count, seen.Count(report => report.EndsWith("Stop)")));
        // A frame thread may end the match in a moment in which nobody is on the road.
        if (!thread)
            Assert.NotEmpty(ben.Logic.UnitList);
        Assert.True(anna.Settlement!.SameAs(ben.Settlement!), $"{anna.Settlement}\n{ben.Settlement}");
        Assert.Equal(
            ["settlement", "end Success"],
            ben.Heard.Where(line => line == "settlement" || line.StartsWith("end")).Select(line => line.Split(" at")[0])
        );
    }

    [Theory]
    [InlineData(
        """{"playerList":[{"detail":{"result":1}},{"user":{"name":"Eve"},"detail":{"result":2,"die":true}}]}""",
        "1 2"
    )]
    [InlineData("""{"playerList":[5,5,5],"leaver":5}""", "0 0")]
    public void TheMasterOfARoomSaysOnlyHowEachSideHasEnded(string told, string results)
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben"], category: "battle");
        var anna = Join("anna", Map(), wait: 1);
        var ben = Join("ben", Map(), wait: 1);
        // A result from before the battle would take the place of the true one.
        ben.Core.HandleSettlement("""{"gameTime":77}""");
        while (ben.Frames.CurrentFrame < 5)
            Tick();

        // One that comes again and again would build the result anew each time.
        for (var times = 0; times < 3; times++)
            anna.Core.SyncModule.Broadcast(SyncMessageType.Settlement, told);
        for (var delivery = 0; delivery < 50; delivery++)
            Tick();
        Assert.Single(ben.Heard, line => line == "settlement");

        var seats = ben.Settlement!["playerList"];
        Assert.Equal(results, string.Join(' ', seats.Select(seat => seat["detail"]["result"].Int)));
        Assert.Equal(["anna", "ben"], seats.Select(seat => seat["user"]["id"].Text));
        Assert.NotEqual(77, ben.Settlement["gameTime"].Int);
    }

    /// <summary>The end of a battle follows right behind its frames, and may arrive while there is no world.</summary>
    [Fact]
    public void AResultThatComesDuringACatchUpSaysWhoHasWon()
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben"], category: "battle");
        Join("anna", Map(), wait: 1);
        var ben = Join("ben", Map(), wait: 1);
        while (ben.Frames.CurrentFrame < 5)
            Tick();
        ben.Core.DestroyForReplay();
        // Messages come on a thread of their own.
        var told = """{"playerList":[{"detail":{"result":2}},{"detail":{"result":1}}]}""";
        var line = new Thread(() => ben.Core.HandleSettlement(told));
        line.Start();
        line.Join();
        ben.Core.PrepareReplay(frameCount: 0);
        ben.Core.FinishReplay();
        while (ben.Settlement is null)
            Tick();
        Assert.Equal([2, 1], ben.Settlement["playerList"].Select(seat => seat["detail"]["result"].Int));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ADisconnectedMasterReturnsAsAClient(bool thread)
    {
        BaseMap Map()
        {
            var map = Device.Map<RoomMap>(["anna", "ben", "carl"]);
            map.EndType = "";
            return map;
        }
        var anna = Join("anna", Map(), wait: 2, thread: thread);
        var ben = Join("ben", Map(), wait: 2, thread: thread);
        var carl = Join("carl", Map(), wait: 2, thread: !thread);
        while (anna.Frames.CurrentFrame < 200)
            Tick();
        // Nobody has left. She plays on alone, and so do the others.
        _room.ReplaceMaster();
        foreach (var device in new[] { ben, carl })
            device.Core.OnPlayerDisconnect("anna");
        while (ben.Frames.CurrentFrame < 300)
            Tick();

        // When the room has a new master, her core is given an empty history and requests all frames.
        anna.Core.SyncModule.Bind(_room.Join("anna"));
        anna.Core.SyncModule.Open();
        anna.Core.HandleAllFrame(Array.Empty<object?>());
        Assert.False(anna.Core.Master);
        var back = ben.Frames.CurrentFrame + 100;
        while (_here.Exists(device => device.Frames.CurrentFrame < back + 200))
            Tick();
        foreach (var device in _here)
            device.Frames.StopFrameThread();
        foreach (var device in new[] { anna, carl })
        {
            Assert.Equal(
                ben.Hashes.Where(hash => hash.Key > back && hash.Key <= back + 200).OrderBy(hash => hash.Key),
                device.Hashes.Where(hash => hash.Key > back && hash.Key <= back + 200).OrderBy(hash => hash.Key)
            );
        }

        Assert.Empty(_room.Refused);
        Assert.DoesNotContain(_log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>Its link has swallowed the old master's last frames, and the room's answer comes after three seconds, or is lost.</summary>
    [Theory]
    [InlineData(false, false)]
    [InlineData(true, true)]
    public void ANewMasterWaitsForTheFramesThatItHasMissed(bool thread, bool isAnswerLost)
    {
        BaseMap Map() => Device.Map<RoomMap>(["anna", "ben", "carl"]);
        var anna = Join("anna", Map(), wait: 2, thread: thread);
        var ben = Join("ben", Map(), wait: 2, thread: thread);
        var carl = Join("carl", Map(), wait: 2, thread: thread);
        _room.IsGood = true;
        _room.LosesRequests = isAnswerLost;
        while (_here.Exists(device => device.Frames.CurrentFrame < 200))
            Tick();
        _room.CutOff = "ben";
        var last = _room.Relayed.Count + 20;
        while (_room.Relayed.Count < last)
            Tick();
        _room.AnswerDelay = 75;
        _room.ReplaceMaster();
        Leave(anna);
        while (_here.Exists(device => device.Frames.CurrentFrame < 400))
            Tick();
        foreach (var device in _here)
            device.Frames.StopFrameThread();
        Assert.Empty(_room.Refused);
        Assert.Equal(ben.Hashes[390], carl.Hashes[390]);
        Assert.DoesNotContain(_log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>The room's frames come again while the world is still being built for the first return.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AMasterWhoseLineBreaksAgainDuringTheCatchUpPlaysOn(bool thread)
    {
        var anna = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1, thread: thread);
        Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        while (anna.Frames.CurrentFrame < 50)
            Tick();
        ReturnAsMaster(anna);
        anna.Core.OnUpdate(0.01f);
        ReturnAsMaster(anna);
        anna.Core.FinishReplay();
        for (var end = _ticks + 4000; anna.Frames.CurrentFrame < 100; Tick())
            Assert.True(_ticks < end, "anna stands still");
    }

    /// <summary>Messages come on a thread of their own.</summary>
    private void ReturnAsMaster(Device device)
    {
        var line = new Thread(() =>
        {
            device.Core.OnReconnect();
            device.Core.OnMasterSwitch();
            for (var frame = 0; frame < _room.Relayed.Count; frame++)
                device.Core.SyncModule.ReceiveFrame(new(frame, _room.Relayed[frame]));
        });
        line.Start();
        line.Join();
    }

    /// <summary>The frame that gives up for the leaver is lost with the master's line, and the master gets the role back.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ALeaversSideIsGivenUpAlsoWhenTheMastersLineBreaksThen(bool thread)
    {
        BaseMap Map()
        {
            var map = Device.Map<RoomMap>(["anna", "ben", "carl"], category: "battle");
            map.EndType = "";
            return map;
        }
        var anna = Join("anna", Map(), wait: 2, thread: thread);
        var ben = Join("ben", Map(), wait: 2);
        var carl = Join("carl", Map(), wait: 2);
        _room.IsGood = true;
        while (_here.Exists(device => device.Frames.CurrentFrame < 50))
            Tick();
        _room.LosesMastersFrames = true;
        Leave(carl);
        for (var left = 40; left > 0; left--)
            Tick();
        _room.LosesMastersFrames = false;
        ReturnAsMaster(anna);
        while (ben.Frames.CurrentFrame < 150)
            Tick();
        Assert.Equal([true, true, false], ben.Logic.PlayerList.Take(3).Select(player => player.live));
    }

    [Fact]
    public void AMatchEndsForEverybodyWithOneSettlement()
    {
        // Early enough: a player who is beaten first would end the match.
        const int LastFrame = 125;
        BaseMap Map()
        {
            var map = Device.Map<MatchMap>(["anna", "ben", "carl"]);
            map.EndType = "countdown";
            map.TimeOut = LastFrame * 200;
            map.MapConfig = new() { RankRule = RankRule.BuildCount };
            return map;
        }
        Device[] people =
        [
            Join("anna", Map(), wait: 2, thread: true),
            Join("ben", Map(), wait: 2, thread: true),
            Join("carl", Map(), wait: 2),
        ];
        var guest = Join("guest", Map(), spectator: true);
        while (guest.Frames.CurrentFrame < 100)
            Tick();
        // The main thread must not end the match while the frame thread is still notifying the clients.
        _room.Slowness = 20;
        while (guest.Settlement is null || !people.All(device => device.Record is not null))
        {
            Tick();
            if (guest.Frames.CurrentFrame == LastFrame)
                Thread.Sleep(1);
        }

        var settlement = guest.Settlement!;
        Assert.Equal((LastFrame * 200, "BuildCount"), (settlement["gameTime"].Int, settlement["rankRule"].Text));
        var seats = settlement["playerList"];
        Assert.Equal(
            seats.Max(seat => seat["detail"]["buildCount"].Int),
            seats.First(seat => seat["detail"]["rank"].Int == 1)["detail"]["buildCount"].Int
        );
        for (var i = 0; i < 3; i++)
        {
            Assert.True(settlement.SameAs(people[i].Settlement!));
            Assert.InRange(people[i].Heard.Count(line => line == "die"), 0, 1);
            var status = seats[i]["detail"]["rank"].Int == 1 ? "Success" : "Fail";
            Assert.Equal(
                ["settlement", $"end {status}"],
                people[i]
                    .Heard.Where(line => line == "settlement" || line.StartsWith("end"))
                    .Select(line => line.Split(" at")[0])
            );
        }
        // A spectator cannot send commands.
        var answer = "";
        guest.Core.HandleAction([1, (byte)GameAction.GiveUp, null], text => answer = text);
        Assert.Equal("spectator_readonly", answer);
    }

    [Theory]
    // the hashes of three clients, and the errors that each peer gets
    [InlineData("same other same", "ben client_hash_error")]
    [InlineData("same other another", "ben client_hash_error, carl client_hash_error")]
    [InlineData("other other other", "master_hash_error")]
    [InlineData("other another other", "all_hash_error")]
    [InlineData("gone other other", "ben client_hash_error, carl client_hash_error")]
    [InlineData("gone other another", "ben client_hash_error, carl client_hash_error")]
    [InlineData("same same same", "")]
    public void TheMasterFindsOutWhoHasDesynced(string answers, string verdict)
    {
        Device[] people =
        [
            .. new[] { "master", "anna", "ben", "carl" }.Select(name =>
                Join(name, Device.Map<RoomMap>(["master", "anna", "ben", "carl"]), wait: 3)
            ),
        ];
        while (people[0].Frames.CurrentFrame < 10)
            Tick();
        var own = people[0].Hashes[10];
        _mayDiffer = true;
        void Say(string who, string what) =>
            people[0]
                .Core.HandleHash(
                    who,
                    10,
                    what switch
                    {
                        "same" => own,
                        "other" => own + 1,
                        _ => own + 2,
                    }
                );
        Say("guest", "other");
        foreach (var (who, what) in new[] { "anna", "ben", "carl" }.Zip(answers.Split(' ')))
        {
            if (what == "gone")
                people[0].Core.OnPlayerLeave(who);
            else
                Say(who, what);
        }
        for (var i = 0; i < 20; i++)
            Tick();

        var told = people
            .SelectMany(device =>
                device.Heard.Where(line => line.EndsWith("hash_error")).Select(line => (Who: device.Core.UserId, line))
            )
            .ToList();
        if (verdict == "")
            Assert.Empty(told);
        else if (verdict.Contains("client_hash_error"))
            Assert.Equal(verdict, string.Join(", ", told.Select(one => $"{one.Who} {one.line}")));
        else if (verdict == "master_hash_error")
            Assert.Equal([("master", verdict)], told);
        else
            Assert.Equal(people.Select(device => (device.Core.UserId, verdict)), told);
        if (answers.Contains("other"))
            Errors.Expect("[SYNC_DESYNC] frame=10");
    }

    /// <summary>The hash may notice it long after its cause.</summary>
    [Theory]
    [InlineData(43, 40, 50, 60)]
    [InlineData(113, 100, 150, 310)]
    public void ADesyncIsExplainedByTheReportsOfItsPeers(int cause, int lastEqual, int firstDifferent, int noticed)
    {
        var master = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        var ben = Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        while (ben.Frames.CurrentFrame < cause)
            Tick();
        master.Do(GameAction.GiveUp);
        _mayDiffer = true;
        // The hash leaves this out: only the captures that follow from it would show.
        ben.Frames.BetweenFrames(() => ben.Logic.PlayerList[1].exp += 5);
        while (ben.Frames.CurrentFrame < noticed - 8)
            Tick();
        ben.Frames.BetweenFrames(() => ben.Logic.AddGold(2, 10));
        while (!ben.Heard.Contains("all_hash_error"))
            Tick();

        var files = DesyncReports;
        Assert.Equal(2, files.Length);
        var explained = Matches.Compare.Explain(File.ReadAllLines(files[0]), File.ReadAllLines(files[1])).ToList();
        Assert.Contains($"The first difference is in frame {firstDifferent}:", explained);
        Assert.Contains(explained, line => line.StartsWith("  side 2: experience is "));
        Assert.Contains(explained, line => line.Contains($"equal is that of frame {lastEqual}"));
        Assert.Contains(explained, line => line.Contains("side 1 GiveUp"));
        Errors.Expect($"[SYNC_DESYNC] frame={noticed}");
    }

    /// <summary>A frame of more than 1 MiB would end the match for everybody.</summary>
    [Fact]
    public void AClientFillsNoFrameWithCommandsThatHaveNoNumber()
    {
        var master = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        var ben = Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        while (ben.Frames.CurrentFrame < 5)
            Tick();
        object?[] command = [0, new object?[] { 2, (byte)GameAction.ChangeBuild, new object?[] { "20,20", "ground" } }];
        for (var times = 0; times < 1000; times++)
            master.Core.HandleAction("ben", command);
        while (ben.Frames.CurrentFrame < 10)
            Tick();
        var frames = ben.Core.GameModule.RecordModule.GetData();
        Assert.Equal(CommandGate.MaxCommands, frames.Max(frame => ((object?[])frame!).Length));
    }

    /// <summary>The centre keeps all frames of a match, and takes no more when it has too many.</summary>
    [Theory]
    [InlineData(3, 5000, 72)]
    [InlineData(3, 50, 3000)]
    [InlineData(500, 0, 704)]
    public void AClientFillsNoMatchWithCommands(int idLength, int size, int taken)
    {
        var gate = new CommandGate();
        var command = new PlayerAction(2, GameAction.ChangeBuild, [new string('x', size)])
        {
            clientId = new string('b', idLength),
        };
        Assert.Equal(taken, Enumerable.Range(1, 3000).Count(frame => gate.Take(command, frame)));
    }

    [Fact]
    public void AClientCommandsOnlyItsOwnSide()
    {
        var master = Join("anna", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        var ben = Join("ben", Device.Map<RoomMap>(["anna", "ben"]), wait: 1);
        while (ben.Frames.CurrentFrame < 5)
            Tick();
        // A modified client cannot get around the permission checks either.
        master.Core.HandleAction(
            "ben",
            new object?[] { 1, new object?[] { 2, (byte)GameAction.ChangeBuild, new object?[] { "20,20", "ground" } } }
        );
        while (ben.Frames.CurrentFrame < 10)
            Tick();
        Assert.Equal(
            ["camp", "camp"],
            new[] { master, ben }.Select(device => device.Logic.FindBuild("20,20")!.MapProp.Key)
        );
        // The last one comes twice, because a client repeats what seems lost.
        foreach (var (sender, side) in new[] { ("ben", 1), ("guest", 2), ("ben", 2), ("ben", 2) })
        {
            master.Core.HandleAction(
                sender,
                new object?[] { 2, new object?[] { side, (byte)GameAction.GiveUp, null } }
            );
        }

        master.Core.HandleAction("ben", new object?[] { "1", null });
        while (ben.Frames.CurrentFrame < 20)
            Tick();
        Assert.Equal([true, false], ben.Logic.PlayerList.Take(2).Select(player => player.live));
        var commands = ben.Core.GameModule.RecordModule.GetData().SelectMany(frame => (object?[])frame!);
        Assert.Single(commands, command => PlayerAction.FromFrame((object?[])command!)?.action == GameAction.GiveUp);
    }
}
