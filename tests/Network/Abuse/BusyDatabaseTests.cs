namespace Hexmarch.Tests;

using System.Net;
using System.Text;
using Hexmarch.Servers;
using Kiv.Ashwyrm;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>Whoever keeps the database busy, or fills the disk, keeps no match waiting.</summary>
public sealed class BusyDatabaseTests : AbuseTest
{
    /// <summary>Somebody who reads and writes huge profiles has it for most of the time.</summary>
    [Fact]
    public void NoMatchWaitsForTheDatabase()
    {
        Time = new HastyTime();
        var peers = StartRoom(people: 2);
        using var stranger = NewStranger();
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

    [Fact]
    public async Task RequestsThatWaitForTheDatabaseKeepNoMatchWaiting()
    {
        using var player = NewStranger();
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

    /// <summary>With a full disk, the database cannot make the file that it would share with other programs.</summary>
    [Fact]
    public void TheServersStartWithAFullDisk()
    {
        var player = NewPlayer();
        var shared = Path.Combine(Server.Options.DataFolder, "servers.db-shm");
        RestartServer(whileDown: () => Directory.CreateDirectory(shared));
        Assert.NotNull(Server.Accounts.Find(player));
    }
}
