namespace Hexmarch.Tests;

/// <summary>Real match cores over real sockets. Game time runs much faster than the clock.</summary>
public sealed class OnlineMatchTests : ServerTest
{
    private readonly Random _random = new(5);
    private readonly Dictionary<Peer, Device> _devices = [];
    private Peer[] _peers = [];

    public OnlineMatchTests()
    {
        Pumps.Add(Step);
        AtEnd(EndMatch);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void FourPeersPlayOneMatchWhileAMemberAndThenTheMasterAreCutOff(bool overTcp)
    {
        Sockets = Sockets with { MasterAway = Soon, TcpPort = overTcp ? 0 : null };
        _peers = StartRoom(4);
        var (anna, ben, carl, dora) = (_peers[0], _peers[1], _peers[2], _peers[3]);
        BeginMatch(threaded: [ben, carl]);
        Play(100, _peers);

        Cut(carl);
        Play(100, anna, ben, dora);
        Mend(carl);
        Play(100, _peers);
        ExpectCommandsToWork(carl);

        Cut(anna);
        UntilHeard(ben, "master");
        Play(100, ben, carl, dora);
        Mend(anna);
        UntilBack(anna);
        Play(200, _peers);
        ExpectCommandsToWork(anna);

        Assert.Equal([false, true, false, false], _peers.Select(peer => _devices[peer].Core.Master));
        ExpectOneMatch();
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
            WebLine(master).Swallow();
            Play(50, master);
            Cut(master);
            Mend(master);
            UntilHeard(master, "master", cut);
        }
        Play(100, _peers);
        Assert.True(_devices[master].Core.Master);
        ExpectOneMatch();
    }

    [Fact]
    public void FramesThatAreLostWithATcpLinkLeaveNoGap()
    {
        Sockets = Sockets with { TcpPort = 0, FrameGap = Soon };
        _peers = StartRoom(3);
        BeginMatch(threaded: []);
        foreach (var peer in new[] { _peers[1], _peers[0] })
        {
            Play(50, _peers);
            TcpLine(peer).Swallow();
            Play(20, _peers[0]);
            TcpLine(peer).Cut();
        }
        UntilHeard(_peers[0], "master");
        Play(100, _peers);
        Assert.Equal(0, _peers[1].Count("reconnect True"));
        ExpectOneMatch();
    }

    /// <summary>
    /// In matches of a quarter of an hour, since a master who comes back plays its whole match again.
    /// </summary>
    [LongFact]
    public void AMillionFramesUnderRandomCuts()
    {
        Sockets = Sockets with { MasterAway = TimeSpan.FromMilliseconds(200), FrameGap = Soon, TcpPort = 0 };
        _peers = StartRoom(4);
        var frames = 0;
        var cuts = 0;
        var matches = 0;
        for (; frames < 1_000_000; matches++)
        {
            BeginMatch(threaded: []);
            for (; FrameOf(_peers) < 4000; cuts++)
            {
                Play(_random.Next(200, 800), _peers);
                var victim = _peers[_random.Next(_peers.Length)];
                WebLine(victim).Swallow();
                Play(_random.Next(10), _peers.Single(peer => peer.Rooms.IsMaster()));
                Cut(victim);
                if (_random.Next(2) == 0)
                    Play(_random.Next(1, 200), [.. _peers.Except([victim])]);
                Mend(victim);
                UntilBack(victim);
            }
            Play(200, _peers);
            frames += ExpectOneMatch();
            StartNextMatch();
        }
        TestContext.Current.SendDiagnosticMessage($"{frames} frames in {matches} matches with {cuts} cuts");
    }

    private void BeginMatch(Peer[] threaded)
    {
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

    private void EndMatch()
    {
        foreach (var device in _devices.Values)
            device.Core.Destroy();
        _devices.Clear();
    }

    private void StartNextMatch()
    {
        EndMatch();
        var master = _peers.Single(peer => peer.Rooms.IsMaster());
        master.Rooms.EndRoom();
        Until(() => _peers.All(peer => !peer.Rooms.IsRunning()));
        Array.ForEach(_peers, peer => ListRooms(peer));
        master.Rooms.StartRoom();
        Until(() => _peers.All(peer => peer.Rooms.IsRunning()));
    }

    /// <summary>A few engine frames for everybody. Now and then somebody sends troops.</summary>
    private void Step()
    {
        for (var turn = 0; turn < 8; turn++)
        {
            foreach (var device in _devices.Values)
            {
                if (_random.Next(50) == 0 && device.Frames.CurrentFrame > 0)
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
        var goal = peers.Max(peer => _devices[peer].Frames.CurrentFrame) + frames;
        Until(() => FrameOf(peers) >= goal, $"frame {goal}");
    }

    /// <summary>Until the peer has rejoined, the room has one master, and all play that master's frames.</summary>
    private void UntilBack(Peer peer)
    {
        Until(() => _devices[peer].Heard.Remove("reconnect"));
        Until(() => _peers.Count(other => other.Rooms.IsMaster()) == 1);
        Play(10, _peers);
    }

    private int FrameOf(Peer[] peers) => peers.Min(peer => _devices[peer].Frames.CurrentFrame);

    private void ExpectCommandsToWork(Peer peer)
    {
        var device = _devices[peer];
        device.Do(global::Game.GameAction.GiveUp);
        Until(() => device.Heard.Exists(line => line.StartsWith("GiveUp:")));
    }

    /// <summary>Everybody has played the same frames, all of them. Returns how many.</summary>
    private int ExpectOneMatch()
    {
        foreach (var device in _devices.Values)
            device.Frames.StopFrameThread();
        var last = FrameOf(_peers) - 1;
        var states = _devices[_peers[0]].States(last);
        Assert.All(_devices.Values, device => Assert.Equal(states, device.States(last)));
        Assert.All(
            _devices.Values,
            device => Assert.DoesNotContain(device.Heard, line => line.Contains("error") || line == "timeout")
        );
        Assert.True(states.Distinct().Count() > 10, "nothing has happened in the match");
        Errors.ExpectNone();
        return last;
    }
}
