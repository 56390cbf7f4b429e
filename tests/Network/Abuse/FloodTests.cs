namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using RoomEvent = Hexmarch.Servers.RoomEvent;

/// <summary>Whoever sends or asks for too much is served slowly, and nobody else is.</summary>
public sealed class FloodTests : AbuseTest
{
    private const string WebSocketRequest =
        "GET /dravin.socket HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
        + "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n";

    [Fact]
    public void WhoeverSendsTooMuchIsReadSlowlyAndTheOthersAreNot()
    {
        const int Flood = 20_000;
        Sockets = Sockets with { TrafficOfALink = Slow(20 << 10) };
        var peer = Connect();
        using var stranger = NewStranger();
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
        Sockets = Sockets with { TrafficOfALink = Slow(16 << 10) };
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

    [Fact]
    public void WhoeverAsksForTooMuchIsReadSlowly()
    {
        Sockets = Sockets with { TrafficOfALink = Slow(1 << 10) };
        // It cannot be packed, so that all of it counts.
        var noise = new byte[4000];
        Random.Shared.NextBytes(noise);
        for (var line = 0; line < 100; line++)
            Server.ChatLog.Add("global:public", "100000", Convert.ToHexString(noise));
        using var stranger = NewStranger();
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

    /// <summary>
    /// Those of a WebSocket get no turn, and would keep the processor from all matches. So would a hundred thousand short turns.
    /// </summary>
    [Theory]
    [InlineData(new byte[] { 0x89, 0x80, 0, 0, 0, 0 }, 5000, 2)]
    [InlineData(new byte[] { 0x82, 0x81, 0, 0, 0, 0, 48 }, 250, 12)]
    public void AFloodOfPingsIsHeldUpForAllConnectionsOfItsAddress(byte[] ping, int pings, int pongLength)
    {
        byte[] open = [0x82, 0x81, 0, 0, 0, 0, 0];
        Sockets = Sockets with { TrafficOfAnAddress = new(atOnce: 25_000, perSecond: 100_000) };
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
        Sockets = Sockets with { TrafficOfAnAddress = new(atOnce: 25_000, perSecond: 100_000) };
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

    /// <summary>A million small numbers travel as 50 KB, and reading them keeps every match waiting for 50 ms.</summary>
    [Fact]
    public void WhatUnpacksToTooMuchIsNotRead()
    {
        Server.AddAreas();
        using var stranger = NewStranger();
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
    public void AMessageThatNeverEndsClosesItsLink()
    {
        using var stranger = new Stranger(Port, token: "");
        stranger.SendPart(new byte[300_000]);
        Until(() => stranger.IsClosed);
    }

    private static Limit Slow(int bytesPerSecond) => new(atOnce: 4 * bytesPerSecond, bytesPerSecond);
}
