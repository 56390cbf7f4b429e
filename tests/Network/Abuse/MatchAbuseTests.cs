/*
 * Floods matches with chat, frames, notes and broken links, and measures how much of it gets
 * through to others. Some tests talk to a live server through strangers and game clients; others
 * build the rooms with RoomsOf, or a bare FrameLog, and call Receive, Tick or Add themselves. On a
 * live server delivery takes time, so a test sends its flood, waits with Until for a sign that the
 * flood has been served, and counts only then. Where a limit is checked as a range, the lower end
 * shows that ordinary traffic still passes and the upper end that the flood does not.
 */
namespace Hexmarch.Tests;

using System.Net.Sockets;
using Hexmarch.Servers;
using Kiv.Halvex.Network;
using RoomEvent = Hexmarch.Servers.RoomEvent;

/// <summary>What a stranger can do to matches: those of his own room, and all others that the centre keeps.</summary>
public sealed class MatchAbuseTests : AbuseTest
{
    [Fact]
    public void AFloodOfChatReachesNobodyAndCostsNobodyTheEndOfTheMatch()
    {
        var master = Host(places: 3);
        var member = Join(master);
        using var stranger = Enter(master);
        master.Rooms.StartRoom();
        UntilHeard(member, "start");

        // The member is cut off before the 5000 lines are sent, so the flood falls into his
        // absence. It must not cost him the news that the match is over, which he can hear only
        // after Mend.
        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value(new string('x', 500_000))));
        Cut(member);
        for (var line = 0; line < 5000; line++)
            stranger.Send(new RoomNote(RoomAct.Chat, Data: Value($"line {line}")));
        // Everything before it has been served by then.
        stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value("that is all")));
        // The sign of the end is a FromMember note because chat is what is being limited: at most
        // 1000 of the 5000 lines may arrive, so a last chat line might be dropped and the wait
        // would never end.
        Until(() => master.Heard.Any(line => line.Contains("that is all")));
        Assert.InRange(master.Heard.Count(line => line.Contains("says")), 1, 1000);
        Assert.DoesNotContain(master.Heard, line => line.Contains("xxx"));

        // The match ends while the member is still away, so the last wait succeeds only if he is
        // told of the end on his return.
        master.Rooms.EndRoom();
        ListRooms(master);
        Mend(member);
        Until(() => !member.Rooms.IsRunning());
    }

    /// <summary>A room host reads the messages of all its matches on one thread.</summary>
    [Fact]
    public void AFloodForTheMasterOfAMatchIsHeldUpAtTheServer()
    {
        var master = Host(places: 2);
        using var stranger = Enter(master);
        stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value(new string('x', 10_000))));
        for (var message = 0; message < 1000; message++)
            stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value($"number {message}")));
        // Here the roles are swapped: FromMember notes are limited, so the sign of the end is a
        // chat line.
        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value("done")));
        Until(() => master.Heard.Any(line => line.Contains("says done")));
        // At least one of the 1000 small messages must arrive, and at most half of them. The one
        // of 10,000 letters that was sent first must not arrive at all.
        Assert.InRange(master.Heard.Count(line => line.Contains("number")), 1, 500);
        Assert.DoesNotContain(master.Heard, line => line.Contains("xxx"));
    }

    /// <summary>All ranked matches would wait until the host has read 200 messages of each.</summary>
    [Fact]
    public void TheGuestsOfOneAddressCannotFloodARoomHostTogether()
    {
        const int Guests = 100;
        const int Messages = 200;
        const int Size = 200;
        var rooms = RoomsOf(new ServerOptions("") { Time = new JumpingTime() });
        // One host session serves the matches of all 101 players, so its Sent counter shows what
        // any of them gets through.
        var host = new CentreSession { Host = new("", 1) };
        // The hundred players of "theirs" come first and the one of "hers" last. The checks below
        // rely on this order when they use SkipLast(1) and heard[^1].
        List<CentreSession> players = [.. Enumerable.Range(0, Guests).Select(number => PlayerAt("theirs", number))];
        players.Add(PlayerAt("hers", Guests));
        foreach (var player in players)
            rooms.Start(rooms.SetUp(host, places: 2, Json.Object(), _ => []), new(0, []), [player]);

        // ConvertAll finishes one player before it begins the next, and Count calls IsHeard once
        // per message. So "hers" sends only after the other address has sent its 20,000 messages.
        var heard = players.ConvertAll(player => Enumerable.Range(0, Messages).Count(_ => IsHeard(player)));
        // Of those 20,000 between 2,000 and 10,000 may pass. The player at the other address must
        // get all 200 of hers through, however much was sent before.
        Assert.InRange(heard.SkipLast(1).Sum(), 10 * Messages, Guests * Messages / 2);
        Assert.Equal(Messages, heard[^1]);

        bool IsHeard(CentreSession player)
        {
            // A message counts as heard if the host's Sent grows by more than its 200 bytes of
            // data. A refusal may show as an InvalidDataException or as no such growth, and both
            // count as not heard.
            var before = host.Sent;
            var note = new RoomNote(RoomAct.FromMember, Data: new byte[Size]);
            try
            {
                rooms.Receive(player, note.Event, note.ToBytes());
            }
            catch (InvalidDataException)
            {
                return false;
            }
            return host.Sent - before > Size;
        }
    }

    /// <summary>The orders of the others would wait behind them on the master's home line.</summary>
    [Theory]
    [InlineData(RoomAct.FromMember, RoomLimits.FromMember, 200_000)]
    [InlineData(RoomAct.ChangeMember, RoomLimits.Member, 40_000)]
    public void LargeMessagesToTheMasterAreHeldUpSooner(RoomAct act, int size, int most)
    {
        using var master = Create(places: 2);
        using var stranger = Enter(master);
        for (var message = 0; message < 250; message++)
            stranger.Send(new RoomNote(act, Data: new byte[size]));
        // Leaving comes last on the same link, so once the master hears of the exit, the 250
        // messages before it have been dealt with.
        stranger.Send(new RoomNote(RoomAct.Leave));
        Until(() => master.HeardNotes(RoomEvent.Exit).Any());
        // The sum covers the bodies of all frames the master has heard. It must reach the size of
        // one message, so that a single large one is still let through, and stay below a fixed
        // number of bytes, whatever the count.
        Assert.InRange(master.Heard.Sum(frame => frame.Body.Length), size, most);
    }

    /// <summary>Each ranked match costs the room host a world, also when its players leave at once.</summary>
    [Fact]
    public void NobodyEntersTheQueueAgainAndAgain()
    {
        using var stranger = NewStranger();
        // The mode does not exist, so a request that is looked at fails with "unknown_mode" and no
        // match has to be found.
        var request = Pack.Write(["", "no such mode", 0, "", Array.Empty<byte>(), 1]);
        for (var time = 0; time < 30; time++)
            stranger.Send(Service.Matchmaking.Frame(MatchType.JoinMatch, request));
        Until(() => Reasons().Length == 30);
        // Each of the 30 requests gets an answer, but only 10 to 20 of them get as far as the
        // check of the mode. The others must fail for another reason.
        Assert.InRange(Reasons().Count(reason => reason == "unknown_mode"), 10, 20);

        string[] Reasons() =>
            [
                .. stranger
                    .Heard.Where(frame => frame.Code == Service.Matchmaking.Frame(MatchType.MatchFailed, []).Code)
                    .Select(frame => Pack.Read(frame.Body).Text(0)),
            ];
    }

    [Fact]
    public void AWaitingRoomKeepsNoFrames()
    {
        using var stranger = Create(places: 2);
        SendFrame(0);
        // The answer gives the first and the last frame kept, and a last of -1 means none. The
        // same frame 0 is accepted after the start, so the one sent too early has not taken its
        // place.
        Assert.Equal([0, -1], FramesKept());
        stranger.Send(new RoomNote(RoomAct.Start));
        SendFrame(0);
        Assert.Equal([0, 0], FramesKept());

        void SendFrame(int index) =>
            stranger.Send(
                Service.Rooms.Frame(RoomEvent.Frame, Pack.Write(["", Pack.Write([index, new byte[] { 1 }])]))
            );

        // The first and the last.
        long[] FramesKept()
        {
            // Without this the second call would find the answer to the first and report the old
            // range.
            stranger.Heard.Clear();
            stranger.Send(new RoomNote(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
            RoomNote[] answers = [];
            // The condition stores what it finds, so the code below reads the same answers that
            // ended the wait.
            Until(() =>
                (answers = [.. stranger.HeardNotes(RoomEvent.Sync).Where(note => note.Act == RoomAct.Frames)]).Length
                > 0
            );
            var range = Pack.Read(answers[0].Data!);
            return [range.Number(0), range.Number(1)];
        }
    }

    [Fact]
    public void AMatchOfEmptyFramesComesToAnEndToo()
    {
        // The frames are empty and bear the same time, so neither their content nor the passing of
        // time can end the match. The log has to count the frames themselves, and to throw before
        // the millionth.
        var log = new FrameLog();
        Assert.Throws<InvalidDataException>(() =>
        {
            for (var frame = 0; frame < 1_000_000; frame++)
                log.Add(frame, [], DateTimeOffset.UnixEpoch);
        });
    }

    [Fact]
    public void AMissingFrameIsNotFollowedByThousandsAtOnce()
    {
        const int Frames = 1000;
        var log = new FrameLog();
        // Frames 1 to 999 arrive while frame 0 is missing. When 0 comes at last, some that waited
        // may follow it at once, but at most 500 frames may be in the log by then.
        Add(from: 1);
        log.Add(0, [], DateTimeOffset.UnixEpoch);
        Assert.InRange(log.Count, 2, Frames / 2);
        // Count is also the index of the next frame the log needs. If it stood at 300, the second
        // call would add 300 to 999 and bring it to 1000.
        Add(from: log.Count);
        Assert.Equal(Frames, log.Count);

        void Add(int from)
        {
            for (var frame = from; frame < Frames; frame++)
                log.Add(frame, [], DateTimeOffset.UnixEpoch);
        }
    }

    /// <summary>A room host full of their ranked matches needs the rest of the memory.</summary>
    [Fact]
    public void TheMatchesOfOneAddressDoNotFillTheMemory()
    {
        // The limit is 1,048,576 bytes. With frames of 60,000 bytes, "hers" takes 300,000 and
        // "theirs" 120,000, 240,000, 360,000 and 480,000, which makes 1,500,000 together. Without
        // the largest, 1,020,000 remain, which fits.
        var options = new ServerOptions("") { Sockets = new() { MatchBytes = 1 << 20 } };
        var rooms = RoomsOf(options);
        var hers = Play("hers", frames: 5);
        List<CentreSession> theirs = [.. Enumerable.Range(1, 4).Select(frames => Play("theirs", frames * 2))];

        rooms.Tick();
        Assert.NotNull(hers.Seat);
        // Only the longest match of the address that uses the most loses its seat. The match of
        // "hers" stays, although it is larger than two of theirs.
        Assert.Equal([true, true, true, false], theirs.Select(player => player.Seat is not null));

        CentreSession Play(string address, int frames)
        {
            // The number of frames doubles as the player's number. It differs for each call here
            // (5, 2, 4, 6 and 8), so no two players are the same.
            var master = PlayerAt(address, number: frames);
            Send(new(RoomAct.Create, Data: Pack.Write([1, "1", null, null])));
            Send(new(RoomAct.Start));
            for (var frame = 0; frame < frames; frame++)
                rooms.Receive(master, RoomEvent.Frame, Pack.Write([frame, new byte[60_000]]));
            return master;

            void Send(RoomNote note) => rooms.Receive(master, note.Event, note.ToBytes());
        }
    }

    /// <summary>Up to a megabyte is kept for each of them, and one address can have hundreds.</summary>
    [Fact]
    public void WhatIsKeptForAbsentStrangersCostsNobodyAtAnotherAddressWhatHeHasMissed()
    {
        const int Messages = 10;
        // Each absent member has 600,000 bytes waiting, so three fit into 2,097,152 and a fourth
        // does not. The friend's player must be one of the three. With two of the strangers and
        // the two masters that leaves the five sessions awaited below.
        Sockets = Sockets with { UnreadBytes = 2 << 20 };
        using var friend = Create(places: 2);
        var player = SpeakToAbsentMembers(friend, count: 1, Home)[0];
        using var stranger = Create(places: 5, "127.0.0.2");
        SpeakToAbsentMembers(stranger, count: 4, "127.0.0.2");
        // Two of the strangers' have room.
        Until(() => Server.Centre.SessionCount == 5);

        // The player takes his old session up, joins again and asks for the frames. He must then
        // hear all ten messages, none of which was given up for the strangers' sake.
        using var again = Stranger.Again(Port, player.Session!);
        again.Send(new RoomNote(RoomAct.Join, friend.HeardNotes(RoomEvent.Create).First().Text));
        again.Send(new RoomNote(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
        Until(() => again.HeardNotes(RoomEvent.Process).Count() == Messages);

        List<Stranger> SpeakToAbsentMembers(Stranger master, int count, string address)
        {
            var members = Enumerable.Range(0, count).Select(_ => Enter(master, address)).ToList();
            master.Send(new RoomNote(RoomAct.Start));
            // The members go only after they have heard the start, and the master speaks only
            // after a Line note for each of them. Otherwise some messages could go out on a living
            // link and not be kept.
            Until(() => members.All(member => member.HeardNotes(RoomEvent.Control).Any()));
            members.ForEach(member => member.Dispose());
            Until(() => master.HeardNotes(RoomEvent.Change).Count(note => note.Act == RoomAct.Line) == count);
            for (var message = 0; message < Messages; message++)
                master.Send(new RoomNote(RoomAct.FromMaster, Data: new byte[60_000]));
            return members;
        }
    }

    /// <summary>Most notes have no data, and 250 masters could have a million of them kept.</summary>
    [Fact]
    public void EmptyNotesThatAreKeptForAnAbsentPlayerCountToo()
    {
        Sockets = Sockets with { UnreadBytes = 200_000 };
        using var master = Create(places: 2);
        // The guest's link closes as soon as the start has been sent, while the master's stays
        // open. From then on notes for the guest have to be kept.
        using (Enter(master))
            master.Send(new RoomNote(RoomAct.Start));
        Until(() => master.HeardNotes(RoomEvent.Change).Any(note => note.Act == RoomAct.Line));
        // The master hears none of them, and is not the one for whom the most waits.
        for (var note = 0; note < 1000; note++)
            master.Send(new RoomNote(RoomAct.ChangeRoom, new string('x', 100), State: true));
        // The ids alone come to 100,000 letters, half the limit. The guest's session is given up
        // only if a note also counts for more than its text, and then the master's is the one
        // left.
        Until(() => Server.Centre.SessionCount == 1);
    }

    /// <summary>Else the matches of all others would wait until the last of them has heard thousands of messages.</summary>
    [Fact]
    public void ThosePlayersOfAnAddressWhoDoNotRejoinHearOneAfterTheOtherWhatTheyHaveMissed()
    {
        const int Messages = 100;
        var time = new JumpingTime();
        var options = new ServerOptions("") { Time = time, Sockets = PatientServers.Sockets };
        var rooms = RoomsOf(options);
        var master = PlayerAt("elsewhere", 0);
        List<CentreSession> members =
        [
            .. Enumerable.Range(1, 10).Select(number => PlayerAt("theirs", number)),
            PlayerAt("hers", 11),
        ];
        Send(master, new(RoomAct.Create, Data: Pack.Write([RoomLimits.Places, "1", null, null])));
        foreach (var member in members)
            Send(member, new(RoomAct.Join, master.Seat!.Room.Id));
        Send(master, new(RoomAct.Start));
        // Each member in turn loses his link, has 100 messages of 100 bytes sent to him by his id,
        // and gets the same link back. He sends no new Join, so the messages go on waiting until a
        // Tick hands them out.
        foreach (var member in members)
        {
            var link = member.Carrier;
            member.CarryOn(null);
            member.Seat!.OnCarrierLost(time.GetUtcNow(), time.GetUtcNow());
            for (var message = 0; message < Messages; message++)
                Send(master, new(RoomAct.FromMaster, member.PlayerId!, new byte[100]));
            member.CarryOn(link);
            member.Seat.OnCarrierBack(time.GetUtcNow());
        }

        time.Ahead = TimeSpan.FromSeconds(6);
        // A tick serves one member of each address: first "1" and "11", then "2", as nobody else
        // waits at the address of "hers".
        Assert.Equal(["1", "11"], HearInATick());
        Assert.Equal(["2"], HearInATick());

        string[] HearInATick()
        {
            // Sent is compared before and after the tick. Only a member who got more than 10,000
            // bytes is named, which means the whole of what he missed and not a part.
            var before = members.ConvertAll(member => member.Sent);
            rooms.Tick();
            return
            [
                .. members
                    .Zip(before)
                    .Where(pair => pair.First.Sent - pair.Second > 100 * Messages)
                    .Select(pair => pair.First.PlayerId!),
            ];
        }

        void Send(CentreSession player, RoomNote note) => rooms.Receive(player, note.Event, note.ToBytes());
    }

    /// <summary>
    /// The second link would hear all again, and end too. A program can lose the links of a hundred players at once, each with thousands
    /// of messages.
    /// </summary>
    [Fact]
    public void WhoeverLosesAllLinksAtOnceIsToldNothingOnTheLastOfThem()
    {
        const int Lines = 30;
        // Port 0 lets the system choose a free one, which is read back below. The short FrameGap
        // lets a missing frame end the links soon.
        Sockets = Sockets with { TcpPort = 0, FrameGap = Soon };
        using var master = Create(places: 2);
        using var member = Enter(master);
        master.Send(new RoomNote(RoomAct.Start));
        for (var line = 0; line < Lines; line++)
            member.Send(new RoomNote(RoomAct.Chat, Data: Value($"line {line}")));
        // At least thirty changes must have gone to the master by now, as they are what a second
        // link would have to be told again.
        Until(() => master.HeardNotes(RoomEvent.Control).Any() && master.HeardNotes(RoomEvent.Change).Count() >= Lines);

        using var second = new TcpClient("127.0.0.1", Server.Centre.TcpPort!.Value);
        second.GetStream().Write(new Frame((int)VorlanType.Reopen, master.Session!).ToBytes());
        // Frame 1 is sent and frame 0 never is, so the log has a gap that nothing fills.
        var frameBehindGap = Pack.Write(["", Pack.Write([1, Array.Empty<byte>()])]);
        master.Send(Service.Rooms.Frame(RoomEvent.Frame, frameBehindGap));
        using var heard = new MemoryStream();
        // CopyTo returns only when the server closes the link, so this is also the wait for its
        // end.
        second.GetStream().CopyTo(heard);
        // The thirty lines have 200 letters even without their envelopes, so a stream of at most
        // 100 bytes cannot contain them.
        Assert.InRange(heard.Length, 30, 100);
    }
}
