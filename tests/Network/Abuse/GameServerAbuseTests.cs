namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Security.Cryptography;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using GameRoomEvent = Kiv.Halvex.Logic.RoomEvent;

/// <summary>What a stranger can do to the game server: its time, its memory and what it writes down.</summary>
public sealed class GameServerAbuseTests : AbuseTest
{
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
            using var stranger = LogInAtGameServer(id, "127.0.0.2");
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
        using var stranger = LogInAtGameServer();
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

    /// <summary>The request may have to wait for its turn, which the other requests of the address can delay.</summary>
    [Fact]
    public async Task WhoeverLeavesBeforeTheAnswerGetsNoMoreGuestsThanOthers()
    {
        const string Away = "127.0.0.2";
        Sockets = Sockets with { SilentLink = TimeSpan.FromSeconds(0.5) };
        Assert.Throws<Refusal>(() =>
        {
            for (var guest = 0; guest < 1000; guest++)
                Server.Accounts.SignInGuest($"{guest}", Away);
        });
        var guests = CountGuests();

        using var stranger = Stranger.AtGameServer(Port, Away);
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

    /// <summary>Upon each notice a game loads all its friends again, and somebody may come and go all the time.</summary>
    [Fact]
    public void AGameHearsOnlySoOftenThatItsFriendsHaveChanged()
    {
        var player = NewPlayer();
        using var game = LogInAtGameServer(player);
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

    /// <summary>A program that logs in again and again leaves a session behind each time, with up to a megabyte.</summary>
    [Fact]
    public void SessionsWithoutALinkDoNotFillTheGameServersMemory()
    {
        Sockets = Sockets with { UnreadBytes = 200_000 };
        Server.AddAreas();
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
            var player = LogInAtGameServer();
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
            using var stranger = LogInAtGameServer();
            var preferences = Enumerable.Range(0, 50).SelectMany(key => new[] { $"{key}", new string('v', 1000) });
            stranger.Ask([AuthEvent.UpdatePreference, preferences.ToArray()]);
            Until(() => stranger.HeardPackets.Count(packet => packet.Number(0) == (int)DataType.Ack) == 2);
        }
        Until(() => Server.GameServer.SessionCount == 1);
    }

    [Fact]
    public void OneProgramDoesNotFillTheTableOfTokens()
    {
        var player = NewPlayer();
        var tokens = Enumerable.Range(0, 300).Select(_ => Server.Tokens.Issue(TokenKind.Centre, player)).ToList();
        Assert.Equal(player, Server.Tokens.SubjectOf(TokenKind.Centre, tokens[^1]));
        Assert.InRange(Server.Database.Number($"SELECT COUNT(*) FROM tokens"), 1, 100);
    }
}
