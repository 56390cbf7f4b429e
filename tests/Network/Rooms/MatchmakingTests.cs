/*
 * Plays matchmaking end to end: peers queue at a running server, and RoomHost stands in for the
 * game host and logs what the server tells it. The usual path is StartHost, Connect and
 * QueueInOrder, then a wait for the host's join, then message 11 from the host, which brings the
 * players into the match. Assertions mostly compare the host's Heard log and the order of
 * Match.Players. Tests that need other limits replace Sockets before they start a host or connect
 * a peer. Time is moved by Pass and PassUntil, while a plain Until leaves the shift of the clock
 * as it is.
 */
namespace Hexmarch.Tests;

using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Net;
using global::Core;
using Hexmarch.Servers;
using Kiv.Halvex.Network;

public sealed class MatchmakingTests : ServerTest
{
    /// <summary>
    /// The constructor hands this clock to the base class before a test body runs, and PassUntil is
    /// what pushes it ahead. xUnit builds a new instance of the class for each test and each theory
    /// case, so a shift in one doesn't reach the next.
    /// </summary>
    private readonly JumpingTime _time = new();

    public MatchmakingTests() => Time = _time;

    /// <summary>
    /// Follows one duel through its whole life: search, join, start, a broken line, chat, a leave
    /// and the end. The exact comparison of Heard near the end fails on any command too many, too
    /// few or out of order.
    /// </summary>
    [Fact]
    public void TwoPlayersMeetAndPlayThroughTheRoomHost()
    {
        var host = StartHost();
        var (anna, ben) = (Connect(), Connect());
        ConcurrentQueue<int> statuses = [];
        anna.Matches.OnMatchStatusEvent += status => statuses.Enqueue(status.Status);
        // Leaving and searching again must leave one search behind: the match below lists Anna
        // once, as its first player.
        anna.Queue(mapId: "1");
        anna.Matches.LeaveMatch();
        anna.Queue(mapId: "1");
        Until(() => statuses.Count >= 2);
        // The score in the match comes from this leaderboard and not from the request: Ben asks
        // with Score = 30 and is listed with 3000, while Anna, for whom nothing is added, gets 0.
        Server.Leaderboards.Add(Leaderboards.TrophyTotal, Server.Accounts.Find(ben.Id)!, 3000);
        // Any map, under a false name and with false trophies.
        ben.Matches.JoinMatch(
            new()
            {
                PlayerId = "somebody",
                Mode = "match",
                Score = 30,
                Data = [9],
                CsVersion = 1,
            }
        );
        Until(() => host.Match is not null);
        // Ben named no map, so the room takes Anna's.
        Assert.Equal("""{"mapId":"1","mode":"match"}""", host.Room!.data.GetString());
        Assert.Equal(
            [(anna.Id, 0L), (ben.Id, 3000L)],
            host.Match!.Players.Select(player => (player.OpenId, player.Score))
        );
        Assert.Equal([9], host.Match.Players[1].Data!);

        // Message 11 is the host's answer to the join. Its bytes reach the players as RoomData,
        // and the server then tells the host to start.
        host.Send(11, "the room"u8.ToArray());
        Until(() => anna.Match is not null && ben.Match is not null && host.Heard.Contains("start"));
        Assert.Equal("the room", ben.Match!.RoomData.GetString());
        Assert.Equal((1, 2), (statuses.First(), statuses.Last()));
        Assert.Empty(ListRooms(anna));

        // The frames are sent while Ben is cut off, so he can get them only after Mend, and must
        // get them in order, without a gap or a repeat.
        Cut(ben);
        for (var index = 0; index < 3; index++)
            host.Send(8, Wire.Encode(new FrameData(index, [1])));
        anna.Rooms.SendChat("hello");
        anna.Rooms.SendToMaster("march");
        // Waiting for Anna's frames and for the host to hear her message makes sure that the
        // server has handled all of it before Ben is back.
        Until(() => anna.Frames.Count == 3 && host.Heard.Contains($"6 from {anna.Id}"));
        Mend(ben);
        // The chat was sent after the frames, so once it is heard the list of frames can be
        // compared.
        UntilHeard(ben, $"{anna.Id} says hello");
        Assert.Equal([0, 1, 2], ben.Frames);

        ben.Rooms.Leave();
        Until(() => host.Heard.Contains($"3 from {ben.Id}"));
        host.Send(6, Wire.Encode(new RoomMessage(Wire.Encode("end"), false, "", 1)));
        host.Send(3, Wire.Encode(new RoomMessage(null, false, "", (byte)ExitSubType.Disband)));
        Until(() => host.Heard.Contains("close"));
        // A request with an answer on Anna's line: whatever the server sent her before it has
        // arrived when the lines are counted.
        ListRooms(anna);
        Assert.Equal(["join", "start", $"6 from {anna.Id}", $"3 from {ben.Id}", "close"], host.Heard);
        // Anna hears the end once and no "disbanded" after it. The last 0 holds although she has
        // heard "master sends end", so Count compares whole lines, not parts.
        Assert.Equal(
            (1, 0, 0),
            (anna.Count("master sends end"), anna.Count("disbanded"), anna.Count("master") + ben.Count("master"))
        );
    }

    /// <summary>Its other matches stand still meanwhile, and one person can have fifty accounts in the queue.</summary>
    [Fact]
    public void AHostSetsUpOneMatchAfterTheOther()
    {
        var host = StartHost();
        var isQueued = 0;
        // Six players make three duels, yet the host must hear of one until it has answered with
        // message 11.
        for (var player = 0; player < 6; player++)
        {
            var peer = Connect();
            peer.Matches.OnMatchStatusEvent += _ => isQueued++;
            peer.Queue(mapId: "1");
            // Read after Queue, so a status raised between the two lines would not count as new.
            var before = isQueued;
            Until(() => isQueued > before);
        }
        Until(() => host.Heard.Contains("join"));
        Assert.Equal(["join"], host.Heard);
        host.Send(11, "the room"u8.ToArray());
        Until(() => host.Heard.Count(line => line == "join") == 2);
    }

    /// <summary>One program could do that all the time.</summary>
    [Fact]
    public void WhoeverFallsSilentWhenTheMatchIsFoundKeepsNobodyElseFromTheHost()
    {
        // Far longer than the test runs, so it can't be the limit on silence that frees the host
        // for the second match.
        Sockets = Sockets with { SilentInQueue = TimeSpan.FromMinutes(5) };
        var host = StartHost();
        Peer[] guests = [ConnectFrom("127.0.0.2"), ConnectFrom("127.0.0.2")];
        QueueInOrder(guests);
        Until(() => host.Heard.Contains("join"));
        // The lines go dead only after the join, when the two are already paired. Message 11 then
        // finds nobody who answers.
        foreach (var guest in guests)
            WebLine(guest).Swallow();
        host.Send(11, "the room"u8.ToArray());
        var (anna, ben) = (Connect(), Connect());
        QueueInOrder(anna, ben);
        Until(() => host.Heard.Count(line => line == "join") == 2);
        Assert.Equal(["join", "join"], host.Heard);
        Assert.Equal([anna.Id, ben.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    /// <summary>One program could fill the room host with the worlds of its guests.</summary>
    [Fact]
    public void AnAddressHasOnlySoManyRankedMatches()
    {
        // With bots soon, one player is enough for a match. So three guests of one address ask for
        // three matches, one more than the limit of two.
        Sockets = Sockets with { BotsAfter = Soon, RankedMatchesOfAnAddress = 2 };
        var host = StartHost();
        var guests = Enumerable.Range(0, 3).Select(_ => ConnectFrom("127.0.0.2")).ToArray();
        QueueInOrder(guests[0]);
        Until(() => host.Match is not null);
        host.Send(11, "the room"u8.ToArray());
        Until(() => guests[0].Match is not null);
        QueueInOrder(guests[1]);
        Until(() => host.Heard.Count(line => line == "join") == 2);
        // The host gets one match at a time, so each join has to be answered before the next can
        // come.
        host.Send(11, "the room"u8.ToArray());
        Until(() => guests[1].Match is not null);

        // The next one waits in the queue, and keeps nobody else waiting.
        QueueInOrder(guests[2]);
        var anna = Connect();
        QueueInOrder(anna);
        // The third join is Anna's although guests[2] queued before her. Her own address has no
        // match yet.
        Until(() => host.Heard.Count(line => line == "join") == 3);
        Assert.Equal(anna.Id, host.Match!.Players[0].OpenId);
        host.Send(11, "the room"u8.ToArray());
        // One of the address's two matches ends, which makes room for guests[2]. Message 11 before
        // it had to settle Anna's join first.
        guests[0].Rooms.Leave();
        Until(() => host.Heard.Count(line => line == "join") == 4);
        Assert.Equal(guests[2].Id, host.Match!.Players[0].OpenId);
    }

    /// <summary>
    /// Eve is first in the queue but marked as having quit a moment ago, so the two behind her are
    /// paired and she stays behind. The later test with only one other player shows that she isn't
    /// shut out for good.
    /// </summary>
    [Fact]
    public void WhoeverHasJustQuitAMatchKeepsNobodyElseFromMeeting()
    {
        var host = StartHost();
        var (eve, anna, ben) = (Connect(), Connect(), Connect());
        Server.Presence.SetQuit(eve.Id, DateTimeOffset.UtcNow);
        QueueInOrder(eve, anna, ben);
        Until(() => host.Match is not null);
        Assert.Equal([anna.Id, ben.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    /// <summary>
    /// The host's result comes too late: a match of teams goes on for a quarter of an hour. And one program can have many guests.
    /// </summary>
    [Theory]
    [InlineData("the same player")]
    [InlineData("another guest of the same address")]
    public void WhoeverLeavesAMatchEarlyHasQuitAtOnceUnlessTheLineOrTheBattleWasLost(string next)
    {
        var host = StartHost();
        var (eve, guest) = (ConnectFrom("127.0.0.2"), ConnectFrom("127.0.0.2"));
        var (ben, anna, carl) = (Connect(), Connect(), Connect());
        QueueInOrder(eve, ben);
        Until(() => host.Match is not null);
        host.Send(11, "the room"u8.ToArray());
        Until(() => eve.Match is not null && ben.Match is not null);
        host.Send(8, Wire.Encode(new FrameData(0, [1])));

        // Ben's line breaks and works again, which by itself must not count as quitting. Eve's
        // news of both shows that the server has noticed each step.
        Cut(ben);
        UntilHeard(eve, $"{ben.Id}'s line is broken");
        Mend(ben);
        UntilHeard(eve, $"{ben.Id}'s line works");
        // Tells that Ben has lost the battle. He must have heard it before he leaves, so that his
        // leave comes after a defeat while Eve's comes out of a running match.
        var defeat = Wire.Encode<object?[]>([(int)SyncMessageType.Die, false]);
        host.Send(6, Wire.Encode(new RoomMessage(defeat, false, ben.Id, 1)));
        Until(() => ben.Heard.Any(line => line.StartsWith("master sends")));
        ben.Rooms.Leave();
        eve.Rooms.Leave();
        Until(() => host.Heard.Contains($"3 from {eve.Id}"));
        // Eve, or another guest of her address, queues first and is still passed over for Anna and
        // Carl.
        QueueInOrder(next == "the same player" ? eve : guest, anna, carl);
        Until(() => host.Heard.Count(line => line == "join") == 2);
        Assert.Equal([anna.Id, carl.Id], host.Match!.Players.Select(player => player.OpenId));
        // DateTimeOffset.MinValue asks for a quit at any time at all, so this rules out even an
        // old entry for Ben.
        Assert.False(Server.Presence.HasQuit(ben.Id, since: DateTimeOffset.MinValue));
    }

    /// <summary>The search can be cancelled until the match begins, so that is no quitting.</summary>
    [Theory]
    [InlineData("cancels")]
    [InlineData("comes from another device")]
    public void WhoeverGoesWhileTheMatchIsSetUpLeavesTheOtherFirstInTheQueue(string what)
    {
        var host = StartHost();
        var (eve, ben) = (Connect(), Connect());
        QueueInOrder(eve, ben);
        Until(() => host.Match is not null);
        if (what == "cancels")
        {
            eve.Matches.LeaveMatch();
            // The list is answered on the same line after the leave, so the server knows of the
            // leave before the host's message 11, which comes on another line and could otherwise
            // overtake it.
            ListRooms(eve);
        }
        else
        {
            // A second peer with the same player id takes the place of the first while the match
            // is being set up.
            Connect(NewPeer(eve.Id));
        }
        // The host's answer comes after Eve has gone, so the room is closed instead of started,
        // and Ben never gets a match.
        host.Send(11, "the room"u8.ToArray());
        Until(() => host.Heard.Contains("close"));
        Assert.Null(ben.Match);
        Assert.False(Server.Presence.HasQuit(eve.Id, since: DateTimeOffset.MinValue));

        var (carl, dora) = (Connect(), Connect());
        QueueInOrder(carl, dora);
        Until(() => host.Heard.Count(line => line == "join") == 2);
        // Ben hasn't queued again and still comes before Carl. Of the three now waiting, Dora is
        // left over.
        Assert.Equal([ben.Id, carl.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    /// <summary>
    /// Eve is marked as a quitter and there is no third player. As time moves on towards the 30
    /// seconds for bots, the two are paired after all, and the list of exactly two ids shows that
    /// no bot took a seat.
    /// </summary>
    [Fact]
    public void WhoeverHasJustQuitAMatchMeetsTheRestBeforeTheBotsCome()
    {
        Sockets = Sockets with { BotsAfter = TimeSpan.FromSeconds(30) };
        var host = StartHost();
        var (eve, anna) = (Connect(), Connect());
        Server.Presence.SetQuit(eve.Id, DateTimeOffset.UtcNow);
        QueueInOrder(eve, anna);
        PassUntil(() => host.Match is not null);
        Assert.Equal([eve.Id, anna.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    /// <summary>Else somebody would wait for the absent player, and win against nobody.</summary>
    [Fact]
    public void WhoeverHasSilentlyLostTheLineIsNotMatched()
    {
        Sockets = Sockets with { SilentInQueue = TimeSpan.FromSeconds(2.5) };
        var host = StartHost();
        var (eve, anna, ben) = (Connect(), Connect(), Connect());
        QueueInOrder(eve);
        // From here on nothing passes on Eve's line, though nobody closes it. The 10 seconds that
        // follow are four times the limit of 2.5, so she no longer counts as present when Anna and
        // Ben come.
        WebLine(eve).Swallow();
        // A ping may still be on its way.
        Pass(seconds: 10);
        QueueInOrder(anna, ben);
        Until(() => host.Match is not null);
        Assert.Equal([anna.Id, ben.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    /// <summary>Else the match would begin without the player, and the other would win against nobody.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void WhoeverLosesTheLineAsTheMatchIsFoundHearsOfItOnTheReturn(bool alsoAtAnEarlierCreate)
    {
        var host = StartHost();
        var (anna, ben) = (Connect(), Connect());
        // In this case the client already has an unanswered create, its timeout and a reconnect
        // behind it. What is left of that must not change how the later match reaches it.
        if (alsoAtAnEarlierCreate)
        {
            anna.Proxy.LocalTimestamp = anna.Now;
            WebLine(anna).SwallowAnswers();
            anna.Rooms.CreateRoom([], 2, "1");
            anna.Skip(6000);
            UntilHeard(anna, "refused: timeout");
            Cut(anna);
            Mend(anna);
            Until(() => anna.IsAuthenticated);
        }
        QueueInOrder(anna, ben);
        Until(() => host.Match is not null);
        // Only the server's answers are lost, so Anna's side doesn't learn of the match. It must
        // be told on the reconnect, with the same room as Ben's.
        WebLine(anna).SwallowAnswers();
        host.Send(11, "the room"u8.ToArray());
        Until(() => ben.Match is not null);
        Cut(anna);
        Assert.Null(anna.Match);
        Mend(anna);
        Until(() => anna.Match is not null);
        Assert.Equal(ben.Match!.RoomId, anna.Match!.RoomId);
        // Gives the server one more round trip with Anna, so a leave wrongly reported on her
        // return has had time to reach the host.
        ListRooms(anna);
        Assert.DoesNotContain($"3 from {anna.Id}", host.Heard);
    }

    /// <summary>
    /// One of a pair goes silent between the join and the host's answer. The match is called off,
    /// that player is noted as a quitter, and the other keeps the place in the queue.
    /// </summary>
    [Fact]
    public void WhoeverLosesTheLineWhenTheMatchIsFoundLeavesTheOtherToLookForAnother()
    {
        Sockets = Sockets with { SilentInQueue = TimeSpan.FromSeconds(2.5) };
        var host = StartHost();
        var (eve, anna, ben) = (Connect(), Connect(), Connect());
        QueueInOrder(anna, eve);
        Until(() => host.Heard.Contains("join"));
        // What Eve sends is lost, but she can still hear, which the "connection_lost" below needs.
        WebLine(eve).SwallowRequests();
        host.Send(11, "the room"u8.ToArray());
        Until(() => host.Heard.Contains("close"));
        UntilHeard(eve, "no match: connection_lost");
        // A program could do it again and again, so it counts like leaving the match.
        Assert.True(Server.Presence.HasQuit(eve.Id, since: DateTimeOffset.MinValue));
        Assert.Null(anna.Match);

        // Only Ben queues. Anna's search has gone on since the failed match, so she is listed
        // before him.
        QueueInOrder(ben);
        Until(() => host.Heard.Count(line => line == "join") == 2);
        host.Send(11, "the room"u8.ToArray());
        Until(() => anna.Match is not null && ben.Match is not null);
        Assert.Equal([anna.Id, ben.Id], anna.Match!.Players.Select(player => player.OpenId));
    }

    /// <summary>
    /// A search without a fitting host waits for one and then fails. The reason tells which case it
    /// was: "no_service" when no host is there, "other_version" when the only one has version 2.
    /// </summary>
    [Theory]
    [InlineData(false, "no_service")]
    [InlineData(true, "other_version")]
    public void WhoeverPressesBattleBeforeTheRoomHostHasStartedWaitsForIt(bool isUpdated, string reason)
    {
        Sockets = Sockets with { SeatInMatch = TimeSpan.FromSeconds(10) };
        var (anna, ben) = (Connect(), Connect());
        QueueInOrder(anna);
        // Anna searches for 2 seconds without any host, well below the 10 set above, and must
        // still be in the queue when one starts.
        Pass(seconds: 2);
        var host = StartHost();
        QueueInOrder(ben);
        Until(() => host.Match is not null);
        Assert.Equal([anna.Id, ben.Id], host.Match!.Players.Select(player => player.OpenId));

        // The third one has waited for long enough.
        var carl = Connect();
        QueueInOrder(carl);
        // Carl is queued while the host is there, then loses it. Nobody else queues, so his search
        // can end only with a refusal once enough time has passed.
        Cut(host.Peer);
        if (isUpdated)
            StartHost(csVersion: 2);
        PassUntil(() => carl.Heard.Contains($"no match: {reason}"));
    }

    /// <summary>
    /// Three rounds of the same pair, each ended by Ben's defeat and followed by both leaving. A
    /// mark from one round that kept him from Anna in the next would show as bots or a missing
    /// join.
    /// </summary>
    [Fact]
    public void TwoFriendsMeetAgainHoweverOftenOneOfThemHasSurrenderedAtOnce()
    {
        Sockets = Sockets with { BotsAfter = TimeSpan.FromSeconds(8) };
        var host = StartHost();
        var (anna, ben) = (Connect(), ConnectFrom("127.0.0.2"));
        for (var match = 1; match <= 3; match++)
        {
            QueueInOrder(anna);
            // He comes when half of the time for people is over.
            Pass(seconds: 5);
            QueueInOrder(ben);
            PassUntil(() => host.Heard.Count(line => line == "join") == match);
            Assert.Equal([anna.Id, ben.Id], host.Match!.Players.Select(player => player.OpenId));
            host.Send(11, "the room"u8.ToArray());
            // A check for null could be met by the match of the round before, so the room ids are
            // compared.
            Until(() => anna.Match?.RoomId == host.RoomId && ben.Match?.RoomId == host.RoomId);
            host.EndFor(ben, SyncMessageType.Die, true);
            Until(() => host.Heard.Count(line => line == "close") == match);
            anna.Rooms.Leave();
            ben.Rooms.Leave();
        }
    }

    /// <summary>Whose seat is given up first is chance.</summary>
    [Fact]
    public void NobodyWinsAMatchWhosePlayersHaveAllLostTheLineForGood()
    {
        Sockets = Sockets with { SeatInMatch = TimeSpan.FromSeconds(10) };
        var (host, anna, ben) = StartDuel();
        Cut(anna);
        Pass(seconds: 1);
        Cut(ben);
        PassUntil(() => host.Heard.Contains("close"));
        // No leave may be reported, since the host would go on with the one who remains. The match
        // is closed as a whole, and neither player is noted as a quitter.
        Assert.DoesNotContain(host.Heard, line => line.StartsWith("3 from"));
        Assert.DoesNotContain([anna, ben], player => Server.Presence.HasQuit(player.Id, DateTimeOffset.MinValue));
    }

    /// <summary>
    /// By the clock Anna is away for 12 seconds, more than the 10 a seat is kept, and Ben for the
    /// last 6 of them. With Ben back, the host must hear that Anna has left and must not be told to
    /// close.
    /// </summary>
    [Fact]
    public void WhoeverIsAwayForAMomentWhenTheOthersTimeEndsStillWins()
    {
        Sockets = Sockets with { SeatInMatch = TimeSpan.FromSeconds(10) };
        var (host, anna, ben) = StartDuel();
        Cut(anna);
        Pass(seconds: 6);
        Cut(ben);
        Pass(seconds: 6);
        Mend(ben);
        Until(() => host.Heard.Contains($"3 from {anna.Id}"));
        Assert.DoesNotContain("close", host.Heard);
    }

    /// <summary>A game that still loads the match does not know its players.</summary>
    [Fact]
    public void WhoeverIsAwayBeforeTheFirstFrameIsNamedAfterIt()
    {
        var (host, anna, ben) = LoadDuel();
        Cut(ben);
        // Gives the news a second in which it could wrongly arrive, or else the check below would
        // prove little.
        Pass(seconds: 1);
        var news = $"{ben.Id}'s line is broken";
        Assert.DoesNotContain(news, anna.Heard);
        host.Send(8, Wire.Encode(new FrameData(0, [1])));
        UntilHeard(anna, news);
        Assert.Single(anna.Frames);
    }

    /// <summary>A minute to come back is a minute of the match.</summary>
    [Theory]
    [InlineData("the other player")]
    [InlineData("the room host")]
    public void WhoeverIsAwayLosesNoTimeWhileTheMatchStandsStill(string alsoAway)
    {
        // In all 8 + 10 + 8 = 26 seconds pass, more than the 20 of a seat. The 10 in the middle
        // don't count, because the match stands still, so Anna has used 16 and keeps her seat
        // until about 4 more have gone.
        Sockets = Sockets with { SeatInMatch = TimeSpan.FromSeconds(20) };
        var (host, anna, ben) = StartDuel();
        var other = alsoAway == "the room host" ? host.Peer : ben;
        Cut(anna);
        Pass(seconds: 8);
        Cut(other);
        Pass(seconds: 10);
        Mend(other);
        // The match has to run again before the clock moves on, or part of the next 8 seconds
        // would not count against Anna.
        Until(() => other.Centre.IsConnected);
        Pass(seconds: 8);
        Assert.DoesNotContain($"3 from {anna.Id}", host.Heard);
        PassUntil(() => host.Heard.Contains($"3 from {anna.Id}"));
    }

    /// <summary>The host lets the match go on for the one who leaves, and would play it without anybody.</summary>
    [Fact]
    public void AMatchWithoutAnybodyStandsStillAgainOnceSomebodysLeaveHasBeenPlayed()
    {
        var (host, anna, ben) = StartDuel();
        Cut(anna);
        Cut(ben);
        Until(() => host.Heard.Last() == "hold");
        // Ends Ben's seat at once instead of waiting for its time to run out, which the host hears
        // as his leave.
        Server.Centre.GiveUpLeftMatch(ben.Id);
        Until(() => host.Heard.Last() == $"3 from {ben.Id}");
        // One frame after the leave is not enough for a new hold, the second one is. Frame 0 was
        // sent by StartDuel, so the numbers go on from 1.
        host.Send(8, Wire.Encode(new FrameData(1, [1])));
        Pass(seconds: 1);
        Assert.NotEqual("hold", host.Heard.Last());
        host.Send(8, Wire.Encode(new FrameData(2, [1])));
        Until(() => host.Heard.Last() == "hold");
    }

    /// <summary>Nobody has noticed that the old game's link is dead, since the line has fallen silent with it.</summary>
    [Fact]
    public void ANewStartOfTheGameFindsTheMatchAlsoSoonAfterASilentLine()
    {
        Sockets = Sockets with { SilentInQueue = TimeSpan.FromSeconds(2.5) };
        var (host, anna, _) = StartDuel();
        // Anna is still connected, so there is no left match to offer. That changes only once her
        // line has been silent for long enough.
        Assert.Null(Server.Centre.FindLeftMatch(anna.Id));
        WebLine(anna).Swallow();
        PassUntil(() => Server.Centre.FindLeftMatch(anna.Id)?.RoomId == host.RoomId);
        // The old peer is no longer run from here on, like a game that has died, so it can't react
        // while the new one takes the seat.
        Pumps.Remove(anna.Pump);
        var back = Return(anna);
        UntilHeard(back, "rejoined");
        Assert.DoesNotContain($"3 from {anna.Id}", host.Heard);
    }

    /// <summary>
    /// The result is sent while Anna is gone, and the match is closed before she returns. It must
    /// be kept for her together with the frames, so the new game can replay both.
    /// </summary>
    [Fact]
    public void WhoseGameHasDiedBeforeTheEndStillGetsTheResult()
    {
        var (host, anna, ben) = StartDuel();
        anna.Centre.Abandon();
        Until(() => Server.Centre.FindLeftMatch(anna.Id) is { HasEnded: false });
        host.Send(6, Wire.Encode(new RoomMessage(Wire.Encode("the result"), false, "", 1)));
        host.EndFor(ben, SyncMessageType.Die, false);
        Until(() => host.Heard.Contains("close"));
        // Yields null unless the match is marked as ended, so one comparison checks the mark and
        // the room.
        Assert.Equal(host.RoomId, Server.Centre.FindLeftMatch(anna.Id) is { HasEnded: true } left ? left.RoomId : null);
        var back = Return(anna);
        UntilHeard(back, "master sends the result");
        Assert.Equal([0], back.Frames);
    }

    /// <summary>
    /// The flag isBot in a player's data is what marks a bot for the host, as the next test shows.
    /// A request that brings it along is refused and never reaches the queue.
    /// </summary>
    [Fact]
    public void NobodyLetsTheHostPlayForThem()
    {
        StartHost();
        var anna = Connect();
        anna.Queue(mapId: "1", data: """{"isBot":true}"""u8.ToArray());
        UntilHeard(anna, "no match: invalid_request");
    }

    [Fact]
    public void BotsFillTheEmptySeatsAndALostHostEndsItsMatches()
    {
        Sockets = Sockets with { BotsAfter = Soon };
        var host = StartHost();
        var anna = Connect();
        anna.Queue(mapId: "3");
        Until(() => host.Match is not null);
        var bots = host.Match!.Players[1..];
        // Map 3 has three seats. Anna takes the first and two bots with different ids the others.
        Assert.Equal((2, 2), (host.Match.AiCount, bots.DistinctBy(bot => bot.OpenId).Count()));
        Assert.All(bots, bot => Assert.True(Json.Parse(bot.Data.GetString()!)["isBot"].Flag));

        host.Send(11, [1]);
        Until(() => anna.Match is not null);
        // The host closes its connection itself, which ends the match without further waiting. The
        // next test cuts the line instead.
        host.Peer.Centre.Close();
        UntilHeard(anna, "disbanded");
    }

    /// <summary>A host that has only lost its line comes back to them.</summary>
    [Fact]
    public void TheMatchesOfAHostWhoseProcessHasEndedAreOver()
    {
        Sockets = Sockets with { BotsAfter = Soon };
        var host = StartHost();
        var anna = Connect();
        anna.Queue(mapId: "3");
        Until(() => host.Match is not null);
        host.Send(11, [1]);
        Until(() => anna.Match is not null);

        Cut(host.Peer);
        Until(() =>
        {
            // Called again on every look, since the server may not have noticed the broken line at
            // the first one.
            Server.Centre.EndLostHosts();
            return anna.Heard.Contains("disbanded");
        });
    }

    /// <summary>A free-for-all opens at fifty trophies.</summary>
    [Fact]
    public void WhoeverTakesAnyModeGetsOneThatIsOpen()
    {
        var host = StartHost();
        var (anna, ben, carl, dora) = (Connect(), Connect(), Connect(), Connect());
        anna.Queue(mapId: "3");
        // Waiting for an answer after each search fixes the order in the queue, as requests on
        // different lines could overtake each other.
        ListRooms(anna);
        ben.Queue(mapId: "3");
        ListRooms(ben);
        // An empty map id accepts any mode. Carl would complete the free-for-all of Anna and Ben,
        // but nobody here has trophies, so he has to wait for Dora's duel.
        carl.Queue(mapId: "");
        ListRooms(carl);
        dora.Queue(mapId: "1");
        Until(() => host.Match is not null);
        Assert.Equal([carl.Id, dora.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    [Fact]
    public void APartyWaitsForAllItsMembersAndFightsOnOneSide()
    {
        var host = StartHost();
        var (anna, ben, carl, dora) = (Connect(), Connect(), Connect(), Connect());
        SearchTogether(anna, ben);

        // Carl and Dora have waited longest, and would be opponents.
        carl.Queue(mapId: "4");
        ListRooms(carl);
        dora.Queue(mapId: "4");
        ListRooms(dora);
        anna.Queue(mapId: "4");
        ListRooms(anna);
        // Three of the four seats could be filled, but Anna's party isn't complete without Ben.
        Assert.Null(host.Match);
        ben.Queue(mapId: "4");
        Until(() => host.Match is not null);
        // The two of the party stand together at the front, although Carl and Dora queued first.
        Assert.Equal([anna.Id, ben.Id, carl.Id, dora.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    [Fact]
    public void MembersOfAPartyNeverFightEachOtherForTrophies()
    {
        StartHost();
        var (anna, ben, carl) = (Connect(), Connect(), Connect());
        // A duel and a free-for-all have room for two, but not on one side.
        foreach (var mode in (string[])["1", "3"])
        {
            SearchTogether(anna, ben);
            anna.Queue(mode);
            UntilHeard(anna, "no match: party_too_large");
            // Otherwise the refusal of the first mode would satisfy the wait for the second.
            anna.Heard.Clear();
        }
        // Map 4 takes a party of two, as the test above shows, but not one of three.
        SearchTogether(anna, ben, carl);
        carl.Queue(mapId: "4");
        UntilHeard(carl, "no match: party_too_large");
    }

    [Fact]
    public void AMemberWhoLeavesTheQueueTakesThePartyAlong()
    {
        StartHost();
        var (anna, ben) = (Connect(), Connect());
        SearchTogether(anna, ben);
        anna.Queue(mapId: "4");
        ListRooms(anna);
        ben.Queue(mapId: "4");
        // Only two of the four seats of map 4 are asked for, so the party is still waiting when
        // Ben leaves.
        ben.Matches.LeaveMatch();
        UntilHeard(anna, "no match: party_left");
        // Nobody of the party goes on alone.
        anna.Queue(mapId: "4");
        // The first refusal is still in the log, so it takes a second one to show that Anna alone
        // was turned away again.
        Until(() => anna.Count("no match: party_left") == 2);
    }

    /// <summary>
    /// The match is already found when Ben cancels, so his whole party drops out and the room is
    /// closed on the host's answer. The other party keeps its search and comes first in the next
    /// match.
    /// </summary>
    [Fact]
    public void AMemberWhoCancelsWhenTheMatchIsFoundTakesThePartyAlong()
    {
        var host = StartHost();
        var (anna, ben, carl, dora) = (Connect(), Connect(), Connect(), Connect());
        SearchTogether(anna, ben);
        SearchTogether("red", carl, dora);
        foreach (var peer in (Peer[])[anna, ben, carl, dora])
        {
            peer.Queue(mapId: "4");
            ListRooms(peer);
        }
        Until(() => host.Match is not null);
        ben.Matches.LeaveMatch();
        UntilHeard(anna, "no match: party_left");
        host.Send(11, "the room"u8.ToArray());
        Until(() => host.Heard.Contains("close"));

        // The party has to be entered anew, since one that a member has left is refused, as the
        // test before shows.
        SearchTogether(anna, ben);
        foreach (var peer in (Peer[])[anna, ben])
        {
            peer.Queue(mapId: "4");
            ListRooms(peer);
        }
        Until(() => host.Heard.Count(line => line == "join") == 2);
        Assert.Equal([carl.Id, dora.Id, anna.Id, ben.Id], host.Match!.Players.Select(player => player.OpenId));
    }

    [Theory]
    [InlineData("other_version", "match", "", 2)]
    [InlineData("unknown_mode", "chess", "", 1)]
    [InlineData("invalid_request", "match", "99", 1)]
    [InlineData("already_matching", "match", "3", 1)]
    [InlineData("room_create_timeout", "match", "1", 1)]
    public void AFailedSearchSaysWhy(string reason, string mode, string mapId, int version)
    {
        // Both limits are short so that waiting cases fail quickly. In "already_matching" the twin
        // is the peer itself, and its first search on the three seats of map 3 stays open while
        // the second is refused. In "room_create_timeout" two peers meet on map 1, and the host
        // never answers the join with message 11.
        Sockets = Sockets with { RoomSetUp = Soon, SeatInMatch = Soon };
        StartHost();
        var peer = Connect();
        var twin = reason == "already_matching" ? peer : Connect();
        foreach (var asker in new[] { peer, twin })
        {
            asker.Matches.JoinMatch(
                new()
                {
                    Mode = mode,
                    MapId = mapId,
                    CsVersion = version,
                }
            );
        }

        UntilHeard(peer, $"no match: {reason}");
    }

    [Fact]
    public void AHostSpeaksOnlyInItsOwnRooms()
    {
        var peers = StartRoom(2);
        var host = StartHost();
        // Points the host at a room that players have opened themselves. Send puts this id on the
        // frame, which the server must drop and log.
        host.RoomId = peers[0].Rooms.CurrentRoom!.identity;
        host.Send(8, Wire.Encode(new FrameData(0, [1])));
        UntilLogged("not its own");
        // Waits for an answer on the player's line, so a frame passed on by mistake would have
        // arrived before the check.
        ListRooms(peers[1]);
        Assert.Empty(peers[1].Frames);
    }

    /// <summary>With what the test itself takes meanwhile, which is more than that on a busy machine.</summary>
    private void Pass(int seconds)
    {
        // Fixed once, before the steps begin. For 5 seconds it takes at most about 1,000 steps of
        // 5 milliseconds, fewer when the test itself is slow.
        var end = _time.GetUtcNow() + TimeSpan.FromSeconds(seconds);
        PassUntil(() => _time.GetUtcNow() > end);
    }

    /// <summary>
    /// The servers' time, in small steps: when a second passes between two looks at the clock, the centre takes itself for stopped
    /// meanwhile.
    /// </summary>
    private void PassUntil(Func<bool> condition) =>
        Until(() =>
        {
            // Moves before each look, so even a condition that already holds costs one step.
            _time.Ahead += TimeSpan.FromMilliseconds(5);
            return condition();
        });

    private Peer ConnectFrom(string address)
    {
        var peer = NewPeer();
        // Has to be set before Connect, so that the server sees the peer under this address from
        // the start. Peers given the same one share its limits.
        WebLine(peer).Address = IPAddress.Parse(address);
        return Connect(peer);
    }

    /// <summary>For a duel.</summary>
    private void QueueInOrder(params Peer[] peers)
    {
        foreach (var peer in peers)
        {
            // One flag for each peer, so a status for somebody queued earlier can't pass for this
            // one's. Waiting for it before the next peer asks makes the order of the queue that of
            // the arguments.
            var isQueued = false;
            peer.Matches.OnMatchStatusEvent += _ => isQueued = true;
            peer.Queue(mapId: "1");
            Until(() => isQueued);
        }
    }

    private void SearchTogether(params Peer[] members) => SearchTogether("blue", members);

    private void SearchTogether(string name, params Peer[] members)
    {
        // Written straight into the server's presence, with the same party for each member. It has
        // to be there before the first of them queues, or they would be taken for single players.
        var party = new Party(name, [.. members.Select(member => member.Id)], IsSearching: true);
        foreach (var member in members)
            Server.Presence.SetParty(member.Id, party);
    }

    /// <summary>A match of two whose first frame both have got.</summary>
    private (RoomHost Host, Peer Anna, Peer Ben) StartDuel()
    {
        var (host, anna, ben) = LoadDuel();
        host.Send(8, Wire.Encode(new FrameData(0, [1])));
        // Both have frame 0 when this returns, so a test that sends more has to go on with index
        // 1.
        Until(() => anna.Frames.Count == 1 && ben.Frames.Count == 1);
        return (host, anna, ben);
    }

    /// <summary>
    /// Stops before the first frame: the players know the match, but nothing of it has been played.
    /// StartDuel adds that frame.
    /// </summary>
    private (RoomHost Host, Peer Anna, Peer Ben) LoadDuel()
    {
        var host = StartHost();
        var (anna, ben) = (Connect(), Connect());
        QueueInOrder(anna, ben);
        Until(() => host.Match is not null);
        host.Send(11, "the room"u8.ToArray());
        Until(() => anna.Match is not null && ben.Match is not null);
        return (host, anna, ben);
    }

    /// <summary>The player's game has ended, and comes back to the match with a new start.</summary>
    private Peer Return(Peer former)
    {
        var back = Connect(NewPeer(former.Id));
        // The new game knows no room, so its id is taken from the old peer, which must have got
        // its match before. Rejoin depends on this step.
        back.Rooms.ReturnTo(new(2, "1", null) { identity = former.Match!.RoomId }, back.Id);
        back.Rooms.Rejoin();
        return back;
    }

    private RoomHost StartHost(int csVersion = 1)
    {
        // The version travels in the token, and searches with another one don't fit this host. The
        // name stays the same, so a second start with a new version looks like the same host after
        // an update.
        var token = Server.Tokens.IssueHost(new("quarn", csVersion));
        var host = new RoomHost(NewPeer("host", token));
        host.Proxy.Auth(token);
        host.Proxy.Join();
        Until(() => !host.Proxy.waitAuth);
        return host;
    }

    /// <summary>Speaks the room host's side of the room service, and plays no match.</summary>
    private sealed class RoomHost : NetworkListener, ServiceListener
    {
        public RoomHost(Peer peer)
        {
            Peer = peer;
            // From here on the server's messages for the room service arrive at the two OnAccept
            // methods below.
            Proxy = peer.Centre.Register(ServiceNumber.Rooms, this);
        }

        public Peer Peer { get; }
        public VorlanProxy Proxy { get; }
        /// <summary>
        /// Holds one line for each message in order of arrival: a word for a command of the server,
        /// or the code and sender of a player's message, such as "3 from" and the id. Tests wait on
        /// it and count its lines.
        /// </summary>
        public ConcurrentQueue<string> Heard { get; } = [];
        /// <summary>
        /// Each command of the server sets it, so Send speaks to the room named last. A test may
        /// also set it by hand.
        /// </summary>
        public string? RoomId { get; set; }
        public RoomInfo? Room { get; private set; }
        /// <summary>
        /// Set by a join and kept after the match is closed. A wait for non-null therefore works
        /// for the first match only; later ones are awaited by counting joins.
        /// </summary>
        public MatchResult? Match { get; private set; }

        /// <summary>
        /// The code goes out twice, as the message's own and as the second item beside room id and
        /// data. OnAcceptAsync reads the same layout from players' messages.
        /// </summary>
        public void Send(byte what, byte[] data) => Proxy.Send(what, Wire.Encode<object?[]>([RoomId, (int)what, data]));

        /// <summary>A player is out of the match, which is over at once.</summary>
        public void EndFor(Peer player, SyncMessageType why, object value)
        {
            // The result goes first, because the message after it ends the match for everybody.
            Send(6, Wire.Encode(new RoomMessage(Wire.Encode<object?[]>([(int)why, value]), false, player.Id, 1)));
            Send(3, Wire.Encode(new RoomMessage(null, false, "", 2)));
        }

        public bool OnAcceptAsync(byte code, MessageReader message)
        {
            // Code 10 is a command from the server about a room. Everything else is a message of a
            // player, with its code at index 1 and the encoded RoomMessage at index 2.
            if (code != 10)
            {
                var items = new Items(message.ReadObject());
                Heard.Enqueue($"{items.Int(1)} from {Wire.Require<RoomMessage>(items.Bytes(2)).clientId}");
                return true;
            }
            // The fields have no names, so they must be read in the order they were written:
            // command, room id, and for a join the room, a number and the match.
            var body = new BinaryReader(message.Reader()!);
            var command = body.ReadByte();
            RoomId = Field().GetString();
            if (command == 4)
            {
                Room = Wire.Require<RoomInfo>(Field());
                // The number isn't used, but its four bytes must be taken off, or Field would read
                // them as the length of the match.
                body.ReadInt32();
                Match = MatchResult.FromArray(Wire.Require<object?[]>(Field()));
            }
            // Logged only after Room and Match are set, so whoever waits for a "join" finds the
            // new match there. An unknown command becomes "?" and breaks the tests that compare
            // the whole log.
            Heard.Enqueue(
                command switch
                {
                    1 => "close",
                    4 => "join",
                    5 => "start",
                    7 => "hold",
                    _ => "?",
                }
            );
            return true;

            // A field is its length in four bytes, highest first, and then that many bytes: 0, 0,
            // 0, 3 is followed by three. BinaryReader's own ReadInt32 expects the lowest byte
            // first and would get the length wrong.
            byte[] Field() => body.ReadBytes(BinaryPrimitives.ReadInt32BigEndian(body.ReadBytes(4)));
        }

        /// <summary>
        /// Required by the interface. What arrives here is dropped and doesn't show up in Heard.
        /// </summary>
        public void OnAcceptSync(byte code, object?[]? objects) { }
    }
}
