/*
 * Plays matches among the peers of one room while their links are cut, silenced or abandoned, and
 * checks that the games still agree. A test fills `_peers` from `StartRoom` and gives peers a
 * `Device` in `_devices`, usually through `BeginMatch`. `Step`, registered in `Pumps`, moves those
 * devices on while a test waits in `Play`, `UntilBack` or another wait. Most tests close with
 * `ExpectOneMatch`, which compares the recorded states of the devices. A peer needs its entry in
 * `_devices` before `Play` or `FrameOf` may be asked about it.
 */
namespace Hexmarch.Tests;

/// <summary>Real match cores over real sockets. Game time runs much faster than the clock.</summary>
public sealed class OnlineMatchTests : ServerTest
{
    /// <summary>
    /// The fixed seed repeats the sequence of draws, but not the whole run: how often `Step` draws
    /// from it depends on how long the waits take.
    /// </summary>
    private readonly Random _random = new(5);
    /// <summary>
    /// Holds the games that `Step` moves and `ExpectOneMatch` compares. Taking an entry out stops
    /// that game while its peer may stay in the room.
    /// </summary>
    private readonly Dictionary<Peer, Device> _devices = [];
    /// <summary>
    /// The order matters: tests take the first as the opening master and the second as next in
    /// line. `RestartGame` therefore puts a returning player back at the same index.
    /// </summary>
    private Peer[] _peers = [];

    /// <summary>Nobody gives new commands.</summary>
    private bool _isQuiet;

    public OnlineMatchTests()
    {
        // Nothing else here moves the games, so without this entry a wait for frames cannot come
        // true.
        Pumps.Add(Step);
        AtEnd(EndMatch);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void FourPeersPlayOneMatchWhileAMemberAndThenTheMasterAreCutOff(bool overTcp)
    {
        // A short `MasterAway` lets the role pass on while anna is cut off.
        Sockets = Sockets with { MasterAway = Soon, TcpPort = overTcp ? 0 : null };
        _peers = StartRoom(4);
        var (anna, ben, carl, dora) = (_peers[0], _peers[1], _peers[2], _peers[3]);
        BeginMatch(threaded: [ben, carl]);
        Play(100, _peers);

        Cut(carl);
        // Who is cut off must be left out, because `Play` waits for the slowest peer it is given.
        Play(100, anna, ben, dora);
        Mend(carl);
        // Now carl has to catch up as well: if he stood at 120 and the others at 230, the goal is
        // 330 for everybody.
        Play(100, _peers);
        ExpectCommandsToWork(carl);

        Cut(anna);
        UntilHeard(ben, "master");
        Play(100, ben, carl, dora);
        Mend(anna);
        UntilBack(anna);
        Play(200, _peers);
        ExpectCommandsToWork(anna);

        // Ben keeps the role he took over; anna comes back as a member.
        Assert.Equal([false, true, false, false], _peers.Select(peer => _devices[peer].Core.Master));
        ExpectOneMatch();
        // Dora, a member throughout, shows the way down, where frames arrive. Ben shows the way
        // up, since he sends frames as master.
        if (overTcp)
        {
            Assert.True(
                TcpLine(dora).BytesDown > WebLine(dora).BytesDown && TcpLine(ben).BytesUp > WebLine(ben).BytesUp
            );
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AMasterWhoIsBackInTimeStaysMasterAndForgetsWhatNobodyHasSeen(bool threaded)
    {
        _peers = StartRoom(3);
        var master = _peers[0];
        BeginMatch(threaded ? [master] : []);
        for (var cut = 1; cut <= 2; cut++)
        {
            Play(100, _peers);
            // The line stays open but loses what is sent, so the next 50 frames exist in the
            // master's game alone. It must drop them on returning, or its states would differ from
            // the others' in `ExpectOneMatch`.
            WebLine(master).Swallow();
            Play(50, master);
            Cut(master);
            Mend(master);
            // The count makes the second round wait for a second "master"; the one from the first
            // round would otherwise satisfy it at once.
            UntilHeard(master, "master", cut);
        }
        Play(100, _peers);
        Assert.True(_devices[master].Core.Master);
        ExpectOneMatch();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AMasterWhoseLineBreaksInTheCountdownBeginsTheMatchOnce(bool isReplaced)
    {
        if (isReplaced)
            Sockets = Sockets with { MasterAway = Soon };
        _peers = StartRoom(3);
        var (anna, ben) = (_peers[0], _peers[1]);
        BeginMatch(threaded: []);
        Until(() => _devices[anna].Heard.Contains("start"));
        // Freezes the games, so that the match cannot get past the countdown while the line is
        // broken.
        Pumps.Remove(Step);
        Cut(anna);
        if (isReplaced)
            UntilHeard(ben, "master");
        Mend(anna);
        // A replaced master is not told "master" again, so its return shows only in `IsCutOff`.
        Until(() => isReplaced ? !anna.Rooms.IsCutOff : anna.Heard.Contains("master"));
        // Must come before `UntilBack`, which waits for frames.
        Pumps.Add(Step);
        UntilBack(anna);
        Play(100, _peers);
        ExpectOneMatch();
    }

    /// <summary>Its link is open for as long as nobody notices that the cable is out.</summary>
    [Fact]
    public void AMasterWhoFallsSilentIsReplacedAndStopsByItself()
    {
        Sockets = Sockets with { SilentMaster = TimeSpan.FromSeconds(3) };
        _peers = StartRoom(3);
        var (anna, ben, carl) = (_peers[0], _peers[1], _peers[2]);
        BeginMatch(threaded: []);
        Play(50, _peers);
        // The silence has to start from a connected state, or the wait for `IsCutOff` below could
        // pass before the silence has had any effect.
        Until(() => !anna.Rooms.IsCutOff);

        WebLine(anna).Swallow();
        Until(() => anna.Rooms.IsCutOff);
        UntilHeard(ben, "master");
        Until(() => !ben.Rooms.IsCutOff);
        Play(100, ben, carl);
        // The swallowing line has to go before anna can be reached over a new one.
        Cut(anna);
        Mend(anna);
        UntilBack(anna);
        Play(100, _peers);
        ExpectOneMatch();
    }

    /// <summary>The master and the next in line may be in one household.</summary>
    [Fact]
    public void TheRoleGoesPastAMemberWhoHasFallenSilentWithTheMaster()
    {
        Sockets = Sockets with { SilentMaster = TimeSpan.FromSeconds(3) };
        _peers = StartRoom(3);
        var carl = _peers[2];
        BeginMatch(threaded: []);
        Play(50, _peers);
        foreach (var silent in _peers[..2])
            WebLine(silent).Swallow();
        // Carl is third in order, so the role has to pass over ben, who is as silent as anna.
        UntilHeard(carl, "master");
        Play(100, carl);
    }

    /// <summary>A changed client may keep its links, and let the match stand still for everybody.</summary>
    [Fact]
    public void TheRoleGoesOnUntilSomebodyMakesFrames()
    {
        Sockets = Sockets with { IdleMaster = TimeSpan.FromSeconds(2) };
        _peers = StartRoom(3);
        var carl = _peers[2];
        BeginMatch(threaded: []);
        Play(50, _peers);
        foreach (var idle in _peers[..2])
        {
            // The links stay open and only the frames stop. The entry goes too, so that `Step`
            // does not move a destroyed core.
            _devices[idle].Core.Destroy();
            _devices.Remove(idle);
        }
        UntilHeard(carl, "master");
        Play(100, carl);
    }

    [Fact]
    public void WhoeverBecomesMasterWhileTheMatchIsLoadedBeginsIt()
    {
        _peers = StartRoom(3);
        var (anna, ben, carl) = (_peers[0], _peers[1], _peers[2]);
        string[] people = [anna.Id, ben.Id, carl.Id];
        // `LeaveAnna` runs inside `Enter`, before ben's device is stored. He enters with
        // `isMaster: false` and must still find out that the role has become his.
        _devices[ben] = RoomMatch.Enter(ben.Rooms, ben.Id, people, isMaster: false, whileLoading: LeaveAnna);
        _devices[carl] = RoomMatch.Enter(carl.Rooms, carl.Id, people, isMaster: false);
        Play(50, ben, carl);

        void LeaveAnna()
        {
            // No match listens yet.
            ben.Rooms.BindRoomRuntimeListener(null);
            anna.Rooms.Leave();
            UntilHeard(ben, "master");
        }
    }

    /// <summary>The others have begun without the one who still loads it.</summary>
    [Fact]
    public void WhoeverBecomesMasterWhileARunningMatchIsLoadedGoesOnWithIt()
    {
        _peers = StartRoom(3);
        var (anna, ben, carl) = (_peers[0], _peers[1], _peers[2]);
        var people = Array.ConvertAll(_peers, peer => peer.Id);
        // Without a listener, the news that ben has become master reaches no match. `Enter` below
        // has to learn it from the room.
        ben.Rooms.BindRoomRuntimeListener(null);
        _devices[anna] = RoomMatch.Enter(anna.Rooms, anna.Id, people, isMaster: true);
        _devices[carl] = RoomMatch.Enter(carl.Rooms, carl.Id, people, isMaster: false);
        Play(50, anna, carl);
        _devices.Remove(anna);
        anna.Rooms.Leave();
        UntilHeard(ben, "master");
        _devices[ben] = RoomMatch.Enter(ben.Rooms, ben.Id, people, isMaster: false);
        // Anna has no device any more, and `Play` and `ExpectOneMatch` look up a device for each
        // entry of `_peers`.
        _peers = [ben, carl];
        Play(100, _peers);
        ExpectOneMatch();
    }

    [Fact]
    public void AMasterWhoseGameDiesWhileTheOthersWaitForTheStartBeginsTheMatchOnReturning()
    {
        _peers = StartRoom(3);
        var people = Array.ConvertAll(_peers, peer => peer.Id);
        foreach (var member in _peers[1..])
            _devices[member] = RoomMatch.Enter(member.Rooms, member.Id, people, isMaster: false);
        // The master never entered, so there is no device to remove, which `Remove` accepts.
        // Nobody has made a frame when it returns.
        RestartGame(_peers[0]);
        Play(200, _peers);
        ExpectOneMatch();
    }

    /// <summary>Else nobody would give up for the one who has left.</summary>
    [Fact]
    public void AMasterWhoseGameHasDiedHearsOnReturningWhoHasLeft()
    {
        _isQuiet = true;
        _peers = StartRoom(3);
        var (ben, carl) = (_peers[1], _peers[2]);
        BeginMatch(threaded: []);
        Play(50, _peers);
        // Carl leaves after the server has noted the master's absence and before the master is
        // back, so the master cannot hear it as it happens.
        RestartGame(
            _peers[0],
            meanwhile: () =>
            {
                _devices.Remove(carl);
                carl.Rooms.Leave();
                UntilHeard(ben, $"{carl.Id} leaves");
            }
        );
        // The pattern also demands that the player is found; a missing player does not count as
        // one who has left.
        Until(() => _devices.Values.All(device => device.Logic.GetPlayer(carl.Id) is { live: false }));
    }

    [Fact]
    public void FramesThatAreLostWithATcpLinkLeaveNoGap()
    {
        Sockets = Sockets with { TcpPort = 0, FrameGap = Soon };
        _peers = StartRoom(3);
        BeginMatch(threaded: []);
        // First a member, who misses frames on the way down, then the master, whose frames reach
        // nobody.
        foreach (var peer in new[] { _peers[1], _peers[0] })
        {
            Play(50, _peers);
            TcpLine(peer).Swallow();
            // Only the master is waited for, because the frames made now are the ones to be lost.
            Play(20, _peers[0]);
            TcpLine(peer).Cut();
        }
        UntilHeard(_peers[0], "master");
        Play(100, _peers);
        // The member has to fill its gap without reconnecting; only the master is made to return.
        Assert.Equal(0, _peers[1].Count("reconnect True"));
        ExpectOneMatch();
    }

    /// <summary>The master's own commands too: those of frames that nobody else has seen are played in later ones.</summary>
    [Fact]
    public void ACommandThatALinkHasSwallowedIsPlayedAfterAllAndOnce()
    {
        Sockets = Sockets with { TcpPort = 0, FrameGap = Soon };
        _peers = StartRoom(3);
        BeginMatch(threaded: []);
        foreach (var peer in new[] { _peers[1], _peers[0] })
        {
            Play(50, _peers);
            TcpLine(peer).Swallow();
            // Given after the line has begun to swallow, so the command has to be sent again or
            // played in a later frame.
            _devices[peer].Do(global::Game.GameAction.GiveUp);
            Play(20, _peers[0]);
            TcpLine(peer).Cut();
        }
        UntilHeard(_peers[0], "master");
        Play(20, _peers);
        ExpectEveryCommandOnce();
        // Asked of the third peer, whose own links were left alone: both commands must have
        // reached its game.
        Assert.All(_peers[..2], peer => Assert.False(_devices[_peers[2]].Logic.GetPlayer(peer.Id)!.live));
        ExpectOneMatch();
    }

    /// <summary>
    /// In matches of a quarter of an hour, since a master who comes back plays its whole match again. Each begins with
    /// new connections, because a client asks for its TCP link only once.
    /// </summary>
    [LongFact]
    public void AMillionFramesWhileLinksAreCutAndSilencedInTurn()
    {
        Sockets = Sockets with { MasterAway = TimeSpan.FromMilliseconds(200), FrameGap = Soon, TcpPort = 0 };
        var frames = 0;
        var breaks = new int[4];
        var matches = 0;
        // A match ends with at least 4000 + 200 frames and counts one less, 4199, so 239 matches
        // are enough.
        for (; frames < 1_000_000; matches++)
        {
            _peers = StartRoom(4);
            BeginMatch(threaded: []);
            while (FrameOf(_peers) < 4000)
            {
                Play(_random.Next(200, 800), _peers);
                var kind = _random.Next(breaks.Length);
                breaks[kind]++;
                Break(kind, _peers[_random.Next(_peers.Length)]);
            }
            Play(200, _peers);
            ExpectEveryCommandOnce();
            frames += ExpectOneMatch();
            // Clears `_devices` before the peers are forgotten, so that the next match starts with
            // none of the old games.
            EndMatch();
            Array.ForEach(_peers, Forget);
        }
        TestContext.Current.SendDiagnosticMessage(
            $"{frames} frames in {matches} matches; both links cut {breaks[0]} times, TCP cut {breaks[1]} and silenced {breaks[2]}, WebSocket cut {breaks[3]}"
        );
    }

    /// <summary>
    /// Breaks one or both links of the victim and returns once the room plays together again. Kind
    /// 0 cuts both, 1 swallows and cuts TCP, 2 only silences TCP, and the rest cut the WebSocket.
    /// </summary>
    private void Break(int kind, Peer victim)
    {
        // Read before anything breaks, while there is exactly one master; `Single` throws
        // otherwise.
        var master = _peers.Single(peer => peer.Rooms.IsMaster());
        var away = victim.Count("reconnect True");
        switch (kind)
        {
            case 0:
                WebLine(victim).Swallow();
                TcpLine(victim).Swallow();
                // May draw 0, and then `Play` returns at once and nothing need be lost.
                Play(_random.Next(10), master);
                Cut(victim);
                // Half the time the others play on first, which for a cut master means waiting for
                // a successor. Otherwise the victim may be back within `MasterAway`.
                if (_random.Next(2) == 0)
                    Play(_random.Next(1, 200), [.. _peers.Except([victim])]);
                Mend(victim);
                UntilBack(victim);
                return;
            case 1:
                TcpLine(victim).Swallow();
                Play(_random.Next(10), master);
                TcpLine(victim).Cut();
                break;
            case 2:
                TcpLine(victim).Swallow();
                // Nothing cuts the line here, so pings go out while the master plays a frame
                // between them.
                for (var ping = 0; ping < 8; ping++)
                {
                    victim.Centre.Ping(false);
                    Play(1, master);
                }
                break;
            default:
                WebLine(victim).Cut();
                Play(_random.Next(10), master);
                Mend(victim);
                break;
        }
        // A master whose frames were lost is made to reconnect, and so is who had no other link.
        Play(_random.Next(20, 100), [.. _peers.Except([victim])]);
        Until(() => victim.Centre.IsConnected && _peers.Count(peer => peer.Rooms.IsMaster()) == 1);
        // Only a reconnect during this break may be waited for. If the count rose from 2 to 3,
        // there is one to collect; if it is still 2, `UntilBack` would wait in vain.
        if (victim.Count("reconnect True") > away)
            UntilBack(victim);
        Play(10, _peers);
    }

    /// <summary>Waits until all commands have come back, and finds each number of each player in one frame.</summary>
    private void ExpectEveryCommandOnce()
    {
        // With new commands still coming, the open ones might never all be settled.
        _isQuiet = true;
        Until(() => _devices.Values.All(device => device.Core.OpenCommands == 0));
        Play(2, _peers);
        var commands = _devices[_peers[0]]
            .Core.GameModule.RecordModule.GetData()
            .SelectMany(frame => (object?[])frame!)
            .Select(command => global::Game.PlayerAction.FromFrame((object?[])command!)!.Value)
            .Where(command => command.clientId != "");
        // The sorted numbers of a player must be 1 to n. With 1, 3, 3 the comparison to 1, 2, 3
        // fails, which catches a lost command as well as a doubled one.
        foreach (var ofPlayer in commands.GroupBy(command => command.clientId, command => command.index))
            Assert.Equal(Enumerable.Range(1, ofPlayer.Count()), ofPlayer.Order());
        _isQuiet = false;
    }

    private void BeginMatch(Peer[] threaded)
    {
        // Everybody gets the same ids in the same order, including peers who are not master.
        var people = Array.ConvertAll(_peers, peer => peer.Id);
        foreach (var peer in _peers)
        {
            _devices[peer] = RoomMatch.Enter(
                peer.Rooms,
                peer.Id,
                people,
                peer.Rooms.IsMaster(),
                threaded.Contains(peer)
            );
        }
    }

    /// <summary>The player's game dies, and the next start returns to the match.</summary>
    private void RestartGame(Peer peer, Action? meanwhile = null)
    {
        var people = Array.ConvertAll(_peers, player => player.Id);
        // Taken from the old peer before it is abandoned, since the new one needs it to return.
        var room = peer.Rooms.CurrentRoom!;
        peer.Centre.Abandon();
        _devices.Remove(peer);
        // The server must have noticed the loss first, or there would be no left match to return
        // to.
        Until(() => Server.Centre.FindLeftMatch(peer.Id) is not null);
        meanwhile?.Invoke();
        var again = Connect(NewPeer(peer.Id));
        // The caller's `_peers` entry now means the new peer; a local variable still holds the old
        // one.
        _peers[Array.IndexOf(_peers, peer)] = again;
        again.Rooms.ReturnTo(room, peer.Id);
        // Enters before `Rejoin`, so that the match is there when the answer comes. Whether the
        // player is still master is left to that answer.
        _devices[again] = RoomMatch.Enter(again.Rooms, peer.Id, people, isMaster: false, isRunning: true);
        again.Rooms.Rejoin();
    }

    private void EndMatch()
    {
        foreach (var device in _devices.Values)
            device.Core.Destroy();
        _devices.Clear();
    }

    /// <summary>A few engine frames for everybody. Now and then somebody sends troops.</summary>
    private void Step()
    {
        for (var turn = 0; turn < 8; turn++)
        {
            foreach (var device in _devices.Values)
            {
                // About one turn in 50 for each device, and not before its first frame.
                if (!_isQuiet && _random.Next(50) == 0 && device.Frames.CurrentFrame > 0)
                    device.March();
                // A frame thread that cannot keep up slows its game down.
                device.Step(
                    device.Core.Master && device.Frames.Times - device.Frames.CurrentFrame > 20 ? 0.001f : 0.2f
                );
            }
        }
    }

    /// <summary>Until each of them is so many frames beyond the foremost of them.</summary>
    private void Play(int frames, params Peer[] peers)
    {
        // Fixed once, at the start. For peers at 30, 40 and 55, `Play(100)` gives 155, and the
        // slowest must get there too.
        var goal = peers.Max(peer => _devices[peer].Frames.CurrentFrame) + frames;
        Until(() => FrameOf(peers) >= goal, $"frame {goal}");
    }

    /// <summary>Until the peer has rejoined, the room has one master, and all play that master's frames.</summary>
    private void UntilBack(Peer peer)
    {
        // `Remove` takes the line out when it finds it, so a later call waits for a new reconnect
        // and not for this one.
        Until(() => _devices[peer].Heard.Remove("reconnect"));
        Until(() => _peers.Count(other => other.Rooms.IsMaster()) == 1);
        Play(10, _peers);
    }

    /// <summary>
    /// The slowest of them decides.
    /// </summary>
    private int FrameOf(Peer[] peers) => peers.Min(peer => _devices[peer].Frames.CurrentFrame);

    private void ExpectCommandsToWork(Peer peer)
    {
        var device = _devices[peer];
        device.Do(global::Game.GameAction.GiveUp);
        // The line stays in `Heard`, so a second call for the same device would pass on the old
        // one.
        Until(() => device.Heard.Exists(line => line.StartsWith("GiveUp:")));
    }

    /// <summary>Everybody has played the same frames, all of them. Returns how many.</summary>
    private int ExpectOneMatch()
    {
        // The frame threads must stand still before frames and states are read, so this belongs at
        // the end of a match.
        foreach (var device in _devices.Values)
            device.Frames.StopFrameThread();
        // Compares only what everybody has finished: for 500, 498 and 503 that is up to 497.
        var last = FrameOf(_peers) - 1;
        var states = _devices[_peers[0]].States(last);
        Assert.All(_devices.Values, device => Assert.Equal(states, device.States(last)));
        Assert.All(
            _devices.Values,
            device => Assert.DoesNotContain(device.Heard, line => line.Contains("error") || line == "timeout")
        );
        // Games that stand still would also agree, so the states must have changed more than a few
        // times.
        Assert.True(states.Distinct().Count() > 10, "nothing has happened in the match");
        Errors.ExpectNone();
        return last;
    }
}
