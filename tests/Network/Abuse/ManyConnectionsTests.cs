namespace Hexmarch.Tests;

using System.Net;
using System.Net.Sockets;
using Kiv.Halvex.Network;

/// <summary>A stranger with many connections or many players keeps nobody out.</summary>
public sealed class ManyConnectionsTests : AbuseTest
{
    /// <summary>At its limit of open files the whole program would end.</summary>
    [Fact]
    public void OneAddressOpensOnlySoManyConnections()
    {
        Sockets = Sockets with { ConnectionsOfAnAddress = 5, TcpPort = 0 };
        List<TcpClient> links = [.. Enumerable.Range(0, 10).Select(number => Call(number % 2 == 0 ? Port : TcpPort()))];
        Until(() => links.Count(IsClosed) == 5);
        UntilLogged("127.0.0.1 has 5 connections");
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

    /// <summary>One program can log in as thousands of players, one after the other.</summary>
    [Fact]
    public void AnAddressHasOnlySoManyPlayersAlsoWhileTheyAreAway()
    {
        Sockets = Sockets with { PlayersOfAnAddress = 3 };
        var sessions = new List<string>();
        for (var player = 0; player < 6; player++)
        {
            using var stranger = NewStranger();
            Until(() => stranger.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
            sessions.Add(stranger.Session!);
        }
        Until(() => Server.Centre.SessionCount == 3);
        using var last = Stranger.Again(Port, sessions[^1]);
        Until(() => last.Session == sessions[^1]);
        // Whoever is here counts too. Else an address has twice as many players in matches.
        using var other = NewStranger();
        Until(() => other.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        Until(() => Server.Centre.SessionCount == 3);
        Assert.False(last.IsClosed || other.IsClosed);
    }

    /// <summary>A program can open thousands a second, and each player would have to be looked for among them.</summary>
    [Fact]
    public void TheServersKeepNoSessionOfAClientThatLeavesBeforeItsLogin()
    {
        var known = NewStranger();
        Until(() => known.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        var player = LogInAtGameServer();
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
}
