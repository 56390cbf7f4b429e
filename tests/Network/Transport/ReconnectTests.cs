/*
 * Puts clients and a server through lines that are cut, fall silent or come back, and checks what
 * both ends notice. A test disturbs the WebLine or TcpLine of a peer, waits with Until, UntilHeard
 * or UntilLogged for the effect, and compares heard lines, calls, bytes or sessions. Time and
 * Sockets are assigned before the first peer connects, and Mend follows Cut where the same line is
 * to carry a connection again.
 */
namespace Hexmarch.Tests;

using Kiv.Halvex.Network;

public sealed class ReconnectTests : ServerTest
{
    [Fact]
    public void ASessionSurvivesFiveCutsAndWhatWasQueuedMeanwhileArrivesOnce()
    {
        var peers = StartRoom(2);
        var (master, member) = (peers[0], peers[1]);
        // As every further connect of the application does.
        member.Connection.Add(member.Centre);
        for (var cut = 1; cut <= 5; cut++)
        {
            Cut(member);
            // Queued while the line is down. Each cut sends its own number, so a message lost or
            // sent twice changes the total of five that is checked below.
            member.Rooms.SendToMaster(cut);
            Mend(member);
            UntilHeard(member, "rejoined", cut);
            UntilHeard(master, $"{member.Id} sends {cut}");
        }
        ListRooms(member);

        Assert.Equal((5, 5), (member.Count("reconnect True"), member.Count("rejoined")));
        Assert.Equal(5, master.Heard.Count(line => line.Contains("sends")));
        Assert.DoesNotContain("drops a frame", string.Concat(Log.Texts));
        Assert.Equal(2, Server.Centre.SessionCount);
    }

    [Fact]
    public void AFirstConnectThatFailedCanBeTriedAgain()
    {
        var peer = NewPeer();
        // The line is dead before Join, so it is the first connect that fails and not a reconnect.
        WebLine(peer).Cut();
        peer.Proxy.Join();
        UntilHeard(peer, "connect False");
        Assert.Equal(ConnectionState.Disconnected, peer.Centre.State);

        Mend(peer);
        Connect(peer);
        UntilHeard(peer, "connect True");
        // Compares the whole list, so a stray reconnect between the two attempts would fail the
        // test too.
        Assert.Equal(["connect False", "connect True"], peer.Heard);
    }

    [Fact]
    public void AfterSixAttemptsTheClientWaitsToBeAskedAgain()
    {
        var peer = Connect();
        peer.NeverGivesUp = false;
        var attempts = 0;
        peer.Connection.OnReconnectingEvent += () => attempts++;
        // Refused while the connection is up. The same call returns true further down, once the
        // attempts have ended.
        Assert.False(peer.Centre.Reconnect());
        Cut(peer);
        UntilHeard(peer, "reconnect False");
        Assert.Equal(6, attempts);

        Mend(peer);
        Assert.True(peer.Centre.Reconnect());
        UntilHeard(peer, "reconnect True");
    }

    [Fact]
    public void ALineThatFallsSilentIsGivenUpAfterSixPingsAndItsLateEndDisturbsNothing()
    {
        var peer = Connect();
        // The silence has to begin on a line that has already answered a ping.
        Until(() => peer.Centre.LastPongTimestamp > 0);
        ListRooms(peer);
        WebLine(peer).Swallow();
        Until(() =>
        {
            peer.Skip(200);
            return !peer.Centre.IsConnected;
        });
        Assert.Equal(6, peer.Centre.PP);

        // The old link ends only now, while the new one is up.
        var old = WebLine(peer);
        peer.Port = Port;
        UntilHeard(peer, "reconnect True");
        old.Cut();
        ListRooms(peer);
        ListRooms(peer);
        // The two room lists after the cut give its late end time to do harm. A second reconnect
        // would show as a third line here.
        Assert.Equal(["connect True", "reconnect True"], peer.Heard);
    }

    /// <summary>Its clients have pinged all the time, but nobody has heard them.</summary>
    [Fact]
    public void AServerThatHasStoodStillTakesNobodyForSilent()
    {
        var clock = new JumpingTime();
        Time = clock;
        Sockets = new();
        var peers = StartRoom(2);
        // The jump comes when both peers are in the room, so the server has sessions that it could
        // take for silent for 16 seconds.
        clock.Ahead = TimeSpan.FromSeconds(16);

        peers[0].Rooms.SendFrame(0, [1]);
        Until(() => peers[1].Frames.Contains(0));
        // Some ticks of the server later.
        Thread.Sleep(500);
        ListRooms(peers[1]);
        Assert.All(peers, peer => Assert.Equal(0, peer.Count("reconnect True")));
    }

    [Fact]
    public void AClientReconnectsAtOnceAlsoWhenTheComputersClockIsPutBack()
    {
        var clock = new JumpingTime();
        var peer = NewPeer();
        // Set before the connect, so that times noted while connecting lie ten minutes in the
        // future after the jump. A pause measured from one of them would last those ten minutes.
        peer.Centre.LocalTimestamp = Utility.ClockOf(clock);
        Connect(peer);
        clock.Ahead = TimeSpan.FromMinutes(-10);
        Cut(peer);
        Mend(peer);
        UntilHeard(peer, "reconnect True");
    }

    [Fact]
    public void AServerWhoseClockIsPutBackListsNewRooms()
    {
        var clock = new JumpingTime();
        Time = clock;
        Sockets = new();
        var guest = Connect();
        // This empty list is what a kept answer would repeat. Once the clock is put back, its age
        // is negative, and a plain comparison with RoomListAge would never find it too old.
        Assert.Empty(ListRooms(guest));
        clock.Ahead = TimeSpan.FromMinutes(-10);
        Host(places: 2);

        Thread.Sleep(2 * Sockets.RoomListAge);
        Assert.Single(ListRooms(guest));
    }

    [Fact]
    public void WhenTheTcpLinkIsLostTheWebSocketCarriesOn()
    {
        // Every test here that looks at a TcpLine changes this setting first.
        Sockets = Sockets with { TcpPort = 0 };
        var master = Host(places: 2);
        var member = Join(master);
        var before = (TcpLine(master).BytesUp, TcpLine(member).BytesDown);
        master.Rooms.SendChat(Convert.ToHexString(FrameTests.Noise(400)));
        Until(() => member.Heard.Any(line => line.Contains("says")));
        // The hexadecimal text has two characters a byte, hence at least 800. Had the chat gone by
        // the WebSocket, the TCP counters would hardly have moved.
        Assert.InRange(TcpLine(master).BytesUp - before.BytesUp, 800, 2000);
        Assert.InRange(TcpLine(member).BytesDown - before.BytesDown, 800, 2000);

        TcpLine(master).Cut();
        UntilLogged("[ SOCKET ] Default");
        // The chat is repeated, as one sent while the link is being lost may not arrive. So the
        // check asks for more than none, not for exactly one.
        Until(() =>
        {
            master.Rooms.SendChat("still here");
            return member.Count($"{master.Id} says still here") > 0;
        });
        // One call on each line means that neither was dialled again: the first WebSocket took
        // over.
        Assert.Equal((1, 1, 0), (WebLine(master).Calls, TcpLine(master).Calls, master.Count("reconnect True")));
    }

    /// <summary>Both ends notice within six pings, and the other kind of link hides nothing.</summary>
    [Fact]
    public void ATcpLinkThatFallsSilentIsGivenUpAfterSixPings()
    {
        Sockets = Sockets with { TcpPort = 0 };
        var master = Host(places: 2);
        var member = Join(master);
        TcpLine(member).Swallow();
        // Eight passes, two more than the limit of six. Waiting for bytes on the WebSocket after
        // each ping shows that this link still answers, so only the swallowed TCP link has a
        // reason to be given up.
        for (var ping = 0; ping <= 7; ping++)
        {
            Assert.True(member.Centre.IsConnected);
            var seen = WebLine(member).BytesDown;
            member.Centre.Ping(false);
            Until(() => WebLine(member).BytesDown > seen);
        }
        master.Rooms.SendChat("down");
        member.Rooms.SendChat("up");
        UntilHeard(master, $"{member.Id} says up");
        UntilHeard(member, $"{master.Id} says down");
        Assert.Equal(0, member.Count("reconnect True"));
    }

    /// <summary>The game closes the connection whenever its player leaves the rooms.</summary>
    [Fact]
    public void EachConnectionGetsATcpLinkOfItsOwn()
    {
        Sockets = Sockets with { TcpPort = 0 };
        var player = Connect();
        player.Centre.Close();
        // The second connect must find no session left, or it might resume the first instead of
        // starting afresh.
        Until(() => Server.Centre.SessionCount == 0);
        Connect(player);
        Until(() => TcpLine(player).Calls == 2);
    }

    [Fact]
    public void ALostWebSocketComesBackWhileTheTcpLinkLives()
    {
        Sockets = Sockets with { TcpPort = 0 };
        var master = Host(places: 2);
        var member = Join(master);
        WebLine(member).Cut();
        // A second call shows that the client has dialled again, although the line is still cut.
        Until(() => WebLine(member).Calls > 1);
        member.Rooms.SendChat("by TCP");
        UntilHeard(master, $"{member.Id} says by TCP");

        Mend(member);
        var pong = member.Centre.LastPongTimestamp;
        // The pause between two attempts. Further pings would outrun slow answers, and the TCP link would be given up.
        member.Skip(2000);
        Until(() => member.Centre.LastPongTimestamp > pong);
        var before = TcpLine(member).BytesDown;
        master.Rooms.SendChat("still by TCP");
        UntilHeard(member, $"{master.Id} says still by TCP");
        Assert.True(TcpLine(member).BytesDown > before);
        Assert.Equal((1, 0), (TcpLine(member).Calls, member.Count("reconnect True")));
    }

    [Fact]
    public void AWrongTokenOpensNoServiceAndASecondSessionEndsTheFirst()
    {
        var master = Host(places: 2);
        var intruder = NewPeer(master.Id, token: "guessed");
        intruder.Proxy.Join();
        UntilHeard(intruder, "connect True");
        intruder.Rooms.CreateRoom([], 2, "1");
        // Puts the proxy's clock at its end, so the unanswered request times out at once.
        intruder.Proxy.LocalTimestamp = () => long.MaxValue;
        UntilHeard(intruder, "refused: timeout");
        var member = Join(master);
        // One room only: the request with the wrong token has created none.
        Assert.Single(ListRooms(member));

        WebLine(master).Cut();
        Connect(NewPeer(master.Id));
        UntilHeard(member, "master");
    }

    [Fact]
    public void AnIdleConnectionMakesNoGarbage()
    {
        var centre = StartRoom(2)[1].Centre;
        // The counter covers this thread alone, so the three calls have to run here. An object
        // takes at least 24 bytes in a 64-bit process; one a pass would add 24,000, far beyond the
        // limit.
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var pass = 0; pass < 1000; pass++)
        {
            centre.Refresh();
            centre.ReadQueue();
            centre.WriteQueue();
        }
        // Less than a byte a pass leaves room for what the runtime does once.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 999);
    }
}
