/*
 * Plays hosts and guests of local-network rooms inside one process. A LanPeer is a whole device
 * that notes its news in Heard, Frames and Leavers; a Caller or a bare UdpClient stands for a
 * program that says what a device of the game would not. The devices move on when their Pump runs,
 * so a test that makes a further LanPeer adds its Pump to Pumps. Most tests create a room, let a
 * guest in through Join and act. To show that something did not happen, they often send an
 * ordinary message last and look once it has arrived.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using System.Security.Cryptography;
using Hexmarch.Servers;
using Kiv;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using Socket = System.Net.Sockets.Socket;
using SocketType = System.Net.Sockets.SocketType;
using UdpClient = System.Net.Sockets.UdpClient;

/// <summary>
/// Two devices on loopback. They have no discovery ports: nothing is broadcast, and a search goes to one address.
/// </summary>
public sealed class LanRoomTests : NetworkTest
{
    private readonly LanPeer _anna,
        _ben;

    public LanRoomTests()
    {
        _anna = Own(new LanPeer("anna"));
        _ben = Own(new LanPeer("ben"));
        // Both devices are pumped by the test itself. Taking a Pump out makes a device that hears
        // but does not react.
        Pumps.AddRange([_anna.Pump, _ben.Pump]);
    }

    [Theory]
    [InlineData("max")]
    [InlineData("running")]
    [InlineData("timeout")]
    public void AJoinerWhoIsNotAdmittedCanHostRightAway(string reason)
    {
        // With one place the host alone fills the room, which gives the reason "max".
        _anna.Rooms.CreateRoom([], reason == "max" ? 1 : 2, "1");
        var roomId = Find(_ben, _anna);
        if (reason == "running")
            _anna.Rooms.StartRoom();
        // A host that is not pumped does not answer the request to join.
        if (reason == "timeout")
            Pumps.Remove(_anna.Pump);
        _ben.Rooms.Join(roomId, "1");
        // Waits until ben has begun to join, when he is no longer his own master, or until the
        // refusal is already there. The clock may jump only after the request has been made.
        Until(() => !_ben.Rooms.IsMaster() || !_ben.Heard.IsEmpty);
        // Makes the request overdue at once. The clock is put back below, because ben goes on to
        // host a room with the same service.
        if (reason == "timeout")
            _ben.Rooms.proxy!.LocalTimestamp = () => long.MaxValue;
        Until(() => _ben.Heard.Contains($"refused: {reason}"));
        _ben.Rooms.proxy!.LocalTimestamp = Utility.UnixMilliseconds;
        Until(() => _anna.Host.Peers.Count == 0);

        Pumps.Add(_anna.Pump);
        _anna.Rooms.Leave();
        // The roles are changed now: whoever was refused must be able to host, and the former host
        // to join him.
        _ben.Rooms.CreateRoom([], 2, "1");
        Join(_anna, _ben);
        _ben.Rooms.StartRoom();
        Until(_anna.Rooms.IsRunning);
    }

    [Theory]
    [InlineData("kick", "kicked")]
    [InlineData("disband", "disbanded")]
    [InlineData("leave", "disbanded")]
    [InlineData("vanish", "refused: master_loss")]
    public void AMemberIsFreeAgainWhenItsMaster(string does, string heard)
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        switch (does)
        {
            case "kick":
                _anna.Rooms.Kick("ben");
                Until(() => _anna.Heard.Contains("ben leaves"));
                break;
            case "disband":
                _anna.Rooms.Disband();
                break;
            case "leave":
                _anna.Rooms.Leave();
                break;
            default:
                _anna.Host.Close();
                // Nobody says farewell here, so ben notices by silence alone. With no patience
                // left he does so at once.
                _ben.Host.UdpListener!.SocketTimeout = TimeSpan.Zero;
                break;
        }
        Until(() => _ben.Heard.Contains(heard));
        // Without a room a device counts as its own master, which is the state in which it can
        // host or join again.
        Assert.Equal((null, true), (_ben.Rooms.CurrentRoom, _ben.Rooms.IsMaster()));

        var carl = Own(new LanPeer("carl"));
        carl.Rooms.CreateRoom([], 2, "1");
        Pumps.Add(carl.Pump);
        _anna.Host.Close();
        _ben.Host.UdpListener!.RemoveSocket(new(IPAddress.Loopback, 0));
        Find(_ben, carl);
    }

    [Fact]
    public void ARoomPlaysAgainAndALateMemberGetsTheFramesOfItsOwnMatch()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        // The second match is the short one: if frames of the first were kept, the answer to its
        // request would have more than 0, 1 and 2.
        foreach (var frames in (int[])[700, 3])
        {
            _ben.Heard.Clear();
            _anna.Heard.Clear();
            _ben.Rooms.Ready();
            Until(() => _anna.Heard.Contains("ben ready True"));
            _anna.Rooms.StartRoom();
            Until(_ben.Rooms.IsRunning);
            // As if the member had still been loading.
            for (var frame = 0; frame < frames; frame++)
                _anna.Rooms.SendFrame(frame, [1]);
            Until(() => _ben.Frames.Count == frames);
            _ben.Frames.Clear();

            // A flood of requests gets one answer.
            for (var request = 0; request < 20; request++)
                _ben.Rooms.RequestFrameSync(0);
            // Sent after the requests on the same link, so when it comes back the host has dealt
            // with all twenty of them. A second answer would then show as frames that come twice.
            _ben.Rooms.SendChat("done");
            Until(() => _ben.Frames.Count >= frames && _ben.Heard.Contains("ben says done"));
            Assert.Equal(Enumerable.Range(0, frames), _ben.Frames);
            _ben.Frames.Clear();
            _anna.Rooms.EndRoom();
            // The guest has to see the end before the next round, or its IsRunning would still be
            // true from this match.
            Until(() => !_ben.Rooms.IsRunning());
            Assert.Contains("end", _anna.Heard);
        }
    }

    [Fact]
    public void OnlyAMemberGetsItsSeatInARunningMatchBack()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        // The seat arrives as a message of its own after the admission.
        Until(() => _ben.Rooms.OwnSeat is not null);
        // Kept outside the device, as a game that starts again after a crash would need them.
        var (room, seat) = (_ben.Rooms.CurrentRoom!, _ben.Rooms.OwnSeat!);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        for (var frame = 0; frame < 700; frame++)
            _anna.Rooms.SendFrame(frame, [1]);
        // His game has crashed, and says no farewell.
        _ben.Host.UdpListener!.Close();
        Until(() => _anna.Heard.Contains("ben's line is broken"));

        // Has ben's name but not the secret of his seat. His question is answered with 0 seconds,
        // his return with seat_gone, and no frame reaches him.
        var stranger = Own(new LanPeer("ben"));
        Pumps.Add(stranger.Pump);
        Assert.Equal(0, SecondsLeft(stranger, seat with { Secret = new byte[seat.Secret.Length] }));
        stranger.Rooms.ReturnTo(room, "ben", seat with { Secret = [] });
        stranger.Rooms.Rejoin();
        Until(() => stranger.Heard.Contains("refused: seat_gone"));
        Assert.Empty(stranger.Frames);
        stranger.Host.Close();

        var again = Own(new LanPeer("ben"));
        Pumps.Add(again.Pump);
        // Asks until the host counts the seat as waiting. Less than 60 shows that its time is
        // running.
        Until(() => SecondsLeft(again, seat) is > 0 and < 60);
        again.Rooms.ReturnTo(room, "ben", seat);
        again.Rooms.Rejoin();
        // The device is new and has no frames, so it needs the whole match so far. The next frame,
        // number 700, must then follow as the 701st without a gap.
        Until(() => again.Frames.Count == 700 && _anna.Heard.Contains("ben's line works"));
        _anna.Rooms.SendFrame(700, [1]);
        Until(() => again.Frames.Count == 701);
        Assert.Equal(Enumerable.Range(0, 701), again.Frames);

        again.Host.Close();
        Until(() => _anna.Heard.Count(line => line == "ben's line is broken") == 2);
        // A broken line keeps the seat. The news that ben leaves comes when the seat is given up,
        // below.
        Assert.DoesNotContain("ben leaves", _anna.Heard);
        var menu = Own(new LanPeer("ben"));
        Pumps.Add(menu.Pump);
        SecondsLeft(menu, seat);
        menu.Rooms.GiveUpSeat(seat, "ben");
        Until(() => _anna.Heard.Contains("ben leaves"));
        Assert.Equal(0, SecondsLeft(menu, seat));
    }

    /// <summary>All of them together would fill the line that the battle needs.</summary>
    [Fact]
    public void WhoeverComesBackAgainAndAgainIsSentTheMatchOnTheLatestLinkOnly()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        Until(() => _ben.Rooms.OwnSeat is not null);
        // The genuine secret, so that the host takes each of the two callers for ben.
        var seat = new RoomMessage(_ben.Rooms.OwnSeat!.Secret, false, "ben", (byte)SeatSubType.Return);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        for (var frame = 0; frame < 700; frame++)
            _anna.Rooms.SendFrame(frame, [1]);

        using var former = Return("127.0.0.2");
        using var latest = Return("127.0.0.3");
        // Counts and throws away what has come so far, so that the next count begins at zero.
        former.CountDatagrams();
        // What nobody confirms is sent again twice a second.
        var sent = 0;
        // The callers confirm nothing, so the host repeats itself on a link that is still in use.
        // More than five datagrams on the latest link, with none on the former, show that the
        // former gets no repeats.
        Until(() => (sent += latest.CountDatagrams()) > 5);
        Assert.Equal(0, former.CountDatagrams());

        Caller Return(string address)
        {
            // Room messages travel under 0x40 plus their RoomType. Other tests write the sum out,
            // such as 0x41 for a join.
            var request = new Frame(0x40 + (int)RoomType.Seat, Wire.Encode(seat));
            var caller = new Caller(new(IPAddress.Parse(address), 0), _anna.Address.RemoteEndPoint, request);
            // Goes on when no link to another address is left, so the former one has been given
            // up.
            Until(() => _anna.Host.Peers.Cast<UdpSocket>().All(link => link.RemoteEndPoint.Equals(caller.Address)));
            return caller;
        }
    }

    [Fact]
    public void AGuestDropsASeatThatCouldNotBeTakenBack()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        Until(() => _ben.Rooms.OwnSeat is not null);
        var seat = _ben.Rooms.OwnSeat;
        var link = _anna.Host.Peers.Single();
        // The first grant fails because of its number, 70,000, and the second because it has no
        // secret. Neither may replace the seat that ben already has.
        object?[][] grants =
        [
            [70_000, new byte[16]],
            [8081, null],
        ];
        foreach (var grant in grants)
            _anna.Rooms.proxy!.SendToConn((byte)RoomType.Seat, link, RoomMessage.Of(grant, "ben"));
        UntilLogged("not a valid SeatGrant");
        UntilLogged("a seat came without its secret");
        Assert.Equal(seat, _ben.Rooms.OwnSeat);
    }

    /// <summary>A link to one of them is left after its room.</summary>
    [Fact]
    public void TwoHostsOnOneComputerAreTwoRooms()
    {
        var carl = Own(new LanPeer("carl"));
        Pumps.Add(carl.Pump);
        _anna.Rooms.CreateRoom([], 2, "1");
        carl.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        _ben.Rooms.Leave();
        Until(() => _anna.Heard.Contains("ben leaves"));
        Find(_ben, _anna);
        // Both hosts share one IP address, so a list that kept one room for each address would
        // lose one of them here.
        Find(_ben, carl);
        Assert.Equal(2, _ben.Rooms.GetAllDiscoveredRooms().Count);
        Join(_ben, carl);
    }

    [Fact]
    public void TheRoomOfADeviceThatHasVanishedLeavesTheList()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Find(_ben, _anna);
        // Closes without a farewell. The room can leave the list only because searches stay
        // unanswered, so the loop keeps asking.
        _anna.Host.UdpListener!.Close();
        Until(() =>
        {
            _ben.Rooms.RequestAllRooms();
            return _ben.Rooms.GetAllDiscoveredRooms().Count == 0;
        });
    }

    [Fact]
    public void AHostBelievesAMemberOnlyWhatMembersMaySayUnderTheirOwnName()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        _anna.Heard.Clear();
        var link = _ben.Host.Peers.Single();
        (RoomType Kind, DataPacket Packet)[] forged =
        [
            (RoomType.Create, new RoomMessage("no".GetBytes(), false, "ben")),
            (RoomType.Join, new RoomMessage(null, false, "twin")),
            (RoomType.JoinResponse, new RoomMessage(null, true, "ben")),
            (RoomType.Exit, new RoomMessage(null, false, "ben", (byte)ExitSubType.Kick)),
            (RoomType.Exit, new RoomMessage(null, false, "carl", (byte)ExitSubType.Leave)),
            (RoomType.Control, new RoomMessage(null, false, "ben", (byte)ControlSubType.End)),
            (RoomType.Change, new RoomMessage(null, false, "ben", (byte)ChangeSubType.MasterSwitch)),
            (RoomType.Change, new RoomMessage(Wire.Encode("I give up"), false, "anna", (byte)ChangeSubType.Chat)),
            (RoomType.Frame, new FrameData(0, [1])),
        ];
        foreach (var (kind, packet) in forged)
            _ben.Rooms.proxy!.SendToConn((byte)kind, link, packet);
        // The one honest message, sent last on the same link. When it is heard, the forged ones
        // have been dealt with.
        _ben.Rooms.Ready();
        Until(() => !_anna.Heard.IsEmpty);

        Assert.Equal(["ben ready True"], _anna.Heard);
        Assert.Equal(forged.Length, Log.Texts.Count(line => line.Contains("is refused")));
        // Still two members, anna still the master, and -1 because no frame was accepted.
        Assert.Equal(
            (2, true, -1),
            (_anna.Rooms.CurrentRoom!.clients, _anna.Rooms.LocalClient.isMaster, _anna.Rooms.lastReceivedFrame)
        );
    }

    [Fact]
    public void AMatchHearsWhoHasLeftWhileItWasLoaded()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        // No listener is bound while a match loads. The host has to remember who leaves in the
        // meantime and tell it when the listener comes.
        _anna.Rooms.BindRoomRuntimeListener(null);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        _ben.Rooms.Leave();
        Until(() => _anna.Rooms.CurrentRoom!.clients == 1);
        _anna.Rooms.BindRoomRuntimeListener(_anna);
        Until(() => _anna.Leavers.Contains("ben"));
    }

    /// <summary>A ranked match may follow, in which both play again.</summary>
    [Fact]
    public void AMatchHearsOfNobodyWhoHasLeftTheRoomBefore()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        _anna.Rooms.BindRoomRuntimeListener(null);
        // Raised by hand while nobody listens, so that there is a leaver to remember. Setting up
        // the next match must forget him, although the listener is bound afterwards.
        _anna.Events.OnLeave(_anna.Rooms.GetAllClient().Single(), (byte)ExitSubType.Leave);
        _anna.Rooms.SetMatchRoom("ranked", "anna");
        _anna.Rooms.BindRoomRuntimeListener(_anna);
        Assert.Empty(_anna.Leavers);
    }

    /// <summary>Whoever forges a sender's address does not get the answer.</summary>
    [Fact]
    public void HandshakesInAMembersNameNeitherEndItsMatchNorKeepOthersOut()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        // Twice as many as there are places for links, so the forged ones would push ben out if
        // they counted as links.
        Forge(2 * UdpServer.MostPeers);
        _anna.Rooms.SendFrame(0, [1]);
        Until(() => !_ben.Frames.IsEmpty);
        Assert.Single(_anna.Host.Peers);

        _anna.Rooms.EndRoom();
        _ben.Rooms.Leave();
        // With ben gone, the second flood meets a host without his link. Carl must still find a
        // place.
        _ben.Host.Close();
        Forge(2 * UdpServer.MostPeers);
        var carl = Own(new LanPeer("carl"));
        Pumps.Add(carl.Pump);
        Join(carl, _anna);

        void Forge(int handshakes)
        {
            using var socket = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
            // The counter is a byte and goes into the datagram as the number of the conversation.
            // The loop ends as long as twice MostPeers stays below 255.
            for (byte number = 1; number <= handshakes; number++)
            {
                // Comes from ben's IP address but from another port. The second message claims to
                // have had an answer, though none has been read.
                socket.Send([.. UdpServer.ConnectMessage, number, 0, 0, 0], _anna.Address.RemoteEndPoint);
                socket.Send([.. UdpServer.AuthMessage], _anna.Address.RemoteEndPoint);
            }
            AwaitAnswer();
        }
    }

    /// <summary>Anna answers a stranger's call, and has read everything that came before it.</summary>
    private void AwaitAnswer()
    {
        // Has an address of its own, so that it is not counted with the callers of a flood.
        using var stranger = new UdpClient(new IPEndPoint(IPAddress.Parse("127.0.0.9"), 0));
        stranger.Send([.. UdpServer.ConnectMessage, 1, 0, 0, 0], _anna.Address.RemoteEndPoint);
        Until(() => stranger.Available > 0);
    }

    [Fact]
    public void AMemberCannotKeepItsHostsGameBusyWithNews()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        // A thousand changes in all. The host may tell its game of 100 at most, and the guest's
        // leaving must still get through after them.
        for (var news = 0; news < 500; news++)
        {
            _ben.Rooms.Ready();
            _ben.Rooms.Cancel();
        }
        _ben.Rooms.Leave();
        Until(() => _anna.Heard.Contains("ben leaves"));
        Assert.InRange(_anna.Heard.Count(line => line.Contains("ready")), 1, 100);
    }

    [Fact]
    public void AMatchBeginsWithTheFirstAnswerHoweverSoonItComes()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        // No later ping helps.
        var now = _anna.Host.LocalTimestamp();
        // Both clocks stand still, so the second that Pump waits between two pings does not pass
        // again. The match has to begin with the first answer or not at all.
        _anna.Host.LocalTimestamp = _ben.Host.LocalTimestamp = () => now;
        // Ten matches, because an answer that comes too early is a matter of chance.
        for (var match = 0; match < 10; match++)
        {
            _anna.Rooms.StartRoom();
            Until(_ben.Rooms.IsRunning);
            _anna.Rooms.EndRoom();
            Until(() => !_ben.Rooms.IsRunning());
        }
    }

    /// <summary>
    /// He would not hear of the start, and she would win against nobody. Whoever joins while she waits would be drawn into the
    /// battle without having been ready. That he does not answer is only said while he is there.
    /// </summary>
    [Theory]
    [InlineData("stays")]
    [InlineData("is given up")]
    [InlineData("is sent away")]
    public void NoMatchBeginsWithoutAMemberWhoDoesNotAnswerAndThen(string what)
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        // Ben vanishes without a word, so the host still counts him as a member when she starts.
        _ben.Host.UdpListener!.Close();
        // His last words may still wait at her socket, and would count as an answer.
        Thread.Sleep(300);
        _anna.Rooms.StartRoom();
        using var carl = Ask("carl", "127.0.1.1");
        Until(() => _anna.Host.Peers.Count == 2);
        // Carl's request came before this call, so she has read it while she was still waiting for
        // ben.
        AwaitAnswer();
        var patience = _anna.Host.UdpListener!.SocketTimeout;
        // Without patience ben's silent link ends at once, and he leaves the room. The old value
        // is put back below, or dan's link would end just as fast.
        if (what == "is given up")
            _anna.Host.UdpListener!.SocketTimeout = TimeSpan.Zero;
        if (what == "is sent away")
            _anna.Rooms.Kick("ben");
        var news = what == "stays" ? "refused: guest_silent" : "ben leaves";
        // A match that begins ends the wait as well, so a wrong start fails at an assertion and
        // not at a timeout.
        Until(() => _anna.Heard.Contains(news) || _anna.Rooms.IsRunning());
        Assert.DoesNotContain("carl joins", _anna.Heard);

        _anna.Host.UdpListener!.SocketTimeout = patience;
        // Once the waiting is over, by whichever way, the room must take guests again.
        using var dan = Ask("dan", "127.0.1.2");
        Until(() => _anna.Heard.Contains("dan joins"));
        Assert.False(_anna.Rooms.IsRunning());
        Assert.Equal(what == "stays", _anna.Heard.Contains("refused: guest_silent"));

        Caller Ask(string name, string address) =>
            new(
                new(IPAddress.Parse(address), 0),
                _anna.Address.RemoteEndPoint,
                new Frame(0x41, Wire.Encode(new RoomMessage(null, false, name)))
            );
    }

    /// <summary>Each record has a seed and the loadouts of all, so the match would be out of sync from its first frame.</summary>
    [Fact]
    public void AHostWhoseGuestChangesSomethingAtTheStartBeginsWithTheRoomThatHerGuestsHave()
    {
        _anna.Rooms.CreateRoom([1], 2, "1");
        Join(_ben, _anna);
        var begun = new ConcurrentDictionary<LanPeer, byte>();
        // Added before the handlers that note the record, so it runs first, in the middle of the
        // start. Both devices must still begin with record 1 and not with 2.
        _anna.Events.OnStartRoomEvent += _ => _anna.Rooms.ChangeRoom([2]);
        foreach (var peer in (LanPeer[])[_anna, _ben])
            peer.Events.OnStartRoomEvent += room => begun[peer] = room.data!.Single();
        _anna.Rooms.StartRoom();
        Until(() => begun.Count == 2);
        Assert.Equal((1, 1), (begun[_anna], begun[_ben]));
    }

    /// <summary>Its game answers some of it with more, and that would pile up in front of the link.</summary>
    [Fact]
    public void AMemberCannotSpeakToTheHostsGameWithoutEnd()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        // Some words must get through, at least 200, but not all 5,000. The leaving comes after
        // them on the same link and marks the end.
        for (var words = 0; words < 5_000; words++)
            _ben.Rooms.SendToMaster(new byte[7]);
        _ben.Rooms.Leave();
        Until(() => _anna.Heard.Contains("ben leaves"));
        Assert.InRange(_anna.Heard.Count(line => line == "7 bytes"), 200, 4_999);
    }

    /// <summary>Whoever hangs up gets a new link at once.</summary>
    [Theory]
    [InlineData("joins", 100)]
    [InlineData("ready True", 300)]
    [InlineData("7 bytes", 2_000)]
    public void ADeviceThatCallsAgainAndAgainCannotKeepTheHostsGameBusy(string news, int sent)
    {
        // The same address calls ten times, each time with a new link. A limit that began anew
        // with the link would let nearly everything through.
        const int Calls = 10;
        _anna.Rooms.CreateRoom([], 3, "1");
        for (var call = 0; call < Calls; call++)
        {
            var eve = $"eve {call}";
            var join = Frame(RoomType.Join, new(null, false, eve));
            var leave = Frame(RoomType.Exit, new(null, false, eve));
            Frame[] words = news switch
            {
                "joins" => [leave, join],
                "ready True" => [Frame(RoomType.Control, new(null, true, eve))],
                _ => [Frame(RoomType.Process, RoomMessage.Of(new byte[7], eve))],
            };
            // Divides the words among the calls. For "joins" that is 100 / 10 = 10 pairs of
            // leaving and joining in each call, and at most 50 joins may be heard in all.
            var said = Enumerable.Repeat(words, sent / Calls).SelectMany(frames => frames);
            using var caller = new Caller(
                new(IPAddress.Parse("127.0.1.1"), 0),
                _anna.Address.RemoteEndPoint,
                [join, .. said]
            );
            Until(() => _anna.Host.Peers.Count == 1);
            // Closes the link from the caller's side. The next call must wait until it is gone, or
            // it would not get a new one.
            caller.Say([new Frame((int)P2PType.Close, [])]);
            Until(() => _anna.Host.Peers.Count == 0);
        }
        Assert.InRange(_anna.Heard.Count(line => line.EndsWith(news)), 10, sent / 2);
        // The limit concerns the caller alone: ben comes from another address and is let in.
        Join(_ben, _anna);

        static Frame Frame(RoomType kind, RoomMessage message) => new(0x40 + (int)kind, Wire.Encode(message));
    }

    /// <summary>It has some KB on the line. The game's own frames would wait until it is read.</summary>
    [Theory]
    [InlineData(0x40 + (int)RoomType.Discovery)]
    [InlineData((int)P2PType.Ping)]
    public void AHugeMessageOfAStrangerIsNotRead(int code)
    {
        using var log = PlatformLog.Capture();
        // A million equal bytes pack into a small frame, so the length on the line does not give
        // it away. The host has to look at the unpacked size before it unpacks.
        var search = Wire.Encode(new RoomMessage(new byte[1_000_000], false, ""));
        using var eve = new Caller(
            new(IPAddress.Parse("127.0.1.1"), 0),
            _anna.Address.RemoteEndPoint,
            new Frame(code, search)
        );
        Until(() => log.Texts.Any(line => line.Contains("more than")));
    }

    [Fact]
    public void WhoeverSharesNoRoomWithAHostCannotFillItsMemory()
    {
        using var log = PlatformLog.Capture();
        var noise = new byte[100_000];
        // Random bytes do not shrink, so here the frame is long on the line itself.
        Random.Shared.NextBytes(noise);
        using var eve = new Caller(
            new(IPAddress.Parse("127.0.1.1"), 0),
            _anna.Address.RemoteEndPoint,
            new Frame(0x40 + (int)RoomType.Discovery, noise)
        );
        Until(() => log.Texts.Any(line => line.Contains("is longer than")));
    }

    /// <summary>The game reads the whole list of rooms anew each time, which would stop a battle.</summary>
    [Fact]
    public void ADeviceThatListsARoomAndHangsUpIsNoNewsToWhoeverIsInARoom()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        var lists = 0;
        // Interlocked, since the event can come from another thread than the test's.
        _anna.Events.OnGetRoomAllEvent += _ => Interlocked.Increment(ref lists);
        var notice = RoomMessage.Of(new RoomInfo(2, "1", []) { identity = "eve's" }, "eve");
        notice.subType = (byte)DiscoverySubType.Notice;
        using var eve = new Caller(
            new(IPAddress.Parse("127.0.1.1"), 0),
            _anna.Address.RemoteEndPoint,
            new Frame(0x40 + (int)RoomType.Discovery, Wire.Encode(notice))
        );
        // The link has to be open before the caller closes it. Its closing takes the listed room
        // away too, which would be a second reason to report.
        Until(() => _anna.Host.Peers.Count == 1);
        eve.Say([new Frame((int)P2PType.Close, [])]);
        Until(() => _anna.Host.Peers.Count == 0);
        Assert.Equal(0, lists);
    }

    /// <summary>One computer can have many addresses, and each gets a link.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ManyAddressesThatOnlyHoldALinkKeepNobodyOut(bool wereMembers)
    {
        // On a slow machine the first of them must not end before the last one has come.
        _anna.Host.UdpListener!.SocketTimeout = TimeSpan.FromHours(1);
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        for (var number = 1; number <= UdpServer.MostPeers; number++)
        {
            var message = new RoomMessage(null, false, $"guest {number}");
            // Joins with 0x41 and leaves with 0x43, so the link stays behind without a member.
            Frame[] visit = [new(0x41, Wire.Encode(message)), new(0x43, Wire.Encode(message))];
            Own(
                new Caller(
                    new(IPAddress.Parse($"127.0.1.{number}"), 0),
                    _anna.Address.RemoteEndPoint,
                    wereMembers ? visit : []
                )
            );
            // One after the other, because the room has three places, of which anna and ben hold
            // two.
            Until(() => !wereMembers || _anna.Heard.Contains($"guest {number} leaves"));
        }
        // With ben's link there was one more than MostPeers, so one link has already given way.
        Until(() => _anna.Host.Peers.Count == UdpServer.MostPeers);

        using var carl = new Caller(new(IPAddress.Parse("127.0.2.1"), 0), _anna.Address.RemoteEndPoint);
        Until(() => _anna.Host.Peers.OfType<UdpSocket>().Any(link => link.RemoteEndPoint.Equals(carl.Address)));
        // Ben is a member, so his link must not be among those that gave way to the newcomers.
        _ben.Rooms.Ready();
        Until(() => _anna.Heard.Contains("ben ready True"));
    }

    [Fact]
    public void AFloodOfCallsFromOneAddressPushesNobodyElseOut()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        using var eve = new UdpClient(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
        // The flood runs after carl has had his answer and before his first word, the moment at
        // which the host knows him as a caller without a link.
        using var carl = new Caller(new(IPAddress.Parse("127.0.0.3"), 0), _anna.Address.RemoteEndPoint, Flood);
        Until(() => _anna.Host.Peers.OfType<UdpSocket>().Any(link => link.RemoteEndPoint.Equals(carl.Address)));

        void Flood()
        {
            // More calls than wait at once, and fewer than a busy machine keeps unread.
            for (var call = 0; call < 200; call++)
                eve.Send([.. UdpServer.ConnectMessage, .. BitConverter.GetBytes(call)], _anna.Address.RemoteEndPoint);
            AwaitAnswer();
        }
    }

    /// <summary>One computer can have or forge many addresses. The battle would stop again and again for the garbage collector.</summary>
    [Fact]
    public void AFloodOfCallsFromManyAddressesLeavesLittleGarbage()
    {
        const int Calls = 1000;
        // The first flood fills caches and compiles the code, and is not measured.
        Flood();
        var before = GC.GetTotalAllocatedBytes();
        Flood();
        // Counts the whole process, so the test's own sockets are included in the 20,000 bytes for
        // each call.
        Assert.InRange((GC.GetTotalAllocatedBytes() - before) / Calls, 0, 20_000);

        void Flood()
        {
            for (var call = 0; call < Calls; call++)
            {
                using var eve = new Socket(SocketType.Dgram, System.Net.Sockets.ProtocolType.Udp);
                // A different address for each call: number 999 comes from 127.3.3.249.
                eve.Bind(new IPEndPoint(IPAddress.Parse($"127.3.{call / 250}.{call % 250}"), 0));
                eve.SendTo([.. UdpServer.ConnectMessage, .. BitConverter.GetBytes(call)], _anna.Address.RemoteEndPoint);
            }
            AwaitAnswer();
        }
    }

    /// <summary>A datagram that was recorded on its way is as good as a new one, but for the port that it comes from.</summary>
    [Fact]
    public void ADatagramFromAnotherPortDoesNotDrawALinkThere()
    {
        using var eve = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        using var caller = new Caller(new(IPAddress.Loopback, 0), _anna.Address.RemoteEndPoint);
        Until(() => _anna.Host.Peers.Count == 1);
        var link = (UdpSocket)_anna.Host.Peers.Single();
        // A genuine datagram of the link, repeated from another port. It is valid for KCP, so its
        // content gives the host no reason to refuse it.
        eve.Send(caller.LastWord, caller.Host);
        // There is nothing to wait for when nothing should happen, so the host gets a fixed time
        // to do it wrong.
        Thread.Sleep(300);
        Assert.Equal(caller.Address, link.RemoteEndPoint);
    }

    /// <summary>While both sides load a battle, nobody speaks. Each answers a call in the other's name, as to a new device.</summary>
    [Theory]
    [InlineData("ben")]
    [InlineData("anna")]
    public void ACallInTheNameOfASilentDeviceLeavesItsLink(string forged)
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        var links = (_anna.Host.Peers.Single(), _ben.Host.Peers.Single());
        // Longer than a link counts as lively without a word, so the forged call arrives when the
        // link looks abandoned.
        Thread.Sleep(UdpServer.LivelyFor + 200);
        var (caller, called) = forged == "ben" ? (_ben, _anna) : (_anna, _ben);
        // Sent from the device's own socket and beside the link, so the address is right and the
        // call looks like that of a new device.
        caller.Host.UdpListener!.Direct(called.Address, UdpServer.AuthMessage);
        Thread.Sleep(300);

        _ben.Rooms.Ready();
        Until(() => _anna.Heard.Contains("ben ready True"));
        // The same link objects as before: a link that was replaced unnoticed would fail here.
        Assert.Equal(links, (_anna.Host.Peers.Single(), _ben.Host.Peers.Single()));
    }

    /// <summary>A program that forges one's address could give the other another link for it.</summary>
    [Theory]
    [InlineData("ben")]
    [InlineData("anna")]
    public void BothKeepTheirLinkWhileTheBattleLoads(string forged)
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        var called = forged == "ben" ? _anna : _ben;
        var link = called.Host.Peers.Single();
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        // Nobody is pumped any more, so no pings keep the links lively, as while a battle loads.
        Pumps.Clear();
        Thread.Sleep(UdpServer.LivelyFor + 200);
        // The stranger has the IP address of the other device but another port. He may get a link,
        // but not in place of the old one.
        using var eve = new Caller(new(IPAddress.Loopback, 0), called.Address.RemoteEndPoint);
        Until(() => called.Host.Peers.OfType<UdpSocket>().Any(other => other.RemoteEndPoint.Equals(eve.Address)));
        Assert.Contains(link, called.Host.Peers);
    }

    /// <summary>It would use up what the member may say, and his orders would be refused.</summary>
    [Fact]
    public void ALinkInAMembersNameDoesNotSilenceHim()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        var word = new Frame(0x46, Wire.Encode(RoomMessage.Of(new byte[7], "ben")));
        var join = new Frame(0x41, Wire.Encode(new RoomMessage(null, false, "eve")));
        var seat = new Frame(0x4a, Wire.Encode(new RoomMessage(new byte[16], false, "ben", (byte)SeatSubType.Return)));
        // All three kinds come from ben's IP address, and two of them in his name. If the host
        // counted by name or address, nothing would be left for him.
        using var eve = new Caller(
            new(IPAddress.Loopback, 0),
            _anna.Address.RemoteEndPoint,
            [.. Enumerable.Repeat(word, 1000), .. Enumerable.Repeat(join, 100), .. Enumerable.Repeat(seat, 100)]
        );
        // Two links show that the words have been taken in, and the closing afterwards comes
        // behind them.
        Until(() => _anna.Host.Peers.Count == 2);
        eve.Say([new Frame((int)P2PType.Close, [])]);
        Until(() => _anna.Host.Peers.Count == 1);
        // Five bytes, so that they cannot be mistaken for the seven of the forged words.
        _ben.Rooms.SendToMaster(new byte[5]);
        _ben.Rooms.SendChat("I am here");
        Until(() => _anna.Heard.Contains("5 bytes") && _anna.Heard.Contains("ben says I am here"));
    }

    /// <summary>A host proves from its new address that it knows the secret of the guest's seat.</summary>
    [Fact]
    public void WhoeverRepeatsTheCallOfAHostFromAnotherAddressDoesNotTakeItsGuest()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        Until(() => _ben.Rooms.OwnSeat is not null);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        var proof = HMACSHA256.HashData(_ben.Rooms.OwnSeat!.Secret, IPAddress.Loopback.GetAddressBytes());
        using var eve = new Caller(
            new(IPAddress.Parse("127.0.1.1"), 0),
            _ben.Address.RemoteEndPoint,
            new Frame(0x4a, Wire.Encode(new RoomMessage(proof, false, "ben", (byte)SeatSubType.HostMoved)))
        );
        Until(() => _ben.Host.Peers.OfType<UdpSocket>().Any(link => link.RemoteEndPoint.Equals(eve.Address)));
        Thread.Sleep(300);
        // Ben still gets anna's frames, so his link to her has not been exchanged.
        _anna.Rooms.SendFrame(0, [1]);
        Until(() => _ben.Frames.Contains(0));
        Assert.Equal("127.0.0.1", _ben.Rooms.OwnSeat.Host);
    }

    [Fact]
    public void AMemberThatAsksAfterEachFrameSeldomGetsTheWholeMatch()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        for (var frame = 0; frame < 100; frame++)
        {
            _anna.Rooms.SendFrame(frame, [1]);
            Until(() => _ben.Frames.Contains(frame));
            // Asks for everything from frame 0 each time. Answering each request in full would
            // send about 1 + 2 + ... + 100 = 5,050 frames on top of the 100.
            _ben.Rooms.RequestFrameSync(0);
        }
        _ben.Rooms.SendChat("done");
        Until(() => _ben.Heard.Contains("ben says done"));
        Assert.InRange(_ben.Frames.Count, 100, 200);
    }

    [Fact]
    public void AMemberWhoReturnsAgainAndAgainSeldomGetsAnAnswer()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        Until(() => _ben.Rooms.OwnSeat is not null);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        for (var frame = 0; frame < 100; frame++)
            _anna.Rooms.SendFrame(frame, [1]);
        Until(() => _ben.Frames.Count == 100);

        var proof = new RoomMessage(_ben.Rooms.OwnSeat!.Secret, false, "ben", (byte)SeatSubType.Return);
        // The proof is genuine and comes over ben's own link, so the host cannot refuse it as
        // forged. It can merely answer seldom.
        for (var request = 0; request < 200; request++)
            _ben.Rooms.proxy!.SendToConn((byte)RoomType.Seat, _ben.Host.Peers.Single(), proof);
        _ben.Rooms.SendToMaster(new byte[7]);
        Until(() => _anna.Heard.Contains("7 bytes"));
        // Sent after the host has read the requests. It arrives behind their answers, so the count
        // below is complete.
        _anna.Rooms.SendFrame(100, [1]);
        Until(() => _ben.Frames.Contains(100));

        // The 101 frames, and at most one repetition of the first hundred.
        Assert.InRange(_ben.Frames.Count, 101, 201);
        // Each answer tells of the whole room.
        Assert.InRange(Log.Texts.Count(line => line.Contains("an answer that nobody waits for")), 1, 100);
    }

    /// <summary>A search has some bytes, and its answer the whole room.</summary>
    [Fact]
    public void AFloodOfSearchesDoesNotFillTheHostsLine()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        using var eve = new UdpClient(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
        // Receive blocks, so without a limit an answer that never comes would hang the test.
        eve.Client.ReceiveTimeout = 30_000;
        var search = new Frame(0x47, Wire.Encode(new RoomMessage())).ToBytes();
        var answers = 0;
        for (var round = 0; round < 20; round++)
        {
            for (var number = 0; number < 100; number++)
                eve.Send(search, _anna.Address.RemoteEndPoint);
            // A connect call is answered in any case. Its answer marks the end of the round, and
            // what comes before it are answers to searches.
            eve.Send([.. UdpServer.ConnectMessage, 1, 0, 0, 0], _anna.Address.RemoteEndPoint);
            while (!Receive().SequenceEqual(UdpServer.ConnectedMessage.ToArray()))
                answers++;
        }
        // Out of 2,000 searches. At least one must be answered, or rooms would not be found at
        // all.
        Assert.InRange(answers, 1, 1500);

        byte[] Receive()
        {
            IPEndPoint? sender = null;
            return eve.Receive(ref sender);
        }
    }

    /// <summary>The host passes a record on inside its room, and a message of 1 MB ends the links of all members.</summary>
    [Fact]
    public void AHostTakesNoHugeRecordAndNoneDuringAMatch()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        _anna.Heard.Clear();
        _ben.Rooms.Change(Record(new string('a', 1_000_000)));
        // The small record follows the huge one on the same link. When it is heard alone, the huge
        // one has been dropped and the link has survived.
        _ben.Rooms.Change(Record("Ben"));
        Until(() => _anna.Heard.Contains("ben is Ben"));
        Assert.Single(_anna.Heard);

        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        _ben.Rooms.Change(Record("Anna"));
        // Comes after the record of the match, so its absence can be checked without a wait.
        _ben.Rooms.SendChat("done");
        Until(() => _anna.Heard.Contains("ben says done"));
        Assert.DoesNotContain("ben is Anna", _anna.Heard);

        static byte[] Record(string name) => RoomDataSerializer.DefaultSerialize(Json.Object().With("name", name));
    }

    [Fact]
    public void AHostCannotFillTheMemoryOfItsGuests()
    {
        const string End = "error: match_too_large";
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        _anna.Rooms.StartRoom();
        Until(_ben.Rooms.IsRunning);
        var link = _anna.Host.Peers.Single();
        var full = new byte[RoomLimits.Frame];
        // How many full frames fit into what a guest keeps of a match, where each one also costs
        // AroundAFrame.
        var most = RoomLimits.Match / (full.Length + RoomLimits.AroundAFrame);

        Tell(new byte[100_000]);
        // One byte too long, once as a frame and once inside an answer. Frame 0 is therefore
        // missing from the range that ben has at the end.
        Send(0, new byte[full.Length + 1]);
        Answer(0, new byte[full.Length + 1]);
        // The same frame more often than the limit would bear. If a repetition were counted, the
        // match would end here as too large.
        for (var again = 0; again <= most; again++)
            Answer(1, full);
        // With frame 1 these are most - 1 different frames, so the limit is nearly reached but not
        // passed.
        for (var frame = 2; frame < most; frame++)
            Send(frame, full);
        Until(() => _ben.Frames.Contains(most - 1));
        Assert.Equal(Enumerable.Range(1, most - 1), _ben.Frames.Distinct());
        Assert.DoesNotContain(End, _ben.Heard);

        // A message can have frames too.
        for (var message = 0; message < 3; message++)
            Tell(new byte[60_000]);
        Until(() => _ben.Heard.Contains(End));
        // After the end nothing more may be kept, neither as a frame nor in an answer. The error
        // itself is told once.
        Send(most, full);
        Answer(most, full);
        _anna.Rooms.SendChat("done");
        Until(() => _ben.Heard.Contains("anna says done"));
        Assert.DoesNotContain(most, _ben.Frames);
        Assert.Single(_ben.Heard, End);
        Assert.DoesNotContain("100000 bytes", _ben.Heard);

        void Tell(byte[] words) => Say(RoomType.Process, RoomMessage.Of(words, "ben"), (byte)ProcessSubType.ToMaster);

        void Send(int frame, byte[] data) =>
            _anna.Rooms.proxy!.SendToConn((byte)RoomType.Frame, link, new FrameData(frame, data));

        void Answer(int frame, byte[] data) =>
            Say(
                RoomType.Sync,
                RoomMessage.Of(new SyncFrameResponse(frame, frame, [new(frame, data)]), "ben"),
                (byte)SyncSubType.Response
            );

        void Say(RoomType kind, RoomMessage message, byte subType)
        {
            message.subType = subType;
            _anna.Rooms.proxy!.SendToConn((byte)kind, link, message);
        }
    }

    [Fact]
    public void AnnouncementsReportTheListOnlyAFewTimesAndLeaveARoomWithItsDevice()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        var roomId = Find(_ben, _anna);
        using var device = new UdpClient(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
        var reports = 0;
        var asker = Environment.CurrentManagedThreadId;
        _ben.Events.OnGetRoomAllEvent += _ =>
        {
            // The event of a question is no news.
            if (Environment.CurrentManagedThreadId != asker)
                Interlocked.Increment(ref reports);
        };

        // Announces anna's room id from another address. Join at the end still has to reach anna,
        // so this must not redirect it.
        Announce(roomId);
        for (var number = 0; number < 100; number++)
            Announce($"{number}");
        // The newest room still gets in after a hundred others of the same device, so older ones
        // make way.
        Announce("last");
        Until(() => _ben.Rooms.GetAllDiscoveredRooms().Exists(room => room.identity == "last"));

        Until(() => reports > 0);
        Assert.InRange(reports, 1, 5);
        // Anna's room and at most eight of the one device.
        Assert.InRange(_ben.Rooms.GetAllDiscoveredRooms().Count, 2, 9);
        Join(_ben, _anna);

        void Announce(string id)
        {
            var notice = RoomMessage.Of(new RoomInfo(2, "1", []) { identity = id }, "eve");
            notice.subType = (byte)DiscoverySubType.Notice;
            device.Send(new Frame(0x47, Wire.Encode(notice)).ToBytes(), _ben.Address.RemoteEndPoint);
        }
    }

    /// <summary>A stranger can send thousands a second, which would slow down the host's battle.</summary>
    [Fact]
    public void AHostInABattleReadsNoAnnouncementsAndNobodyListsARoomWithAHugeId()
    {
        using var eve = new UdpClient(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
        _anna.Rooms.CreateRoom([], 2, "1");
        _anna.Rooms.StartRoom();
        Until(_anna.Rooms.IsRunning);
        Announce("during the battle");
        // Sent behind the announcement from the same socket. When its answer comes, the host has
        // passed the announcement too.
        eve.Send(new Frame(0x47, Wire.Encode(new RoomMessage())).ToBytes(), _anna.Address.RemoteEndPoint);
        Until(() => eve.Available > 0);
        Assert.Empty(_anna.Rooms.GetAllDiscoveredRooms());

        _anna.Rooms.Leave();
        // After leaving, the host lists rooms again. The id of 2,000 characters must still be
        // missing when the short one behind it has arrived.
        Announce(new string('@', 2000));
        Announce("in the menu");
        Until(() => _anna.Rooms.GetAllDiscoveredRooms().Exists(room => room.identity == "in the menu"));
        Assert.Single(_anna.Rooms.GetAllDiscoveredRooms());

        void Announce(string id)
        {
            var notice = RoomMessage.Of(new RoomInfo(2, "1", []) { identity = id }, "eve");
            notice.subType = (byte)DiscoverySubType.Notice;
            eve.Send(new Frame(0x47, Wire.Encode(notice)).ToBytes(), _anna.Address.RemoteEndPoint);
        }
    }

    /// <summary>The page of a room seats everybody anew at each piece of news, and goes into the battle at each start.</summary>
    [Fact]
    public void AHostCannotKeepAGuestsGameBusyWithNews()
    {
        _anna.Rooms.CreateRoom([], 3, "1");
        Join(_ben, _anna);
        var link = _anna.Host.Peers.Single();
        var starts = 0;
        _ben.Events.OnStartRoomEvent += _ => starts++;
        // Far more guests than a room has places. Ben's list of members must stay within
        // RoomLimits.Places.
        for (var number = 0; number < 2000; number++)
            Tell(RoomType.Join, new(null, false, $"guest {number}"));
        for (var number = 0; number < 100; number++)
            Tell(RoomType.Change, new(new byte[50_000], false, "", (byte)ChangeSubType.Room));
        for (var number = 0; number < 500; number++)
        {
            Tell(RoomType.Control, new(null, false, "anna", (byte)ControlSubType.Start));
            Tell(RoomType.Control, new(null, false, "anna", (byte)ControlSubType.End));
        }
        // The last message on the link. When it is heard, the flood before it is over.
        _anna.Rooms.SendToClient("ben", new byte[7]);
        Until(() => _ben.Heard.Contains("7 bytes"));
        // At least one start, since an ordinary one must work, and at most a tenth of the 500.
        Assert.InRange(starts, 1, 50);
        Assert.InRange(_ben.Rooms.GetAllClient().Count, 1, RoomLimits.Places);
        Assert.InRange(_ben.Heard.Count(line => line.StartsWith("room is")), 0, 50);

        void Tell(RoomType kind, RoomMessage message) => _anna.Rooms.proxy!.SendToConn((byte)kind, link, message);
    }

    /// <summary>The page of rooms decodes all that it lists, some times a second.</summary>
    [Theory]
    [InlineData(8, 1, 50_000)]
    [InlineData(30, 8, 500)]
    public void HugeRoomsAndThoseOfManyAddressesMakeWayInTheList(int addresses, int roomsOfEach, int bytes)
    {
        const int Many = 100;
        _anna.Rooms.CreateRoom([], 2, "1");
        Find(_ben, _anna);
        // The two cases test two limits: eight rooms of 50,000 bytes exceed a sum of sizes, and 30
        // times 8 rooms of 500 bytes exceed a number of rooms.
        for (var room = 0; room < addresses * roomsOfEach; room++)
        {
            var address = IPAddress.Parse($"127.0.0.{2 + room / roomsOfEach}");
            using var socket = new UdpClient(new IPEndPoint(address, 0));
            var notice = RoomMessage.Of(new RoomInfo(2, "1", new byte[bytes]) { identity = $"{room}" }, "eve");
            notice.subType = (byte)DiscoverySubType.Notice;
            var body = Wire.Encode(notice);
            // The length as a number of exactly three bytes with seven bits each, the lowest
            // first, where 128 means that more follow. For 50,000 that is D0 86 03.
            byte[] length = [(byte)(body.Length | 128), (byte)((body.Length >> 7) | 128), (byte)(body.Length >> 14)];
            // The code is moved up by one bit, and the lowest bit stays clear: the body is not
            // compressed, so its zeros travel in full.
            socket.Send([0x47 * 2, .. length, .. body], _ben.Address.RemoteEndPoint);
            // Each new room has to appear, even if an older one goes for it.
            Until(() => Listed().Exists(listed => listed.identity == $"{room}"));
        }
        Assert.InRange(Listed().Sum(listed => listed.data!.Length), 1, RoomLimits.List);
        Assert.InRange(Listed().Count, 1, Many);

        List<RoomInfo> Listed() => _ben.Rooms.GetAllDiscoveredRooms();
    }

    [Fact]
    public void ACopyOfARoomThatIsHeardFirstGivesWayToTheRoom()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        var roomId = _anna.Rooms.CurrentRoom!.identity;
        // Has the id of anna's room but other data, and is heard first.
        var copy = RoomMessage.Of(new RoomInfo(2, "1", [1, 2, 3]) { identity = roomId }, "anna");
        copy.subType = (byte)DiscoverySubType.Notice;
        using var eve = new UdpClient(new IPEndPoint(IPAddress.Parse("127.0.0.2"), 0));
        eve.Send(new Frame(0x47, Wire.Encode(copy)).ToBytes(), _ben.Address.RemoteEndPoint);
        Until(() => _ben.Rooms.GetAllDiscoveredRooms().Count == 1);
        Find(_ben, _anna);
        // Find is content as soon as the id is listed, which the copy already fulfils. The empty
        // data show that anna's own answer has taken its place.
        Until(() => _ben.Rooms.GetAllDiscoveredRooms().Single().data is []);
        Join(_ben, _anna);
    }

    /// <summary>An id proves nothing here, and everybody who has once met ben knows his.</summary>
    [Fact]
    public void WhoeverIsSentAwayInAFriendsNameDoesNotKeepTheFriendOut()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        var join = new Frame(0x41, Wire.Encode(new RoomMessage(null, false, "ben")));
        // Joins in ben's name from another address. Sending that guest away must not close the
        // room to the address of the real ben.
        using var eve = new Caller(new(IPAddress.Parse("127.0.1.1"), 0), _anna.Address.RemoteEndPoint, join);
        Until(() => _anna.Heard.Contains("ben joins"));
        _anna.Rooms.Kick("ben");
        Join(_ben, _anna);
    }

    [Fact]
    public void APasswordIsAskedForByTheHostAndCanBeTypedAgainAtOnce()
    {
        const string Password = "448658";
        // The password is the last of the twelve items of the record.
        _anna.Rooms.CreateRoom(Wire.Encode<object?[]>(["r", .. new object?[10], Password]), 2, "1");
        var roomId = Find(_ben, _anna);
        // None, one with two digits exchanged, and the right one, without a pause between them.
        foreach (var typed in (string[])["", "448685", Password])
        {
            // The listed record must not contain the password, or everybody who searches could
            // read it.
            Assert.Equal(-1, Listed().data.AsSpan().IndexOf(Password.GetBytes()));
            _ben.Heard.Clear();
            _ben.Rooms.Password = typed;
            _ben.Rooms.Join(roomId, "1");
            Until(() => _ben.Heard.Contains(typed == Password ? "admitted" : "refused: wrong_password"));
        }
        // Whoever is admitted gets the complete record, with the password.
        Assert.Equal(_anna.Rooms.CurrentRoom!.data, _ben.Rooms.CurrentRoom!.data);
        Until(() => _anna.Heard.Count(line => line == "ben joins") == 1);

        RoomInfo Listed() => _ben.Rooms.GetAllDiscoveredRooms().Single(room => room.identity == roomId);
    }

    [Fact]
    public void WhoeverIsSentAwayCannotComeBackAtOnce()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        _anna.Rooms.Kick("ben");
        Until(() => _ben.Heard.Contains("kicked"));
        // The room can still be found, and the refusal comes with the attempt to join.
        _ben.Rooms.Join(Find(_ben, _anna), "1");
        Until(() => _ben.Heard.Contains("refused: sent_away"));
    }

    [Fact]
    public void AMemberThatDoesNotGoIsPutOut()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        // Ben no longer reacts, so he cannot follow the order to go. The host must not depend on
        // it: the news and the number of members are right as soon as Kick returns.
        Pumps.Remove(_ben.Pump);
        _anna.Rooms.Kick("ben");
        Assert.Contains("ben leaves", _anna.Heard);
        Assert.Equal(1, _anna.Rooms.CurrentRoom!.clients);
    }

    [Fact]
    public void ADatagramFromALinkedDeviceIsNoPartOfItsLink()
    {
        _anna.Rooms.CreateRoom([], 2, "1");
        Join(_ben, _anna);
        // Sent beside the link but from the same address. If the host took it for ben's own word,
        // he would leave the room.
        _ben.Host.Direct(ServiceNumber.Rooms, (byte)RoomType.Exit, _anna.Address, new RoomMessage(null, false, "ben"));
        UntilLogged("Unhandled broadcast message type: Exit");
        _ben.Rooms.Ready();
        Until(() => _anna.Heard.Contains("ben ready True"));
    }

    [Fact]
    public void APingWithoutAClockIsIgnoredInSilence()
    {
        var stranger = Own(new RecordingServer());
        stranger.Udp(0);
        Pumps.Add(stranger.Refresh);
        ProtocolConn? link = null;
        stranger.Connect(_anna.Address, opened => link = opened, Assert.Fail);
        Until(() => link is not null);

        // A clock has eight bytes, so the first two are too short. The last one is right, and when
        // its answer comes, the others before it have been read.
        foreach (var (type, length) in new[] { (P2PType.Ping, 4), (P2PType.Pong, 2), (P2PType.Ping, 8) })
            stranger.Write(MessageWriter.Get((byte)type, false, new byte[length]), ProtocolType.Speed, link!);
        Until(() => stranger.Frames.Any(frame => frame.Code == (byte)P2PType.Pong));

        Assert.Single(stranger.Frames, frame => frame.Code == (byte)P2PType.Pong);
        Assert.DoesNotContain(Log.Texts, line => line.Contains("accept error"));
    }

    /// <summary>A program asks, and never confirms an answer. Its link would be kept, since it is not silent.</summary>
    [Fact]
    public void AnswersDoNotWaitForAStrangerWithoutEnd()
    {
        // Rules out that the link ends because of silence.
        _anna.Host.UdpListener!.SocketTimeout = TimeSpan.FromHours(1);
        using var eve = new Caller(new(IPAddress.Parse("127.0.0.2"), 0), _anna.Address.RemoteEndPoint);
        Until(() => _anna.Host.Peers.Count == 1);
        // Each ping calls for an answer, and a Caller never confirms one. The answers pile up
        // until the host ends the link.
        eve.Say(Enumerable.Repeat(new Frame((int)P2PType.Ping, new byte[sizeof(long)]), 6000));
        Until(() => _anna.Host.Peers.Count == 0);
    }

    private int SecondsLeft(LanPeer asker, LocalSeat seat)
    {
        // -1 means that no answer has come yet. An answer of null ends the wait as well, and fails
        // at Value.
        int? left = -1;
        asker.Rooms.AskForSeat(seat, "ben", (seconds, _) => left = seconds);
        Until(() => left != -1);
        return left!.Value;
    }

    /// <summary>Searches again and again, as the game does: a busy machine loses datagrams.</summary>
    private string Find(LanPeer seeker, LanPeer host)
    {
        var roomId = host.Rooms.CurrentRoom!.identity!;
        var next = Stopwatch.StartNew();
        Search();
        Until(() =>
        {
            if (next.ElapsedMilliseconds > 1000)
                Search();
            return seeker.Rooms.GetAllDiscoveredRooms().Exists(room => room.identity == roomId);
        });
        return roomId;

        void Search()
        {
            next.Restart();
            // A datagram to one address in place of a broadcast, since these devices have no
            // discovery ports.
            seeker.Host.Direct(ServiceNumber.Rooms, (byte)RoomType.Discovery, host.Address, new RoomMessage());
        }
    }

    private void Join(LanPeer joiner, LanPeer host)
    {
        // An "admitted" from an earlier room would end the wait too early.
        joiner.Heard.Clear();
        joiner.Rooms.Join(Find(joiner, host), "1");
        Until(() =>
            joiner.Heard.Contains("admitted") && host.Heard.Contains($"{joiner.Rooms.LocalClient.clientId} joins")
        );
    }
}

/// <summary>A program with an address of its own that has opened a link to a device and says a few words.</summary>
internal sealed class Caller : IDisposable
{
    /// <summary>
    /// Names the KCP conversation on both sides. It is sent as one byte and three zeros, so it has
    /// to stay below 256.
    /// </summary>
    private const uint Conversation = 7;

    private readonly UdpClient _socket;
    private readonly Kcp _kcp;

    /// <param name="words">All that it says; a sign of life when there are none.</param>
    public Caller(IPEndPoint own, IPEndPoint device, params Frame[] words)
        : this(own, device, static () => { }, words) { }

    /// <param name="beforeFirstWord">What happens while it has an answer, and has not spoken yet.</param>
    public Caller(IPEndPoint own, IPEndPoint device, Action beforeFirstWord, params Frame[] words)
    {
        // Opens the link by hand: a connect call with the number of the conversation, then a
        // blocking wait for the answer, whose sender becomes the other end. Kcp can be made only
        // after that, because its first output needs Host.
        _socket = new(own);
        _socket.Send([.. UdpServer.ConnectMessage, (byte)Conversation, 0, 0, 0], device);
        IPEndPoint? host = null;
        _socket.Receive(ref host);
        Host = host;
        beforeFirstWord();
        _kcp = new(Conversation, Send, () => (uint)Environment.TickCount64);
        // A window as large as the longest message, so that everything said can leave at once
        // without waiting for confirmations, which are never read here.
        _kcp.WndSize(Kcp.MostFragments, Kcp.MostFragments);
        _kcp.NoDelay(noDelay: true, interval: 10, fastResend: 0, ignoreCongestion: true);
        // A device that has not spoken may have no link yet, so an empty list is replaced by a
        // Pong with eight bytes.
        Say(words.DefaultIfEmpty(new Frame((int)P2PType.Pong, new byte[sizeof(long)])));
    }

    public IPEndPoint Address => (IPEndPoint)_socket.Client.LocalEndPoint!;

    /// <summary>The other end of the link.</summary>
    public IPEndPoint Host { get; }
    /// <summary>
    /// The last raw datagram, kept so that a test can repeat it from elsewhere.
    /// </summary>
    public byte[] LastWord { get; private set; } = [];

    public void Say(IEnumerable<Frame> words)
    {
        // Joins the frames into one KCP message, so they arrive together and in order.
        _kcp.Send([.. words.SelectMany(word => word.ToBytes())]);
        _kcp.Flush();
    }

    /// <summary>How many have come since the last question.</summary>
    public int CountDatagrams()
    {
        // The datagrams are read and thrown away. Kcp never sees them, so the other side goes on
        // without confirmation.
        var count = 0;
        for (IPEndPoint? sender = null; _socket.Available > 0; count++)
            _socket.Receive(ref sender);
        return count;
    }

    public void Dispose() => _socket.Dispose();

    private void Send(ReadOnlySpan<byte> datagram)
    {
        // Copied, since the span is valid only during the call.
        LastWord = datagram.ToArray();
        _socket.Send(datagram, Host);
    }
}

/// <summary>A local-network host with its room service, on a free port and without discovery ports.</summary>
internal sealed class LanPeer : IDisposable, RoomRuntimeListener
{
    public LanPeer(string id)
    {
        // Events and Rooms need each other. The function looks Rooms up later, when it has been
        // set.
        Events = new(() => Rooms!);
        Peer.Listen(Events, Heard);
        Rooms = new(Events, NetworkStack.Own);
        Rooms.Init(id, null);
        // Port 0 lets the system choose a free one, so the address can be made only after the
        // start.
        Host.StartServer(0, disPort: []);
        Rooms.Attach(Host, ServiceNumber.Rooms).Join();
        Rooms.BindRoomRuntimeListener(this);
        Address = new(new(IPAddress.Loopback, Host.UdpListener!.ActualPort));
    }

    public CombinedP2PListener Events { get; }
    public P2PServer Host { get; } = new();
    public P2PRoomService Rooms { get; }
    public UdpSocket Address { get; }
    public ConcurrentQueue<string> Heard { get; } = [];
    public ConcurrentQueue<int> Frames { get; } = [];
    public ConcurrentQueue<string> Leavers { get; } = [];

    /// <summary>
    /// One pass of what the game would do in each of its frames: keep the links going, take in what
    /// has come, send what waits. A ping goes out when the last one is more than a second old by
    /// the host's own clock, which tests replace.
    /// </summary>
    public void Pump()
    {
        Host.Refresh();
        Host.ReadQueue();
        Host.WriteQueue();
        if (Host.LocalTimestamp() - Host.LastPingTimestamp > 1000)
            Host.BroadcastPing();
    }

    public void Dispose() => Host.Close();

    void RoomRuntimeListener.ReceiveFrame(FrameData frameData) => Frames.Enqueue((int)frameData.frameIndex);

    /// <summary>
    /// Notes the length alone, so tests tell messages apart by their size. A message that is no
    /// byte array gives " bytes" without a number.
    /// </summary>
    void RoomRuntimeListener.ReceiveFromClient(GamePlayer player, object? message) =>
        Heard.Enqueue($"{(message as byte[])?.Length} bytes");

    void RoomRuntimeListener.ReceiveFromMaster(object? message) =>
        Heard.Enqueue($"{(message as byte[])?.Length} bytes");

    void RoomRuntimeListener.OnReconnect() { }

    void RoomRuntimeListener.OnError(string reason) => Heard.Enqueue($"error: {reason}");

    void RoomRuntimeListener.OnMasterSwitch(GamePlayer newMaster) { }

    void RoomRuntimeListener.OnPlayerLeave(GamePlayer player, byte exitSubType) => Leavers.Enqueue(player.UserId);

    void RoomRuntimeListener.ReceiveChat(string senderId, object? message) { }
}
