namespace Hexmarch.Tests;

using System.Buffers.Binary;
using System.Diagnostics;
using System.Text;
using Hexmarch.Servers;
using Kiv.Ashwyrm;
using Kiv.ClientServer;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using RoomEvent = Hexmarch.Servers.RoomEvent;

/// <summary>Many players share one address, and each does what anybody else may do.</summary>
public sealed class SchoolTests : BackendTest
{
    private const string OpenChat = "global:public";

    private static readonly int Line = Service.Chat.Frame(ChatEvent.Publish, []).Code,
        Failure = Service.Matchmaking.Frame(MatchType.MatchFailed, []).Code,
        HostCommand = Service.Rooms.Frame(RoomEvent.HostCommand, []).Code,
        Success = Service.Matchmaking.Frame(MatchType.MatchSuccess, []).Code;

    private int? _tcpPort;

    protected override SocketOptions Sockets => PatientServers.Sockets with { TcpPort = _tcpPort };

    [Fact]
    public void ThirtyPupilsOfOneAddressStandOnTheBoardPublishChatAndMeet()
    {
        List<Pupil> pupils = [.. Enumerable.Range(1, 30).Select(number => Join($"pupil {number}"))];
        var ranking = Server.Leaderboards.Ranking("challenge-1", start: 0, limit: 100);
        Assert.Equal(pupils.Select(pupil => pupil.Id), ranking.Select(row => row.Player.Id));

        pupils.ForEach(pupil => LikeTheOthers(pupil, pupils));
        var maps = Server.Maps.List(new(ranking[0].Player) { Classes = "stage" });
        Assert.Equal(
            pupils.Select(pupil => (pupil.Map, 29)).Reverse(),
            maps.Select(map => (map["map_no"].Text, map["like_number"].Int))
        );

        List<Stranger> clients = [.. pupils.Select(pupil => Connect(pupil.Id, "127.0.0.1"))];
        using var outsider = Connect(Server.Accounts.SignInGuest("outsider").Id, "127.0.0.9");
        Chat(outsider, clients);
        PressBattle(clients);
        clients.ForEach(client => client.Dispose());
    }

    /// <summary>A whole school on a day of tournaments. Each pupil keeps a line to the game server, and one or two to the centre.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData(0)]
    public void AHundredAndTwentyPupilsPlayTwoMatchesEach(int? tcpPort)
    {
        _tcpPort = tcpPort;
        Restart();
        var port = Server.EndPoint.Port;
        List<Stranger> lines = [],
            pupils = [];
        for (var number = 0; number < 120; number++)
        {
            lines.Add(Stranger.AtGameServer(port));
            var pupil = Connect(Server.Accounts.SignInGuest($"pupil {number}").Id, "127.0.0.1");
            pupils.Add(pupil);
            Until(() => pupil.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
            if (Server.Centre.TcpPort is { } tcp)
                pupil.MoveToTcp(tcp);
        }
        using var host = StartRoomHost();
        foreach (var room in Meet(pupils, host))
        {
            var end = new RoomNote(RoomAct.Disband);
            host.Send(Service.Rooms.Frame(end.Event, Pack.Write([room, end.Event, end.ToBytes()])));
        }
        // One of each pair still reads the report.
        var eager = pupils.Where((_, number) => number % 2 == 0).ToList();
        eager.ForEach(pupil => pupil.Send(new RoomNote(RoomAct.Leave)));
        Assert.Equal(30, Meet(eager, host).Count);
        Api.InitializeHttpClient();
        LogIn("a teacher");
        pupils.Concat(lines).ToList().ForEach(line => line.Dispose());
    }

    /// <summary>A new player wins a map of the campaign and publishes an own one.</summary>
    private Pupil Join(string name)
    {
        var id = LogIn(name);
        Change(done => Map.Event("challenge", "1", "battle_success", J("{'value':50}"), done));
        var map = Fetch(done => Map.CustomCreate(name, "", "battle", "stage", J("{}"), null, "1", done))["map_no"].Text;
        Server.Maps.Receive(map, [1]);
        Change(done => Map.CustomConfirm(map, done));
        return new(name, id, map);
    }

    private void LikeTheOthers(Pupil pupil, List<Pupil> all)
    {
        LogIn(pupil.Name);
        List<string> errors = [];
        Host.Run(
            () =>
            {
                foreach (var other in all.Where(other => other != pupil))
                    Map.CustomLike(other.Map, "do", (_, error) => errors.Add(error));
            },
            () => errors.Count == all.Count - 1
        );
        Assert.All(errors, error => Assert.Equal("", error));
    }

    private Stranger Connect(string playerId, string address) =>
        new(Server.EndPoint.Port, Server.Tokens.Issue(TokenKind.Centre, playerId), address);

    private void Chat(Stranger outsider, List<Stranger> pupils)
    {
        outsider.Send(Service.Chat.Frame(ChatEvent.Subscribe, OpenChat.GetBytes()));
        foreach (var writer in pupils.Prepend(outsider))
            writer.Send(Service.Chat.Frame(ChatEvent.Publish, Pack.Write([OpenChat, "hello"])));
        // Whoever is refused hears it, and nobody else does.
        Until(() => LinesOf(outsider).Count("hello".Equals) + pupils.Sum(pupil => LinesOf(pupil).Count) > pupils.Count);
        Assert.All(pupils, pupil => Assert.Empty(LinesOf(pupil)));

        static List<string> LinesOf(Stranger reader) =>
            [.. reader.Heard.Where(frame => frame.Code == Line).Select(frame => Pack.Read(frame.Body).Text(1))];
    }

    /// <summary>All for a duel, so that each has an opponent.</summary>
    private void PressBattle(List<Stranger> pupils)
    {
        using var host = StartRoomHost();
        Assert.Equal(pupils.Count / 2, Meet(pupils, host).Count);
    }

    private Stranger StartRoomHost()
    {
        var host = new Stranger(Server.EndPoint.Port, Server.Tokens.IssueHost(new("quarn", CsVersion: 1)));
        host.Send(new Frame((int)VorlanType.Ping, []));
        Until(() => host.Heard.Any(frame => frame.Code == (int)VorlanType.Auth));
        return host;
    }

    /// <summary>Returns the rooms in which they play.</summary>
    private List<string> Meet(List<Stranger> pupils, Stranger host)
    {
        var known = RoomsToSetUp(host).Count();
        var request = Pack.Write(["", "match", 0, "1", Array.Empty<byte>(), 1]);
        var heard = pupils.ToDictionary(pupil => pupil, pupil => pupil.Heard.Count);
        var pinged = Stopwatch.StartNew();
        pupils.ForEach(pupil => pupil.Send(Service.Matchmaking.Frame(MatchType.JoinMatch, request)));
        List<string> rooms = [];
        Until(() =>
        {
            // A match begins when its players are heard.
            if (pinged.ElapsedMilliseconds > 20)
            {
                pupils.ForEach(pupil => pupil.Send(new Frame((int)VorlanType.Ping, [])));
                pinged.Restart();
            }
            foreach (var room in RoomsToSetUp(host).Skip(known + rooms.Count).ToList())
            {
                var ready = Pack.Write([room, RoomEvent.RoomDataReady, "the room"u8.ToArray()]);
                host.Send(Service.Rooms.Frame(RoomEvent.RoomDataReady, ready));
                rooms.Add(room);
            }
            return pupils.TrueForAll(pupil => Has(pupil, Success) || Has(pupil, Failure));
        });
        Assert.DoesNotContain(pupils, pupil => Has(pupil, Failure));
        return rooms;

        bool Has(Stranger pupil, int code) => pupil.Heard.Skip(heard[pupil]).Any(frame => frame.Code == code);
    }

    /// <summary>A command is its kind, the length of the room's id, and that id.</summary>
    private static IEnumerable<string> RoomsToSetUp(Stranger host) =>
        from frame in host.Heard
        where frame.Code == HostCommand && frame.Body[0] == (byte)ServiceSubType.JoinRoom
        let length = BinaryPrimitives.ReadInt32BigEndian(frame.Body.AsSpan(1))
        select Encoding.UTF8.GetString(frame.Body, 1 + sizeof(int), length);

    private void Until(Func<bool> condition) => Host.Run(() => { }, condition);

    private sealed record Pupil(string Name, string Id, string Map);
}
