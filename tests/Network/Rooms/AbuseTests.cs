namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Text;
using Hexmarch.Servers;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using MessagePack;
using GameRoomEvent = Kiv.Halvex.Logic.RoomEvent;
using RoomEvent = Hexmarch.Servers.RoomEvent;

/// <summary>What a stranger's program can do to the rooms and chats of the centre, and to those who ask the servers.</summary>
public sealed class AbuseTests : ServerTest
{
    private const string Home = "127.0.0.1";
    private const string WebSocketRequest =
        "GET /dravin.socket HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
        + "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n";

    /// <summary>The number of the latest one. <see cref="Stranger.Ask"/> uses 1.</summary>
    private int _questions = 1;

    [Fact]
    public void AFloodOfChatReachesNobodyAndCostsNobodyTheEndOfTheMatch()
    {
        var master = Host(places: 3);
        var member = Join(master);
        using var stranger = Enter(master);
        master.Rooms.StartRoom();
        UntilHeard(member, "start");

        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value(new string('x', 500_000))));
        Cut(member);
        for (var line = 0; line < 5000; line++)
            stranger.Send(new RoomNote(RoomAct.Chat, Data: Value($"line {line}")));
        // Everything before it has been served by then.
        stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value("that is all")));
        Until(() => master.Heard.Any(line => line.Contains("that is all")));
        Assert.InRange(master.Heard.Count(line => line.Contains("says")), 1, 1000);
        Assert.DoesNotContain(master.Heard, line => line.Contains("xxx"));

        master.Rooms.EndRoom();
        ListRooms(master);
        Mend(member);
        Until(() => !member.Rooms.IsRunning());
    }

    [Fact]
    public void WhoeverDoesNotSayWhoTheyAreIsNotKeptInMind()
    {
        var peer = Connect();
        using var stranger = new Stranger(Port, token: "");
        foreach (var size in (int[])[1000, 60_000])
        {
            var room = Pack.Write([2, "1", new byte[size], Array.Empty<byte>()]);
            stranger.Send(new RoomNote(RoomAct.Create, Data: room));
        }
        stranger.Authenticate(Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        Until(() => stranger.HeardNotes(RoomEvent.Create).Any());
        Assert.Equal([1000], ListRooms(peer).Select(room => room.data!.Length));
    }

    [Fact]
    public void WhoeverSendsTooMuchIsReadSlowlyAndTheOthersAreNot()
    {
        const int Flood = 20_000;
        Sockets = Sockets with { BytesPerSecond = 20 << 10 };
        var peer = Connect();
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        for (var ping = 0; ping < Flood; ping++)
            stranger.Send(new Frame((int)VorlanType.Ping, []));

        for (var round = 0; round < 10; round++)
            ListRooms(peer);
        Assert.InRange(stranger.Heard.Count, 1, Flood / 2);
    }

    /// <summary>Each message costs the server a write for each member.</summary>
    [Fact]
    public void WhoeverSpeaksToManyIsReadSlowly()
    {
        const int Members = 5;
        const int Messages = 400;
        Sockets = Sockets with { BytesPerSecond = 16 << 10 };
        var peer = Connect();
        using var master = Create(places: 1 + Members);
        var members = Enumerable.Range(0, Members).Select(_ => Enter(master)).ToList();
        for (var message = 0; message < Messages; message++)
            master.Send(new RoomNote(RoomAct.FromMaster));

        for (var round = 0; round < 10; round++)
            ListRooms(peer);
        Until(() => CountMessages() > 0);
        Assert.InRange(CountMessages(), 1, Messages / 2);
        members.ForEach(member => member.Dispose());

        int CountMessages() => members[0].HeardNotes(RoomEvent.Process).Count();
    }

    [Theory]
    [InlineData("global:public")]
    [InlineData("any other")]
    public void ManyGuestsOfOneAddressDoNotDrownAnOpenChat(string topic)
    {
        var time = new JumpingTime();
        Time = time;
        using var reader = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        reader.Send(Service.Chat.Frame(ChatEvent.Subscribe, topic.GetBytes()));
        Flood();
        Until(() => Lines() >= 20);
        Assert.InRange(Lines(), 20, 40);

        // Nor when they go on and on.
        var before = Lines();
        time.Ahead = TimeSpan.FromSeconds(20);
        Flood();
        Until(() => Lines() >= before + 8);
        Assert.InRange(Lines() - before, 8, 20);

        void Flood()
        {
            for (var guest = 0; guest < 20; guest++)
            {
                using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
                for (var line = 0; line < 5; line++)
                    stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([topic, "spam"])));
                stranger.Send(new Frame((int)VorlanType.Ping, []));
                Until(() => stranger.Heard.Any(frame => frame.Code == (int)VorlanType.Pong));
            }
        }

        int Lines() => reader.Heard.Count(frame => frame.Code == Service.Chat.Frame(ChatEvent.Publish, []).Code);
    }

    /// <summary>One connection can have 64 frames that wait, and an address many connections.</summary>
    [Fact]
    public void AFrameThatMayWaitForTheDatabaseIsShort()
    {
        const string Topic = "any";
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        stranger.Send(Service.Chat.Frame(ChatEvent.Subscribe, Topic.GetBytes()));
        stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([Topic, "long", new byte[100_000]])));
        stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([Topic, "short"])));
        Until(() => Lines().Contains("short"));
        Assert.DoesNotContain("long", Lines());

        string[] Lines() =>
            [
                .. stranger
                    .Heard.Where(frame => frame.Code == Service.Chat.Frame(ChatEvent.Publish, []).Code)
                    .Select(frame => Pack.Read(frame.Body).Text(1)),
            ];
    }

    /// <summary>Each ranked match costs the room host a world, also when its players leave at once.</summary>
    [Fact]
    public void NobodyEntersTheQueueAgainAndAgain()
    {
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        var request = Pack.Write(["", "no such mode", 0, "", Array.Empty<byte>(), 1]);
        for (var time = 0; time < 30; time++)
            stranger.Send(Service.Matchmaking.Frame(MatchType.JoinMatch, request));
        Until(() => Reasons().Length == 30);
        Assert.InRange(Reasons().Count(reason => reason == "unknown_mode"), 10, 20);

        string[] Reasons() =>
            [
                .. stranger
                    .Heard.Where(frame => frame.Code == Service.Matchmaking.Frame(MatchType.MatchFailed, []).Code)
                    .Select(frame => Pack.Read(frame.Body).Text(0)),
            ];
    }

    [Fact]
    public void WhoeverAsksForTooMuchIsReadSlowly()
    {
        Sockets = Sockets with { BytesPerSecond = 1 << 10 };
        // It cannot be packed, so that all of it counts.
        var noise = new byte[4000];
        Random.Shared.NextBytes(noise);
        for (var line = 0; line < 100; line++)
            Server.ChatLog.Add("global:public", "100000", Convert.ToHexString(noise));
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        stranger.Send(Service.Chat.Frame(ChatEvent.Subscribe, "global:public".GetBytes()));
        stranger.Send(new Frame((int)VorlanType.Ping, []));
        Until(() => stranger.Heard.Count > 100);

        using var other = new Stranger(Port, token: "");
        other.Send(new Frame((int)VorlanType.Ping, []));
        Until(() => other.Heard.Any(IsPong));
        Assert.DoesNotContain(stranger.Heard, IsPong);

        // Else a player whose line breaks after hours could not return to the match.
        using var again = Stranger.Again(Port, stranger.Session!);
        again.Send(new Frame((int)VorlanType.Ping, []));
        Until(() => again.Heard.Any(IsPong));

        static bool IsPong(Frame frame) => frame.Code == (int)VorlanType.Pong;
    }

    [Fact]
    public void WhoeverAsksForMuchAndReadsNothingIsDropped()
    {
        Sockets = Sockets with { UnreadBytes = 1 << 20, SessionWithoutLink = Soon, SeatInMatch = Soon, TcpPort = 0 };
        var token = Server.Tokens.Issue(TokenKind.Centre, NewPlayer());
        var noise = new byte[60_000];
        Random.Shared.NextBytes(noise);
        using var stranger = new TcpClient("127.0.0.1", Server.Centre.TcpPort!.Value);
        Say(new Frame((int)VorlanType.Open, []));
        Say(new Frame((int)VorlanType.Auth, [(byte)Service.Rooms, .. token.GetBytes()]));
        Tell(new(RoomAct.Create, Data: Pack.Write([2, "1", Array.Empty<byte>(), Array.Empty<byte>()])));
        Tell(new(RoomAct.Start));
        for (var index = 0; index < 250; index++)
            Say(Service.Rooms.Frame(RoomEvent.Frame, Pack.Write(["", Pack.Write([index, noise])])));
        Tell(new(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
        Tell(new(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
        Until(() => Server.Centre.SessionCount == 0);

        void Tell(RoomNote note) => Say(Service.Rooms.Frame(note.Event, Pack.Write(["", note.ToBytes()])));

        void Say(Frame frame) => stranger.GetStream().Write(frame.ToBytes());
    }

    /// <summary>Up to a megabyte is kept for each of them, and one address can have hundreds.</summary>
    [Fact]
    public void WhatIsKeptForAbsentStrangersCostsNobodyAtAnotherAddressWhatHeHasMissed()
    {
        const int Messages = 10;
        Sockets = Sockets with { UnreadBytes = 2 << 20 };
        using var friend = Create(places: 2);
        var player = SpeakToAbsentMembers(friend, count: 1, Home)[0];
        using var stranger = Create(places: 5, "127.0.0.2");
        SpeakToAbsentMembers(stranger, count: 4, "127.0.0.2");
        // Two of the strangers' have room.
        Until(() => Server.Centre.SessionCount == 5);

        using var again = Stranger.Again(Port, player.Session!);
        again.Send(new RoomNote(RoomAct.Join, friend.HeardNotes(RoomEvent.Create).First().Text));
        again.Send(new RoomNote(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
        Until(() => again.HeardNotes(RoomEvent.Process).Count() == Messages);

        List<Stranger> SpeakToAbsentMembers(Stranger master, int count, string address)
        {
            var members = Enumerable.Range(0, count).Select(_ => Enter(master, address)).ToList();
            master.Send(new RoomNote(RoomAct.Start));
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
        using (Enter(master))
            master.Send(new RoomNote(RoomAct.Start));
        Until(() => master.HeardNotes(RoomEvent.Change).Any(note => note.Act == RoomAct.Line));
        for (var note = 0; note < 1000; note++)
            master.Send(new RoomNote(RoomAct.End, new string('x', 100)));
        Until(() => Server.Centre.SessionCount == 1);
    }

    /// <summary>Packing the longest match keeps all others waiting for 50 ms.</summary>
    [Fact]
    public void TheGuestsOfOneAddressCannotHaveLongMatchesPackedAllTheTime()
    {
        const int Packed = 100_000;
        var rooms = new Rooms(new ServerOptions("") { Time = new JumpingTime() }, new(), dropLinks: _ => { });
        List<CentreSession> players = [.. Enumerable.Range(0, RoomLimits.Places).Select(Player)];
        Send(players[0], new(RoomAct.Create, Data: Pack.Write([RoomLimits.Places, "1", null, null])));
        foreach (var member in players.Skip(1))
            Send(member, new(RoomAct.Join, players[0].Seat!.Room.Id));
        Send(players[0], new(RoomAct.Start));
        for (var frame = 0; frame < 250; frame++)
            rooms.Receive(players[0], RoomEvent.Frame, Pack.Write([frame, new byte[60_000]]));

        var answered = players.ConvertAll(IsAnswered);
        Assert.InRange(answered.SkipLast(1).Count(isAnswered => isAnswered), 3, 6);
        Assert.True(answered[^1], "somebody at another address has to wait too");

        CentreSession Player(int number) => PlayerAt(number == RoomLimits.Places - 1 ? "hers" : "theirs", number);

        bool IsAnswered(CentreSession player)
        {
            var before = player.Sent;
            try
            {
                Send(player, new(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
            }
            catch (InvalidDataException)
            {
                return false;
            }
            return player.Sent - before > Packed;
        }

        void Send(CentreSession player, RoomNote note) => rooms.Receive(player, note.Event, note.ToBytes());
    }

    /// <summary>A room host full of their ranked matches needs the rest of the memory.</summary>
    [Fact]
    public void TheMatchesOfOneAddressDoNotFillTheMemory()
    {
        var options = new ServerOptions("") { Sockets = new() { MatchBytesOfAnAddress = 1 << 20 } };
        var rooms = new Rooms(options, new(), dropLinks: _ => { });
        var hers = Play("hers", frames: 15);
        List<CentreSession> theirs = [.. Enumerable.Range(1, 4).Select(frames => Play("theirs", frames * 2))];

        rooms.Tick();
        Assert.NotNull(hers.Seat);
        Assert.Equal([true, true, true, false], theirs.Select(player => player.Seat is not null));

        CentreSession Play(string address, int frames)
        {
            var master = PlayerAt(address, number: frames);
            Send(new(RoomAct.Create, Data: Pack.Write([1, "1", null, null])));
            Send(new(RoomAct.Start));
            for (var frame = 0; frame < frames; frame++)
                rooms.Receive(master, RoomEvent.Frame, Pack.Write([frame, new byte[60_000]]));
            return master;

            void Send(RoomNote note) => rooms.Receive(master, note.Event, note.ToBytes());
        }
    }

    /// <summary>Else the matches of all others would wait until the last of them has heard thousands of messages.</summary>
    [Fact]
    public void ThosePlayersOfAnAddressWhoDoNotRejoinHearOneAfterTheOtherWhatTheyHaveMissed()
    {
        const int Messages = 100;
        var time = new JumpingTime();
        var options = new ServerOptions("") { Time = time, Sockets = PatientServers.Sockets };
        var rooms = new Rooms(options, new(), dropLinks: _ => { });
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
        Assert.Equal(["1", "11"], HearInATick());
        Assert.Equal(["2"], HearInATick());

        string[] HearInATick()
        {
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

    /// <summary>A million small numbers travel as 50 KB, and reading them keeps every match waiting for 50 ms.</summary>
    [Fact]
    public void WhatUnpacksToTooMuchIsNotRead()
    {
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        stranger.Send(Service.ObjectSync.Frame(SyncEvent.Switch, Pack.Write(["home", .. new object?[20_000]])));
        stranger.Send(Service.ObjectSync.Frame(SyncEvent.Switch, Pack.Write(["home", new byte[200_000]])));
        stranger.Send(new Frame((int)VorlanType.Ping, []));
        Until(() => stranger.Heard.Any(frame => frame.Code == (int)VorlanType.Pong));
        Assert.DoesNotContain(
            stranger.Heard,
            frame => frame.Code / ServiceFrames.EventsOfAService == (int)Service.ObjectSync
        );
    }

    [Fact]
    public void WhoeverSubscribesAgainAndAgainGetsTheKeptLinesOnlySoOften()
    {
        var id = NewPlayer();
        Server.ChatLog.Add("global:public", id, "hello");
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        for (var time = 0; time < 2000; time++)
            stranger.Send(Service.Chat.Frame(ChatEvent.Subscribe, "global:public"u8.ToArray()));
        stranger.Send(new RoomNote(RoomAct.Find));
        Until(() => stranger.Heard.Any(frame => frame.Code / ServiceFrames.EventsOfAService == (int)Service.Rooms));
        Assert.InRange(stranger.Heard.Count(frame => frame.Code / ServiceFrames.EventsOfAService == 1), 2, 1000);
    }

    /// <summary>The game server serves one frame at a time, and a password takes it 70 ms.</summary>
    [Fact]
    public void OneFrameCannotKeepTheGameServerBusy()
    {
        using var stranger = Stranger.AtGameServer(Port);
        stranger.Ask([.. Enumerable.Range(0, 100).Select(name => new object?[] { AuthEvent.Login, $"{name}", "x" })]);
        stranger.Ask([.. Enumerable.Repeat(new object?[] { AuthEvent.Version }, 1000)]);
        Until(() => stranger.Heard.Count >= 200);

        using var other = Stranger.AtGameServer(Port);
        other.Ask([AuthEvent.Version]);
        Until(() => other.Heard.Count >= 3);
        Assert.InRange(stranger.Heard.Count, 200, 1000);

        // Nor can a few frames on connections of their own.
        for (var connection = 0; connection < 5; connection++)
        {
            using var next = Stranger.AtGameServer(Port);
            next.Ask([AuthEvent.Login, $"{connection} a", "x"], [AuthEvent.Login, $"{connection} b", "x"]);
            Until(() => next.HeardPackets.Count() >= 3);
        }
        Assert.InRange(Server.Database.Number($"SELECT COUNT(*) FROM credentials"), 1, 10);
    }

    /// <summary>The request may have to wait for its turn, which the other requests of the address can delay.</summary>
    [Fact]
    public async Task WhoeverLeavesBeforeTheAnswerGetsNoMoreGuestsThanOthers()
    {
        const string Away = "127.0.0.2";
        Sockets = Sockets with { SilentLink = TimeSpan.FromSeconds(0.5) };
        using var stranger = Stranger.AtGameServer(Port, Away);
        Assert.Throws<Refusal>(() =>
        {
            for (var guest = 0; guest < 1000; guest++)
                Server.Accounts.SignInGuest($"{guest}", Away);
        });
        var guests = CountGuests();

        using var isGone = new ManualResetEventSlim();
        var delay = Server.Turns.Take(Away, isGone.Wait);
        stranger.Ask([AuthEvent.Guest]);
        Until(() => stranger.IsClosed);
        isGone.Set();
        await delay;
        await Server.Turns.Take(Away, () => { });
        Assert.Equal(guests, CountGuests());

        long CountGuests() => Server.Database.Number($"SELECT COUNT(*) FROM credentials");
    }

    /// <summary>Each may wait for the database, so all others would wait for a second.</summary>
    [Fact]
    public void TheGameServerAnswersOthersBetweenTheRequestsOfOneFrame()
    {
        const int Names = 150;
        using var other = Stranger.AtGameServer(Port);
        Until(IsAnsweredBetween);

        bool IsAnsweredBetween()
        {
            var id = NewPlayer();
            using var stranger = Stranger.AtGameServer(Port, "127.0.0.2");
            stranger.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, id)]);
            stranger.Ask([
                .. Enumerable.Range(1, Names).Select(name => new object?[] { AuthEvent.ChangeNickName, $"{name}", "" }),
            ]);
            Until(() => LatestName(id) > 0);
            var heard = other.Heard.Count;
            other.Ask([AuthEvent.Version]);
            Until(() => other.Heard.Count > heard);
            return LatestName(id) < Names;
        }

        int LatestName(string id) => int.TryParse(Server.Accounts.Find(id)!.NickName, out var name) ? name : 0;
    }

    /// <summary>A few guests could else fill its memory within seconds.</summary>
    [Fact]
    public void OneFrameCannotAskTheGameServerForLongAnswersAgainAndAgain()
    {
        const int Preferences = 30;
        const int CodesOfAType = 8;
        using var stranger = Stranger.AtGameServer(Port);
        stranger.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, NewPlayer())]);
        var noise = Enumerable.Range(0, Preferences).Select(_ => RandomNumberGenerator.GetHexString(1000));
        stranger.Ask([
            AuthEvent.UpdatePreference,
            noise.Index().SelectMany(pair => new[] { $"{pair.Index}", pair.Item }).ToArray(),
        ]);
        stranger.Ask([.. Enumerable.Repeat(new object?[] { AuthEvent.GetPreference }, 150)]);
        stranger.Send(new Frame((int)DravinType.Ping * CodesOfAType, []));
        Until(() => stranger.Heard.Any(frame => frame.Code == (int)DravinType.Pong * CodesOfAType));
        Assert.InRange(stranger.Heard.Count(frame => frame.Body.Length > Preferences * 1000), 1, 100);
    }

    /// <summary>A program can open thousands a second, and each player would have to be looked for among them.</summary>
    [Fact]
    public void TheServersKeepNoSessionOfAClientThatLeavesBeforeItsLogin()
    {
        var known = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        Until(() => known.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        var player = Stranger.AtGameServer(Port);
        player.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, NewPlayer())]);
        Until(() => player.HeardPackets.Any(packet => packet.Number(0) == (int)DataType.Ack));
        List<Stranger> strangers =
        [
            .. Enumerable.Range(0, 5).Select(_ => Stranger.AtGameServer(Port)),
            .. Enumerable.Range(0, 5).Select(_ => new Stranger(Port, token: "")),
        ];
        Until(() => Server is { GameServer.SessionCount: 6, Centre.SessionCount: 6 });
        strangers.ForEach(stranger => stranger.Dispose());
        known.Dispose();
        player.Dispose();
        Until(() => Server is { GameServer.SessionCount: 1, Centre.SessionCount: 1 });
    }

    /// <summary>One program can log in as thousands of players, one after the other.</summary>
    [Fact]
    public void AnAddressHasAsManyPlayersAsItMayHaveConnectionsAlsoWhileTheyAreAway()
    {
        Sockets = Sockets with { ConnectionsOfAnAddress = 3 };
        var sessions = new List<string>();
        for (var player = 0; player < 6; player++)
        {
            using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
            Until(() => stranger.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
            sessions.Add(stranger.Session!);
        }
        Until(() => Server.Centre.SessionCount == 3);
        using var last = Stranger.Again(Port, sessions[^1]);
        Until(() => last.Session == sessions[^1]);
        // Whoever is here counts too. Else an address has twice as many players in matches.
        using var other = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        Until(() => other.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        Until(() => Server.Centre.SessionCount == 3);
        Assert.False(last.IsClosed || other.IsClosed);
    }

    /// <summary>A program that logs in again and again leaves a session behind each time, with up to a megabyte.</summary>
    [Fact]
    public void SessionsWithoutALinkDoNotFillTheGameServersMemory()
    {
        Sockets = Sockets with { UnreadBytes = 200_000 };
        using var speaker = EnterLobby();
        using var absent = EnterLobby();
        foreach (var player in (Stranger[])[speaker, absent])
        {
            Until(() => Calls(player).Any());
            var token = Calls(player).First().List(3).Text(1);
            player.SendPackets([
                [DataType.Connect, 0, PathOf(GameChannel.GameRoom), $"/?token={token}"],
            ]);
        }

        absent.Dispose();
        Until(() =>
        {
            var message = RandomNumberGenerator.GetBytes(60_000);
            speaker.SendPackets([
                [DataType.Event, 0, PathOf(GameChannel.GameRoom), new object?[] { GameRoomEvent.Process, message }],
            ]);
            return Server.GameServer.SessionCount == 1;
        });

        Stranger EnterLobby()
        {
            var player = Stranger.AtGameServer(Port);
            player.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, NewPlayer())]);
            player.SendPackets([
                [DataType.Connect, 0, PathOf(GameChannel.Lobby), ""],
                [DataType.Event, 0, PathOf(GameChannel.Lobby), new object?[] { SceneEvent.LobbyJoin, "duel" }],
            ]);
            return player;
        }

        static IEnumerable<Fields> Calls(Stranger player) =>
            player.HeardPackets.Where(packet =>
                packet.Kind<DataType>(0) == DataType.Event && packet.List(3).Number(0) == (long)SceneEvent.RoomConnect
            );
    }

    /// <summary>A program can visit thousands of sessions in turn, so that each lives on and keeps what its player has stored.</summary>
    [Fact]
    public void PreferencesOfAbsentPlayersDoNotFillTheGameServersMemory()
    {
        Sockets = Sockets with { UnreadBytes = 200_000, SessionWithoutLink = TimeSpan.FromHours(1) };
        for (var player = 0; player < 3; player++)
        {
            using var stranger = Stranger.AtGameServer(Port);
            stranger.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, NewPlayer())]);
            var preferences = Enumerable.Range(0, 50).SelectMany(key => new[] { $"{key}", new string('v', 1000) });
            stranger.Ask([AuthEvent.UpdatePreference, preferences.ToArray()]);
            Until(() => stranger.HeardPackets.Count(packet => packet.Number(0) == (int)DataType.Ack) == 2);
        }
        Until(() => Server.GameServer.SessionCount == 1);
    }

    /// <summary>A program can visit thousands of sessions in turn, each in an area of its own with two megabytes of objects.</summary>
    [Fact]
    public void ObjectsOfAbsentPlayersDoNotFillTheCentresMemory()
    {
        Sockets = Sockets with { UnreadBytes = 200_000 };
        for (var player = 0; player < 3; player++)
        {
            using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
            stranger.Send(Service.ObjectSync.Frame(SyncEvent.Switch, Pack.Write([$"area {player}"])));
            object[] none = [];
            object?[] request = [1, Array.Empty<byte>(), 0, new[] { new byte[1500] }, none, none];
            var objects = Service.ObjectSync.Frame(SyncEvent.Instance, Pack.Write([.. Enumerable.Repeat(request, 60)]));
            stranger.Send(objects);
            Until(() => stranger.Heard.Any(frame => frame.Code == objects.Code));
        }
        Until(() => Server.Centre.SessionCount == 1);
    }

    /// <summary>All clients of the game server wait meanwhile.</summary>
    [Fact]
    public void AMessageToAWholeGameRoomIsPackedOnce()
    {
        const int Length = 100_000;
        var rooms = new GameRooms();
        var players = Enumerable
            .Range(0, 16)
            .Select(id => new GameSession { AccountId = $"{id}", Channels = { GameChannel.GameRoom } })
            .ToList();
        var token = rooms.Open(players.Select(player => player.PlayerId));
        players.ForEach(player => rooms.Connect(player, token)());
        var sent = players.ConvertAll(player => player.Sent);
        var allocated = GC.GetAllocatedBytesForCurrentThread();
        rooms.Receive(players[0], new([(long)GameRoomEvent.Process, new byte[Length]]));
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - allocated, 0, 20 * Length);
        Assert.Equal(15, players.Where((player, index) => player.Sent > sent[index]).Count());
    }

    /// <summary>A program can leave thousands at the same moment, and all clients of the game server wait while they end.</summary>
    [Fact]
    public async Task PartiesThatEndTogetherDoNotEachWaitForTheDatabase()
    {
        var time = new JumpingTime();
        Time = time;
        var teams = new Teams(new Lobbies(new GameRooms()), _ => null, Server);
        var players = Enumerable.Range(0, 3).Select(_ => new GameSession { AccountId = NewPlayer() }).ToList();
        var topics = players.ConvertAll(player =>
        {
            var name = teams.Found(player, places: 2);
            teams.Connect(player, name)();
            Server.ChatLog.Add(ChatLog.PartyTopic(name), player.PlayerId, "hello");
            teams.Forget(player);
            return ChatLog.PartyTopic(name);
        });
        time.Ahead = TimeSpan.FromMinutes(2);
        var ending = Server.Database.Transaction(() =>
        {
            var ending = Task.Run(teams.RemoveAbsent);
            Until(() => players.TrueForAll(player => Server.Presence.PartyOf(player.PlayerId) is null));
            return ending;
        });
        await ending;
        Assert.All(topics, topic => Assert.Empty(Server.ChatLog.Read(topic)));
    }

    /// <summary>The places of areas are kept until the server restarts, and there are a thousand.</summary>
    [Fact]
    public void WhoeverFillsAllPlacesKeepsNobodyOutOfThem()
    {
        const int EachStranger = 150;
        using var player = Visitor();
        Store(player, place: 0);
        // More than any of the strangers.
        for (var other = 0; other < EachStranger; other++)
            Store(player, 10_000 + other);
        for (var guest = 1; guest <= 7; guest++)
        {
            using var stranger = Visitor("127.0.0.2");
            for (var place = 0; place < EachStranger; place++)
                Store(stranger, guest * EachStranger + place);
            Assert.Empty(Load(stranger, place: -1));
        }
        Store(player, place: 1);

        Assert.Equal([1], Load(player, place: 0));
        Assert.Equal([1], Load(player, place: 1));

        Stranger Visitor(string address = Home)
        {
            var visitor = Stranger.AtGameServer(Port, address);
            visitor.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, NewPlayer())]);
            visitor.SendPackets([
                [DataType.Connect, 0, Area, ""],
                [DataType.Event, 0, Area, new object?[] { AreaEvent.Join, "home" }],
            ]);
            return visitor;
        }

        static void Store(Stranger visitor, int place) =>
            visitor.SendPackets([
                [DataType.Event, 0, Area, new object?[] { AreaEvent.Edit, Place(place), new byte[] { 1 } }],
            ]);

        byte[] Load(Stranger visitor, int place)
        {
            const int Question = 2;
            visitor.Heard.Clear();
            visitor.SendPackets([
                [DataType.Event, Question, Area, new object?[] { AreaEvent.Load, Place(place) }],
            ]);
            Fields[] answers = [];
            Until(() => (answers = [.. visitor.HeardPackets.Where(packet => packet.Number(1) == Question)]).Length > 0);
            return answers[0].List(3).Bytes(0);
        }

        static byte[] Place(int number) => BitConverter.GetBytes(number);
    }

    [Fact]
    public void AMatchOfEmptyFramesComesToAnEndToo()
    {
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
        Add(from: 1);
        log.Add(0, [], DateTimeOffset.UnixEpoch);
        Assert.InRange(log.Count, 2, Frames / 2);
        Add(from: log.Count);
        Assert.Equal(Frames, log.Count);

        void Add(int from)
        {
            for (var frame = from; frame < Frames; frame++)
                log.Add(frame, [], DateTimeOffset.UnixEpoch);
        }
    }

    [Fact]
    public void AWaitingRoomKeepsNoFrames()
    {
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        stranger.Send(
            new RoomNote(RoomAct.Create, Data: Pack.Write([2, "1", Array.Empty<byte>(), Array.Empty<byte>()]))
        );
        SendFrame(0);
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
            stranger.Heard.Clear();
            stranger.Send(new RoomNote(RoomAct.AskForFrames, Data: Pack.Write([0, 0])));
            RoomNote[] answers = [];
            Until(() =>
                (answers = [.. stranger.HeardNotes(RoomEvent.Sync).Where(note => note.Act == RoomAct.Frames)]).Length
                > 0
            );
            var range = Pack.Read(answers[0].Data!);
            return [range.Number(0), range.Number(1)];
        }
    }

    /// <summary>Each message to an area is a write for everybody there, so many objects come in one.</summary>
    [Fact]
    public void AnAreaKeepsNoHugeObjectAndTellsOfManyAtOnce()
    {
        using var stranger = Visitor();
        using var player = Visitor();
        Create(count: 1, size: 100_000);
        Create(count: 200, size: 10);
        Until(() => Objects().Length > 0);
        Assert.Equal(200, Pack.Read(Assert.Single(Objects()).Body).Count);

        void Create(int count, int size)
        {
            object?[] request =
            [
                1,
                new byte[size],
                0,
                Array.Empty<object>(),
                Array.Empty<object>(),
                Array.Empty<object>(),
            ];
            stranger.Send(
                Service.ObjectSync.Frame(SyncEvent.Instance, Pack.Write([.. Enumerable.Repeat(request, count)]))
            );
        }

        Stranger Visitor()
        {
            var visitor = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
            visitor.Send(Service.ObjectSync.Frame(SyncEvent.Switch, Pack.Write(["home"])));
            Until(() => visitor.Heard.Any(frame => IsOf(frame, SyncEvent.Switch)));
            return visitor;
        }

        Frame[] Objects() => [.. player.Heard.Where(frame => IsOf(frame, SyncEvent.Instance))];

        static bool IsOf(Frame frame, SyncEvent what) => frame.Code == Service.ObjectSync.Frame(what, []).Code;
    }

    /// <summary>Each departure is a write for everybody who stays, and one program can have thousands of players who end together.</summary>
    [Fact]
    public void AnAreaHearsOnceOfAllWhoLeaveTogether()
    {
        var areas = new SyncAreas();
        List<CentreSession> players = [.. Enumerable.Range(0, 10).Select(number => PlayerAt("theirs", number))];
        foreach (var player in players)
            areas.Receive(player, SyncEvent.Switch, Pack.Write(["home"]));
        var (own, shared) = (ObjectOf("0"), ObjectOf(""));
        areas.Receive(players[0], SyncEvent.Instance, Pack.Write([own, shared]));

        var heir = players[^2];
        var before = (heir.Sent, players[0].Sent);
        areas.Forget([.. players.SkipLast(2)]);
        Assert.Equal(before.Item2, players[0].Sent);
        // One frame for what is destroyed, and two that name the new agent of the rest.
        Assert.InRange(heir.Sent - before.Item1, 20, 60);

        static object?[] ObjectOf(string owner)
        {
            object[] none = [];
            return [1, Array.Empty<byte>(), 0, none, none, none, owner];
        }
    }

    /// <summary>
    /// The second link would hear all again, and end too. A program can lose the links of a hundred players at once, each with thousands
    /// of messages.
    /// </summary>
    [Fact]
    public void WhoeverLosesAllLinksAtOnceIsToldNothingOnTheLastOfThem()
    {
        const int Lines = 30;
        Sockets = Sockets with { TcpPort = 0, FrameGap = Soon };
        using var master = Create(places: 2);
        using var member = Enter(master);
        master.Send(new RoomNote(RoomAct.Start));
        for (var line = 0; line < Lines; line++)
            member.Send(new RoomNote(RoomAct.Chat, Data: Value($"line {line}")));
        Until(() => master.HeardNotes(RoomEvent.Control).Any() && master.HeardNotes(RoomEvent.Change).Count() >= Lines);

        using var second = new TcpClient("127.0.0.1", Server.Centre.TcpPort!.Value);
        second.GetStream().Write(new Frame((int)VorlanType.Reopen, master.Session!).ToBytes());
        var frameBehindGap = Pack.Write(["", Pack.Write([1, Array.Empty<byte>()])]);
        master.Send(Service.Rooms.Frame(RoomEvent.Frame, frameBehindGap));
        using var heard = new MemoryStream();
        second.GetStream().CopyTo(heard);
        Assert.InRange(heard.Length, 30, 100);
    }

    /// <summary>Half a megabyte of small numbers could fill the servers' memory.</summary>
    [Fact]
    public void AnObjectOfAnAreaTakesLittleMoreMemoryThanItsBytes()
    {
        const int Objects = 2000;
        var numbers = Enumerable.Repeat(0, 1900).ToArray();
        var request = Pack.Write([1, Array.Empty<byte>(), 0, numbers, Array.Empty<int>(), Array.Empty<int>()]);
        var before = GC.GetTotalMemory(forceFullCollection: true);
        var objects = Enumerable.Range(1, Objects).Select(id => new SyncedObject(id, "ann", request)).ToList();
        Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - before, long.MinValue, 100 << 20);
        GC.KeepAlive(objects);
    }

    /// <summary>One frame with a thousand entries of a few bytes kept all matches waiting for 0.2 s.</summary>
    [Fact]
    public void AnEntryThatLeavesTheInfoOfAnObjectAsItIsDoesNotReadAllOfIt()
    {
        object?[] none = [];
        object?[] info = [Enumerable.Repeat(none, 1900).ToArray(), 1];
        var known = new SyncedObject(1, "ann", Pack.Write([1, Array.Empty<byte>(), 0, none, info, none]));
        var entry = Pack.Write([1, QueueType.Info, 0, new object?[] { null, null, new object?[] { null, 2 } }]);
        known.Take(entry);
        var before = GC.GetAllocatedBytesForCurrentThread();
        known.Take(entry);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 1, 20_000);
        info[1] = 2;
        Assert.Equal(Pack.Write(info), ((RawValue)known.Describe(localId: 0)[4]!).Bytes);
    }

    [Fact]
    public void OneProgramFillsNeitherTheFileOfFeedbackNorTheTableOfTokens()
    {
        using var stranger = Stranger.AtGameServer(Port);
        stranger.Ask([.. Enumerable.Repeat(new object?[] { AuthEvent.Feedback, "spam" }, 100)]);
        Until(() => stranger.Heard.Count >= 100);
        Assert.InRange(File.ReadAllLines(Server.FeedbackFile).Length, 1, 50);

        // Before the file is full, somebody has to have read it.
        using var writer = Stranger.AtGameServer(Port, "127.0.0.2");
        for (var message = 0; message < 20; message++)
            writer.Ask([AuthEvent.Feedback, new string('字', 10_000)]);
        Until(() => writer.Heard.Count >= 20);
        Assert.InRange(new FileInfo(Server.FeedbackFile).Length, 100 << 10, 200 << 10);

        var player = NewPlayer();
        var tokens = Enumerable.Range(0, 300).Select(_ => Server.Tokens.Issue(TokenKind.Centre, player)).ToList();
        Assert.Equal(player, Server.Tokens.SubjectOf(TokenKind.Centre, tokens[^1]));
        Assert.InRange(Server.Database.Number($"SELECT COUNT(*) FROM tokens"), 1, 100);
    }

    /// <summary>At its limit of open files the whole program would end.</summary>
    [Fact]
    public void OneAddressOpensOnlySoManyConnections()
    {
        Sockets = Sockets with { ConnectionsOfAnAddress = 5, TcpPort = 0 };
        List<TcpClient> links = [.. Enumerable.Range(0, 10).Select(number => Call(number % 2 == 0 ? Port : TcpPort()))];
        Until(() => links.Count(IsClosed) == 5);
        links[0].Close();
        links[1].Close();
        Until(() => !IsClosed(Call(Port)));

        int TcpPort() => Server.Centre.TcpPort!.Value;

        TcpClient Call(int port) => Own(new TcpClient("127.0.0.1", port));

        static bool IsClosed(TcpClient link) => link.Client.Poll(100_000, SelectMode.SelectRead);
    }

    /// <summary>A game keeps some for its next requests, and a school of sixty may be behind one address.</summary>
    [Fact]
    public void ConnectionsThatRestMakeRoomForNewOnes()
    {
        Sockets = Sockets with { ConnectionsOfAnAddress = 3 };
        using var player = new Stranger(Port, token: "");
        for (var game = 0; game < 5; game++)
        {
            var http = Own(
                new HttpClient(new SocketsHttpHandler { PooledConnectionIdleTimeout = Timeout.InfiniteTimeSpan })
            );
            Until(() => http.GetAsync($"http://127.0.0.1:{Port}/api/campaign/list").ContinueWith(Succeeds).Result);
        }
        Assert.False(player.IsClosed);

        static bool Succeeds(Task<HttpResponseMessage> call) => call is { IsCompletedSuccessfully: true };
    }

    /// <summary>
    /// Those of a WebSocket get no turn, and would keep the processor from all matches. So would a hundred thousand short turns.
    /// </summary>
    [Theory]
    [InlineData(new byte[] { 0x89, 0x80, 0, 0, 0, 0 }, 5000, 2)]
    [InlineData(new byte[] { 0x82, 0x81, 0, 0, 0, 0, 48 }, 250, 12)]
    public void AFloodOfPingsIsHeldUpForAllConnectionsOfItsAddress(byte[] ping, int pings, int pongLength)
    {
        byte[] open = [0x82, 0x81, 0, 0, 0, 0, 0];
        Sockets = Sockets with { BytesPerSecondOfAnAddress = 100_000 };
        var port = Port;
        var begin = Stopwatch.GetTimestamp();
        List<TcpClient> flood = [.. Enumerable.Range(0, 2).Select(_ => Own(new TcpClient("127.0.0.1", port)))];
        byte[] sent =
        [
            .. Encoding.ASCII.GetBytes(WebSocketRequest),
            .. open,
            .. Enumerable.Repeat(ping, pings).SelectMany(bytes => bytes),
        ];
        flood.ForEach(link => link.GetStream().Write(sent));
        Until(() => flood.TrueForAll(link => link.Available > pings * pongLength));
        Assert.True(Stopwatch.GetElapsedTime(begin) > TimeSpan.FromSeconds(0.3));
    }

    /// <summary>A home line carries more of them than a small computer can answer.</summary>
    [Fact]
    public void PingsThatComeOneByOneCountMoreThanTheirBytes()
    {
        const int Pings = 300;
        byte[] ping = [0x89, 0x80, 0, 0, 0, 0];
        Sockets = Sockets with { BytesPerSecondOfAnAddress = 100_000 };
        using var client = new TcpClient("127.0.0.1", Port);
        var stream = client.GetStream();
        stream.Write(Encoding.ASCII.GetBytes(WebSocketRequest));
        var answer = new List<byte>();
        while (!answer.TakeLast(4).SequenceEqual("\r\n\r\n"u8.ToArray()))
            answer.Add((byte)stream.ReadByte());
        var begin = Stopwatch.GetTimestamp();
        for (var count = 0; count < Pings; count++)
        {
            stream.Write(ping);
            stream.ReadExactly(new byte[2]);
        }
        Assert.True(Stopwatch.GetElapsedTime(begin) > TimeSpan.FromSeconds(0.3));
    }

    [Fact]
    public void WhoeverFinishesNoRequestFillsNoMemory()
    {
        const string Request = "POST /api/workshop/map/custom HTTP/1.1\r\nHost: x\r\nContent-Length: 1048576\r\n\r\n";
        byte[] almostAll = [.. Encoding.ASCII.GetBytes(Request), .. new byte[(1 << 20) - 1]];
        var requests = new List<TcpClient>();
        for (var request = 0; request < 40; request++)
        {
            var client = Own(new TcpClient("127.0.0.1", Port));
            requests.Add(client);
            _ = client.Client.SendAsync(almostAll);
        }
        Until(() => requests.Count(request => request.Available > 0) >= 20);

        requests.ForEach(request => request.Dispose());
        using var http = new HttpClient();
        Until(() => !Ask().Contains("invalid_body"));

        string Ask() =>
            http.PostAsync($"http://127.0.0.1:{Port}/api/workshop/map/custom", new StringContent("{}"))
                .Result.Content.ReadAsStringAsync()
                .Result;
    }

    [Fact]
    public void AMessageThatNeverEndsClosesItsLink()
    {
        using var stranger = new Stranger(Port, token: "");
        stranger.SendPart(new byte[300_000]);
        Until(() => stranger.IsClosed);
    }

    [Fact]
    public void WhoeverHasAllConnectionsKeepsNobodyOut()
    {
        Sockets = Sockets with { Connections = 20, TcpPort = 0 };
        var player = Connect();
        for (var number = 0; number < 40; number++)
        {
            var address = IPAddress.Parse($"127.0.0.{number % 2 + 2}");
            var link = Own(new TcpClient(new IPEndPoint(address, 0)));
            link.Connect(IPAddress.Loopback, number % 4 < 2 ? Port : Server.Centre.TcpPort!.Value);
        }
        Connect();
        Assert.True(player.Centre.IsConnected);
    }

    /// <summary>Somebody who reads and writes huge profiles has it for most of the time.</summary>
    [Fact]
    public void NoMatchWaitsForTheDatabase()
    {
        Time = new HastyTime();
        var peers = StartRoom(people: 2);
        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        using var unknown = new Stranger(Port, token: "");
        stranger.Send(new RoomNote(RoomAct.Find));
        Until(() => !stranger.Heard.IsEmpty);
        Server.Database.Transaction(() =>
        {
            stranger.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write(["global:public", "hello"])));
            stranger.Send(Service.Matchmaking.Frame(MatchType.JoinMatch, Pack.Write(["", "match"])));
            unknown.Authenticate("wrong");
            // The menu's chat closes at the start of a battle.
            var topic = "global:public".GetBytes();
            peers[0].Centre.SendByte((byte)Service.Chat, (byte)ChatEvent.UnSubscribe, default, false, topic);
            // The game server's next tick asks for this player's friends.
            Server.Presence.SetOnline(peers[0].Id, true);
            Play(from: 0, to: 50);

            Cut(peers[0]);
            Mend(peers[0]);
            UntilHeard(peers[0], "rejoined");
            Until(peers[0].Rooms.IsMaster);
            Play(from: 50, to: 60);
        });

        void Play(int from, int to)
        {
            for (var frame = from; frame < to; frame++)
            {
                peers[0].Rooms.SendFrame(frame, [1]);
                Until(() => peers[1].Frames.Contains(frame));
            }
        }
    }

    /// <summary>Each wrong token costs three questions to the database.</summary>
    [Fact]
    public void AFloodFromAnAddressWithManyLinksHoldsUpOnlyItself()
    {
        const int Links = 50;
        const int Tokens = 200;
        const int Pings = 300;
        const int ShortestAnswer = 10;
        Sockets = Sockets with { TcpPort = 0 };
        var open = new Frame((int)VorlanType.Open, []).ToBytes();
        var token = new Frame((int)VorlanType.Auth, new byte[48]).ToBytes();
        var ping = new Frame((int)VorlanType.Ping, []).ToBytes();
        var flood = Enumerable.Range(0, Links).Select(_ => Call("127.0.0.2", token, Tokens)).ToList();
        var player = Call("127.0.0.3", ping, Pings);

        Until(() => player.Available >= Pings);
        Assert.InRange(flood.Sum(link => link.Available), 0, Links * Tokens * ShortestAnswer / 2);

        TcpClient Call(string address, byte[] frame, int times)
        {
            var link = Own(new TcpClient(new IPEndPoint(IPAddress.Parse(address), 0)));
            link.Connect(IPAddress.Loopback, Server.Centre.TcpPort!.Value);
            link.GetStream().Write([.. open, .. Enumerable.Repeat(frame, times).SelectMany(bytes => bytes)]);
            return link;
        }
    }

    /// <summary>Many players may be behind one address, and a page of the workshop shows a hundred pictures.</summary>
    [Fact]
    public async Task AGameWithManyQuestionsOpensFewConnections()
    {
        Sockets = Sockets with { ConnectionsOfAnAddress = 10 };
        List<WebCall> calls =
        [
            .. Enumerable.Range(0, 100).Select(_ => new WebCall($"http://127.0.0.1:{Port}/store/thumb/1.png")),
        ];
        await Task.WhenAll(calls.Select(call => call.Finished));
        Assert.All(calls, call => Assert.Equal(404, call.Status));
    }

    /// <summary>The server's other parts stop after the centre, and its port last.</summary>
    [Fact]
    public void WhoeverCallsACentreThatStopsIsSentAwayInSilence()
    {
        var port = Port;
        Server.Centre.Dispose();
        using var late = new Stranger(port, "");
        Until(() => late.IsClosed);
        Assert.Empty(late.Heard);
    }

    /// <summary>A room host reads the messages of all its matches on one thread.</summary>
    [Fact]
    public void AFloodForTheMasterOfAMatchIsHeldUpAtTheServer()
    {
        Sockets = Sockets with { GameMessagesPerSecond = 10 };
        var master = Host(places: 2);
        using var stranger = Enter(master);
        stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value(new string('x', 10_000))));
        for (var message = 0; message < 1000; message++)
            stranger.Send(new RoomNote(RoomAct.FromMember, Data: Value($"number {message}")));
        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value("done")));
        Until(() => master.Heard.Any(line => line.Contains("says done")));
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
        var rooms = new Rooms(new ServerOptions("") { Time = new JumpingTime() }, new(), dropLinks: _ => { });
        var host = new CentreSession { Host = new("", 1) };
        List<CentreSession> players = [.. Enumerable.Range(0, Guests).Select(number => PlayerAt("theirs", number))];
        players.Add(PlayerAt("hers", Guests));
        foreach (var player in players)
            rooms.Start(rooms.SetUp(host, places: 2, Json.Object(), _ => []), new(0, []), [player], absent: []);

        var heard = players.ConvertAll(player => Enumerable.Range(0, Messages).Count(_ => IsHeard(player)));
        Assert.InRange(heard.SkipLast(1).Sum(), 10 * Messages, Guests * Messages / 2);
        Assert.Equal(Messages, heard[^1]);

        bool IsHeard(CentreSession player)
        {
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
        Sockets = Sockets with { GameMessagesPerSecond = new SocketOptions().GameMessagesPerSecond };
        using var master = Create(places: 2);
        using var stranger = Enter(master);
        for (var message = 0; message < 250; message++)
            stranger.Send(new RoomNote(act, Data: new byte[size]));
        stranger.Send(new RoomNote(RoomAct.Leave));
        Until(() => master.HeardNotes(RoomEvent.Exit).Any());
        Assert.InRange(master.Heard.Sum(frame => frame.Body.Length), size, most);
    }

    /// <summary>It would be kept for each player who is away, with all others that the master sends in a minute.</summary>
    [Fact]
    public void AMastersNoteWithAHugeIdReachesNobody()
    {
        using var master = Create(places: 2);
        using var guest = Enter(master);
        master.Send(new RoomNote(RoomAct.ChangeRoom, new string('x', 100_000), [1]));
        master.Send(new RoomNote(RoomAct.ChangeRoom, Data: [2]));
        Until(() => guest.HeardNotes(RoomEvent.Change).Any(note => note.Data is [2]));
        Assert.DoesNotContain(guest.HeardNotes(RoomEvent.Change), note => note.Data is [1]);
    }

    /// <summary>The server keeps that farewell with the guest's session, and one address can have thousands of them.</summary>
    [Fact]
    public void AMasterAddsNothingToTheFarewellOfWhoeverIsSentAway()
    {
        using var master = Create(places: 2);
        using var guest = Enter(master);
        Until(() => master.HeardNotes(RoomEvent.Join).Any());
        var id = master.HeardNotes(RoomEvent.Join).First().ClientId;
        master.Send(new RoomNote(RoomAct.Kick, id, new byte[100_000]));
        Until(() => guest.HeardNotes(RoomEvent.Exit).Any());
        var farewell = guest.HeardNotes(RoomEvent.Exit).First();
        Assert.Equal((RoomAct.Kick, id, 0), (farewell.Act, farewell.ClientId, farewell.Size));
    }

    /// <summary>Each makes the master's game seat everybody anew.</summary>
    [Fact]
    public void AGuestCannotKeepTheMastersGameBusyWithNews()
    {
        var master = Host(places: 2);
        using var stranger = Enter(master);
        for (var news = 0; news < 1000; news++)
            stranger.Send(new RoomNote(RoomAct.Ready, State: news % 2 == 0));
        stranger.Send(new RoomNote(RoomAct.Chat, Data: Value("done")));
        Until(() => master.Heard.Any(line => line.Contains("says done")));
        Assert.InRange(master.Heard.Count(line => line.Contains("ready")), 1, 100);
    }

    /// <summary>The master's game sends the whole room for each, and what the master writes waits behind that.</summary>
    [Theory]
    [InlineData(1 << 10, 20, 60)]
    [InlineData(24 << 10, 5, 25)]
    public void GuestsOfOneAddressHaveNoMoreNewsTogether(int bytesOfRoom, int least, int most)
    {
        var master = Host(places: 8, new('x', bytesOfRoom));
        List<Stranger> guests = [];
        for (var guest = 0; guest < 7; guest++)
        {
            var stranger = Own(new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()), "127.0.0.2"));
            guests.Add(stranger);
            stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
            for (var news = 0; news < 15; news++)
                stranger.Send(new RoomNote(RoomAct.Ready, State: news % 2 == 0));
            stranger.Send(new RoomNote(RoomAct.Chat, Data: Value($"done {guest}")));
        }
        Until(() => Enumerable.Range(0, 7).All(guest => master.Heard.Any(line => line.Contains($"says done {guest}"))));
        Assert.InRange(master.Heard.Count(line => line.Contains("ready")), least, most);
    }

    /// <summary>Each departure is a notice on the master's screen, and guest accounts are free.</summary>
    [Fact]
    public void GuestsOfOneAddressCannotComeAndGoWithoutEnd()
    {
        const int Guests = 30;
        var master = Host(places: 3);
        for (var guest = 0; guest < Guests; guest++)
        {
            using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()), "127.0.0.2");
            stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
            Until(() => stranger.HeardNotes(RoomEvent.JoinResponse).Any());
            var answer = stranger.HeardNotes(RoomEvent.JoinResponse).First();
            Assert.True(answer.State || answer.Text == RoomLimits.TooManyJoins);
            stranger.Send(new RoomNote(RoomAct.Leave));
        }
        Join(master);
        Assert.InRange(master.Heard.Count(line => line.EndsWith(" joins")), RoomLimits.Places + 1, Guests - 5);
    }

    /// <summary>
    /// A program can do so hundreds of times a second, and a member's game hears only so much. So it would miss the host's words.
    /// </summary>
    [Fact]
    public void WhoeverReturnsToAWaitingRoomIsNoNewsToThoseWhoDidNotMissHim()
    {
        var master = Host(places: 2);
        var guest = Join(master);
        for (var visit = 1; visit <= 3; visit++)
        {
            Cut(guest);
            Mend(guest);
            UntilHeard(guest, "reconnect True", visit);
        }
        guest.Rooms.SendChat("here");
        UntilHeard(master, $"{guest.Id} says here");
        Assert.DoesNotContain($"{guest.Id}'s line works", master.Heard);
    }

    [Fact]
    public void WhoeverIsSentAwayFromARoomKeepsNoFriendOut()
    {
        const string Abroad = "127.0.0.2";
        var master = Host(places: 2);
        var (stranger, neighbour) = (NewPlayer(), NewPlayer());

        Assert.Equal("admitted", Join(stranger, Abroad));
        SendAway(stranger);
        Assert.Equal("sent_away", Join(stranger, Abroad));
        Assert.Equal("sent_away", Join(stranger, "127.0.0.3"));
        Assert.Equal("sent_away", Join(NewPlayer(), Abroad));

        // The master's own address stays open.
        Assert.Equal("admitted", Join(neighbour, Home));
        SendAway(neighbour);
        Assert.Equal("sent_away", Join(neighbour, Home));
        var friend = NewPlayer();
        Assert.Equal("admitted", Join(friend, Home));

        void SendAway(string id)
        {
            master.Rooms.Kick(id);
            UntilHeard(master, $"{id} leaves");
        }

        // Whoever is sent away has no link any more, which must not hide the address.
        string Join(string id, string address)
        {
            using var visitor = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id), address);
            visitor.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
            Until(() => visitor.HeardNotes(RoomEvent.JoinResponse).Any());
            var answer = visitor.HeardNotes(RoomEvent.JoinResponse).First();
            if (!answer.State)
                return answer.Text;
            UntilHeard(master, $"{id} joins");
            return "admitted";
        }
    }

    /// <summary>The list once told the password to everybody, and only the joiner's own game asked for it.</summary>
    [Fact]
    public void WhoeverDoesNotKnowARoomsPasswordNeitherReadsItNorGetsASeat()
    {
        const string Password = "448658";
        var record = Pack.Write(["r", .. new object?[10], Password, false, "normal"]);
        var master = Connect();
        master.Rooms.CreateRoom(record, 2, "1");
        UntilHeard(master, "admitted");
        // No reader must fall over what anybody may list.
        var other = Connect();
        other.Rooms.CreateRoom([0x9C, .. Enumerable.Repeat((byte)0x91, 60_000)], 2, "1");
        UntilHeard(other, "admitted");

        using var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()), "127.0.0.2");
        stranger.Send(new RoomNote(RoomAct.Find));
        Until(() => stranger.HeardNotes(RoomEvent.Discovery).Any());
        Assert.Equal(2, Pack.Read(stranger.HeardNotes(RoomEvent.Discovery).First().Data!).List(0).Count);
        stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
        for (var guess = 100_000; guess < 100_015; guess++)
            Join(stranger, $"{guess}");
        Until(() => Answers(stranger).Count == 16);
        Assert.Equal(["wrong_password", "too_many_passwords"], Answers(stranger).Distinct());
        Assert.DoesNotContain(stranger.Heard, frame => frame.Body.AsSpan().IndexOf(Password.GetBytes()) >= 0);

        // An honest player may mistype it.
        var friend = Connect();
        ListRooms(friend);
        foreach (var typed in (string[])["448685", Password])
        {
            friend.Rooms.Password = typed;
            friend.Rooms.Join(master.Rooms.CurrentRoom!.identity!, "1");
            UntilHeard(friend, typed == Password ? "admitted" : "refused: wrong_password");
        }
        Assert.Equal(record, friend.Rooms.CurrentRoom!.data);
        UntilHeard(master, $"{friend.Id} joins");
        Assert.Single(master.Heard, line => line.EndsWith(" joins"));
        Assert.Equal(friend.Rooms.LocalClient.data, Assert.Single(master.Rooms.GetAllClient()).data);

        void Join(Stranger joiner, string password) =>
            joiner.Send(
                new Frame(
                    Service.Rooms.Frame(RoomEvent.Join, []).Code,
                    Pack.Write([
                        "",
                        Pack.Write([
                            Pack.Write(["{}"u8.ToArray(), password]),
                            false,
                            master.Rooms.CurrentRoom!.identity,
                            (int)JoinSubType.Locked,
                        ]),
                    ])
                )
            );

        static List<string> Answers(Stranger joiner) =>
            [.. joiner.HeardNotes(RoomEvent.JoinResponse).Select(answer => answer.State ? "admitted" : answer.Text)];
    }

    /// <summary>The master could send away only one of the player's seats.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void APlayerHasOneSeatHoweverManyConnections(bool takesFormerSessionUp)
    {
        var master = Host(places: 4);
        var friend = Connect();
        var id = NewPlayer();
        var former = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        Join(former);
        UntilHeard(master, $"{id} joins");
        master.Rooms.StartRoom();
        Until(() => former.HeardNotes(RoomEvent.Control).Any());
        former.Dispose();
        UntilHeard(master, $"{id}'s line is broken");

        using var second = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        Until(() => second.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        using var again = takesFormerSessionUp ? Stranger.Again(Port, former.Session!) : null;
        Until(() => again is not { Session: null });
        master.Rooms.EndRoom();
        Until(() => !ListRooms(friend)[0].running);
        Join(second);
        Until(() => second.Heard.Any(IsAnswer));
        Assert.Equal(2, ListRooms(friend)[0].clients);

        static bool IsAnswer(Frame frame) =>
            frame.Code == (int)VorlanType.AuthError
            || frame.Code == Service.Rooms.Frame(RoomEvent.JoinResponse, []).Code;

        void Join(Stranger stranger) =>
            stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
    }

    [Fact]
    public void WhoeverWasSentAwayByMistakeMayComeBackAfterAMinute()
    {
        var time = new JumpingTime();
        var room = new Room("", time) { Places = 2, Data = [] };
        var player = new CentreSession { PlayerId = "100000" };
        room.KeepOut(room.Admit(player, []));
        time.Ahead = TimeSpan.FromSeconds(30);
        Assert.True(room.KeepsOut(player));
        time.Ahead = TimeSpan.FromSeconds(61);
        Assert.False(room.KeepsOut(player));
    }

    [Fact]
    public void TheListOfRoomsIsMadeOnceForAllWhoAsk()
    {
        Sockets = Sockets with { RoomListAge = TimeSpan.FromHours(1) };
        var peer = Connect();
        Assert.Empty(ListRooms(peer));
        Host(places: 2);
        Assert.Empty(ListRooms(peer));
    }

    /// <summary>Each call puts all members into the queue, whatever they do.</summary>
    [Fact]
    public void ACaptainCallsThePartyToTheQueueOnlySoOften()
    {
        const int Found = 2,
            Call = 3;
        byte[] lobby = [(byte)GameChannel.Lobby],
            team = [(byte)GameChannel.Team];
        using var captain = Stranger.AtGameServer(Port);
        captain.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, NewPlayer())]);
        captain.SendPackets([
            [DataType.Connect, 0, lobby, ""],
            [DataType.Event, Found, lobby, new object?[] { SceneEvent.TeamCreate, 3 }],
        ]);
        Until(() => AnswersTo(Found).Count == 1);
        captain.SendPackets([
            [DataType.Connect, 0, team, $"/?token={AnswersTo(Found)[0].List(3).Text(0)}"],
        ]);
        object?[] call = [DataType.Event, Call, team, new object?[] { TeamEvent.JoinLobby, "ranked" }];
        captain.SendPackets([.. Enumerable.Repeat(call, 50)]);
        Until(() => AnswersTo(Call).Count == 50);
        Assert.InRange(AnswersTo(Call).Count(answer => answer.List(3).Flag(0)), 1, 10);

        List<Fields> AnswersTo(int question) => [.. captain.HeardPackets.Where(packet => packet.Number(1) == question)];
    }

    /// <summary>Each visit ends the party's search, and its captain cannot send away who is in another party by then.</summary>
    [Fact]
    public void WhoeverLeavesAPartyForAnotherNeedsANewInvitation()
    {
        var (anna, ben) = (NewPlayer(), NewPlayer());
        Befriend(anna, ben);
        using var captain = EnterLobby(anna);
        using var guest = EnterLobby(ben);
        var party = FoundParty(captain, anna);
        Assert.True(AsksIntoParty(captain, ben));
        EnterParty(guest, ben, party);

        var other = FoundParty(guest, ben);
        ExpectNoWayInto(party, guest);
        Assert.Equal(other, Server.Presence.PartyOf(ben)!.Name);
    }

    /// <summary>One person with three accounts could else be in the party all the time, and it could never search.</summary>
    [Fact]
    public void WhoeverIsSentAwayFromAPartyDoesNotComeBackAsSomebodyElse()
    {
        const string Abroad = "127.0.0.2";
        var (anna, eve, eva, ewa) = (NewPlayer(), NewPlayer(), NewPlayer(), NewPlayer());
        foreach (var (one, other) in new[] { (anna, eve), (eve, eva), (eve, ewa), (eva, ewa) })
            Befriend(one, other);
        using var captain = EnterLobby(anna);
        using var first = EnterLobby(eve, Abroad);
        using var second = EnterLobby(eva, Abroad);
        using var third = EnterLobby(ewa, Abroad);
        var party = FoundParty(captain, anna);
        Assert.True(AsksIntoParty(captain, eve));
        EnterParty(first, eve, party);
        Assert.True(AsksIntoParty(first, eva));
        Assert.True(AsksIntoParty(first, ewa));
        EnterParty(second, eva, party);

        SendAway(eve);
        ExpectNoWayInto(party, third);
        Assert.False(AsksIntoParty(second, ewa));
        Assert.False(AsksIntoParty(second, eve));
        SendAway(eva);
        Assert.True(AsksIntoParty(captain, eve));
        EnterParty(first, eve, party);

        void SendAway(string player)
        {
            captain.SendPackets([
                [DataType.Event, 0, PathOf(GameChannel.Team), new object?[] { TeamEvent.KickPlayer, player }],
            ]);
            Until(() => Server.Presence.PartyOf(player) is null);
        }
    }

    private Stranger EnterLobby(string player, string address = Home)
    {
        var stranger = Stranger.AtGameServer(Port, address);
        stranger.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, player)]);
        stranger.SendPackets([
            [DataType.Connect, 0, PathOf(GameChannel.Lobby), ""],
        ]);
        Until(() => Server.Presence.IsOnline(player));
        return stranger;
    }

    private string FoundParty(Stranger founder, string player)
    {
        var name = Ask(founder, GameChannel.Lobby, SceneEvent.TeamCreate, 3).List(3).Text(0);
        EnterParty(founder, player, name);
        return name;
    }

    private bool AsksIntoParty(Stranger member, string friend) =>
        Ask(member, GameChannel.Team, TeamEvent.InvitePlayer, friend).List(3).Flag(0);

    private void EnterParty(Stranger player, string playerId, string name)
    {
        GoToParty(player, name);
        Until(() => Server.Presence.PartyOf(playerId)?.Name == name);
    }

    private void ExpectNoWayInto(string party, Stranger player)
    {
        GoToParty(player, party);
        Until(() => player.HeardPackets.Any(packet => packet.Kind<DataType>(0) == DataType.Error));
    }

    private static void GoToParty(Stranger player, string name) =>
        player.SendPackets([
            [DataType.Connect, 0, PathOf(GameChannel.Team), $"/?token={name}"],
        ]);

    private Fields Ask(Stranger player, GameChannel channel, params object?[] request)
    {
        var number = ++_questions;
        player.SendPackets([
            [DataType.Event, number, PathOf(channel), request],
        ]);
        Until(() => player.HeardPackets.Any(packet => packet.Number(1) == number));
        return player.HeardPackets.Last(packet => packet.Number(1) == number);
    }

    /// <summary>Upon each notice a game loads all its friends again, and somebody may come and go all the time.</summary>
    [Fact]
    public void AGameHearsOnlySoOftenThatItsFriendsHaveChanged()
    {
        var player = NewPlayer();
        using var game = Stranger.AtGameServer(Port);
        game.Ask([AuthEvent.Auth, Server.Tokens.Issue(TokenKind.Login, player)]);
        var clock = Stopwatch.StartNew();
        for (var change = 0; change < 20; change++)
        {
            Server.Presence.Inform(player);
            Thread.Sleep(150);
        }
        Assert.InRange(Notices(), 1, 4 + clock.Elapsed.TotalSeconds);
        // The last change is always told, if need be later.
        var heard = Notices();
        Server.Presence.Inform(player);
        Until(() => Notices() > heard);

        int Notices() =>
            game.HeardPackets.Count(packet =>
                packet.Kind<DataType>(0) == DataType.Event && packet.List(3).Number(0) == (int)AuthEvent.EventNotice
            );
    }

    [Fact]
    public void WhoeverComesAgainHasNoNewFriendRequests()
    {
        var (victim, player) = (NewPlayer(), NewPlayer());
        var token = Server.Tokens.Issue(TokenKind.Login, player);
        var accepted = 0;
        for (var visit = 0; visit < 5; visit++)
        {
            using var stranger = Stranger.AtGameServer(Port);
            stranger.Ask([AuthEvent.Auth, token]);
            for (var request = 0; request < 10; request++)
                stranger.Ask([AuthEvent.InviteFriend, victim], [AuthEvent.ConfirmFriend, victim, false]);
            Until(() => Answers(stranger).Count() == 21);
            accepted += Answers(stranger).Count(packet => packet.Kind<DataType>(0) == DataType.Ack) - 11;
        }
        Assert.InRange(accepted, 1, 20);

        static IEnumerable<Fields> Answers(Stranger stranger) =>
            stranger.HeardPackets.Where(packet => packet.Number(1) == 1);
    }

    /// <summary>What a member of a party says goes to all others.</summary>
    [Fact]
    public void WhoeverLogsInAnewMayNotAskTheGameServerMore()
    {
        var token = Server.Tokens.Issue(TokenKind.Login, NewPlayer());
        var answers = 0;
        for (var visit = 0; visit < 5; visit++)
        {
            using var stranger = Stranger.AtGameServer(Port);
            stranger.Ask([AuthEvent.Auth, token]);
            stranger.Ask([.. Enumerable.Repeat(new object?[] { AuthEvent.Version }, 150)]);
            stranger.Send(new Frame((int)DravinType.Ping * 8, []));
            Until(() => stranger.Heard.Any(frame => frame.Code == (int)DravinType.Pong * 8));
            answers += stranger.HeardPackets.Count(packet => packet.Kind<DataType>(0) == DataType.Ack);
        }
        Assert.InRange(answers, 150, 500);
    }

    /// <summary>With a full disk, the database cannot make the file that it would share with other programs.</summary>
    [Fact]
    public void TheServersStartWithAFullDisk()
    {
        var player = NewPlayer();
        var shared = Path.Combine(Server.Options.DataFolder, "servers.db-shm");
        RestartServer(whileDown: () => Directory.CreateDirectory(shared));
        Assert.NotNull(Server.Accounts.Find(player));
    }

    [Fact]
    public async Task RequestsThatWaitForTheDatabaseKeepNoMatchWaiting()
    {
        using var player = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()));
        using var http = new HttpClient();
        using var isBusy = new ManualResetEventSlim();
        using var release = new ManualResetEventSlim();

        // The login needs the database.
        Ping(1);
        var busy = new Thread(() =>
            Server.Database.Transaction(() =>
            {
                isBusy.Set();
                release.Wait();
            })
        );
        busy.Start();
        isBusy.Wait();
        var requests = Enumerable
            .Range(0, 500)
            .Select(_ => http.GetAsync($"http://127.0.0.1:{Port}/api/announcement/list"))
            .ToList();

        try
        {
            for (var number = 2; number <= 6; number++)
                Ping(number);
            Assert.DoesNotContain(requests, request => request.IsCompleted);
        }
        finally
        {
            release.Set();
        }
        Assert.All(await Task.WhenAll(requests), answer => Assert.Equal(HttpStatusCode.OK, answer.StatusCode));

        void Ping(int number)
        {
            player.Send(new Frame((int)VorlanType.Ping, []));
            Until(() => player.Heard.Count(frame => frame.Code == (int)VorlanType.Pong) == number);
        }
    }

    /// <summary>
    /// Every menu asks for the match that its player has left. The centre may be busy just then, and a program could ask again and again.
    /// </summary>
    [Theory]
    [InlineData("GET")]
    [InlineData("DELETE")]
    public void WhoeverAsksForTheirMatchKeepsNobodyWaitingForTheDatabase(string method)
    {
        var player = NewPlayer();
        using var http = new HttpClient();
        using var request = new HttpRequestMessage(new(method), $"http://127.0.0.1:{Port}/api/auth/match");
        var settings = Server.Options.Settings;
        request.Headers.Add("noise", "noise");
        request.Headers.Add("sign", Api.Sign(settings.AppKey, settings.AppSecret, "noise"));
        request.Headers.Add("token", Server.Tokens.Issue(TokenKind.Login, player));
        using var isBusy = new ManualResetEventSlim();
        using var release = new ManualResetEventSlim();
        using var stranger = new Stranger(Port, token: "");
        var sink = PlatformLog.Sink;
        AtEnd(() => PlatformLog.Sink = sink);
        // The centre writes this under its lock.
        PlatformLog.Sink = (_, _) =>
        {
            isBusy.Set();
            release.Wait();
        };
        stranger.Send(new Frame((int)VorlanType.Open, []));
        isBusy.Wait();

        var answer = http.SendAsync(request);
        try
        {
            Thread.Sleep(Soon);
            var login = Task.Run(() => Server.Accounts.Find(player));
            Until(() => login.IsCompleted);
            Assert.False(answer.IsCompleted);
        }
        finally
        {
            release.Set();
        }
        Until(() => answer.IsCompletedSuccessfully);
    }

    private static byte[] Area => [(byte)GameChannel.Area];

    private static byte[] PathOf(GameChannel channel) => [(byte)channel];

    /// <summary>Apart from all servers.</summary>
    private static CentreSession PlayerAt(string address, int number)
    {
        var player = new CentreSession { PlayerId = $"{number}" };
        player.CarryOn(new WebSocketLink(new ClientWebSocket(), "") { Address = address });
        return player;
    }

    private static byte[] Value(string text) => MessagePackSerializer.Serialize(text);

    /// <summary>A room whose master is a stranger too.</summary>
    private Stranger Create(int places, string address = Home)
    {
        var master = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()), address);
        master.Send(
            new RoomNote(RoomAct.Create, Data: Pack.Write([places, "1", Array.Empty<byte>(), Array.Empty<byte>()]))
        );
        Until(() => master.HeardNotes(RoomEvent.Create).Any());
        return master;
    }

    private Stranger Enter(Stranger master, string address = Home)
    {
        var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, NewPlayer()), address);
        stranger.Send(new RoomNote(RoomAct.Join, master.HeardNotes(RoomEvent.Create).First().Text, "{}"u8.ToArray()));
        Until(() => stranger.HeardNotes(RoomEvent.JoinResponse).Any());
        return stranger;
    }

    private Stranger Enter(Peer master)
    {
        var id = NewPlayer();
        var stranger = new Stranger(Port, Server.Tokens.Issue(TokenKind.Centre, id));
        stranger.Send(new RoomNote(RoomAct.Join, master.Rooms.CurrentRoom!.identity!, "{}"u8.ToArray()));
        UntilHeard(master, $"{id} joins");
        return stranger;
    }
}
