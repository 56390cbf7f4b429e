namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Game.Defines;
using Kiv.Halvex.Network;

public sealed class HostedMatchTests : IDisposable
{
    private const int Duel = 1;
    private const int Brawl = 3;

    private readonly HostRig _host = new();

    public void Dispose() => _host.Dispose();

    /// <summary>A desync would be an error in the log; the next test shows that one is noticed.</summary>
    [Fact]
    public void HostAndClientsAgreeOnEveryMapWithRoomsOfDifferentRulesSideBySide()
    {
        var files = GameCoreManager.single.GetMatchMapList().SelectMany(mode => mode.MapFiles).ToHashSet();
        var clients = new List<RoomClient>();
        for (var i = 0; files.Count > 0; i++)
        {
            var room = $"room{i}";
            if (i % 2 == 0)
                _host.Open(room, Duel, "anna", "bot1");
            else
                _host.Open(room, Brawl, "bot1", "anna", "bot2");
            if (files.Remove(_host.Cores[^1].Core!.BaseMap.ZipId))
                clients.Add(_host.Enter(room, "anna"));
            else
                HostRig.Rooms.LeaveRoom(room);
        }

        _host.Run(seconds: 920, until: () => _host.Closed.Count == clients.Count);

        Assert.Equal(
            [RankRule.Elimination, RankRule.BuildCount],
            clients.Select(client => client.Map.MapConfig!.RankRule).Distinct().Order()
        );
        Assert.All(
            clients,
            client =>
            {
                Assert.Empty(client.Payloads(SyncMessageType.Error));
                Assert.Single(client.Payloads(SyncMessageType.End));
                var seats = Json.Parse((string)client.Payloads(SyncMessageType.Settlement).Single()!)["playerList"];
                var winner = seats.First(seat => seat["detail"]["rank"].Int == 1);
                Assert.StartsWith("bot", winner["user"]["id"].Text);
                Assert.True(winner["detail"]["trophy"].Int >= 10);
            }
        );
    }

    [Theory]
    [InlineData("ben", "", "client_hash_error", false)]
    [InlineData("anna ben", "all_hash_error", "all_hash_error", true)]
    public void AFalsifiedStateIsFoundOut(string cheats, string annaReads, string benReads, bool endsMatch)
    {
        var (anna, ben) = StartBrawl();
        ben.Side.gold += 100;
        if (cheats.Contains("anna"))
            anna.Side.gold += 200;
        _host.Run(seconds: 30);

        Assert.Equal(annaReads, string.Concat(anna.Payloads(SyncMessageType.Error)));
        Assert.Equal(benReads, string.Concat(ben.Payloads(SyncMessageType.Error)));
        Assert.Equal(endsMatch, _host.Closed.Contains("room"));
        Assert.Equal(endsMatch, anna.Frame < 150);
        var reports = _host.Files.Where(file => Path.GetFileName(file).StartsWith("desync-")).Select(File.ReadAllText);
        Assert.Contains(reports, text => text.StartsWith("written by the host of room,"));
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("[SERVER_DESYNC]");
    }

    [Fact]
    public void HashesAreStillComparedAfterAPlayerHasLeft()
    {
        var (anna, ben) = StartBrawl();
        HostRig.Rooms.DispatchMessage("room", "ben", (byte)RoomType.Exit, []);
        ben.Core.SyncModule.Close();
        anna.Side.gold += 100;
        _host.Run(seconds: 5);

        Assert.Equal(["all_hash_error"], anna.Payloads(SyncMessageType.Error));
        Errors.Expect("HashCheck FAIL");
        Errors.Expect("client=anna");
    }

    [Fact]
    public void WhoLeavesADuelLosesIt()
    {
        _host.Open("room", Duel, "anna", "ben");
        var anna = _host.Enter("room", "anna");
        _host.Enter("room", "ben");
        _host.Run(seconds: 10);
        HostRig.Rooms.DispatchMessage("room", "ben", (byte)RoomType.Exit, []);
        _host.Run(seconds: 2);

        var seats = Json.Parse((string)anna.Payloads(SyncMessageType.Settlement).Single()!)["playerList"];
        Assert.Equal([1, 2], seats.Select(seat => seat["detail"]["rank"].Int));
    }

    [Theory]
    [InlineData(0.0089f)]
    [InlineData(0.0004f)]
    [InlineData(0.73f)]
    public void FramesKeepTimeHoweverLongAPassTakes(float pass)
    {
        _host.Open("room", Duel, "bot1", "bot2");
        _host.Run(seconds: 25);
        var frames = 0;
        _host.FrameSent = _ => frames++;
        var passes = (int)(60 / pass);
        for (var i = 0; i < passes; i++)
            _host.Step(pass);

        Assert.Equal(passes * pass / HostRig.FrameTime, frames, tolerance: 1.01);
    }

    [Fact]
    public void AClientCommandsOnlyItsOwnSideAndNonsenseIsDropped()
    {
        var (anna, ben) = StartBrawl();
        anna.Command(ben.Side.id, GameAction.GiveUp);
        HostRig.Rooms.DispatchMessage("room", "anna", (byte)RoomType.Process, [0xC1, 0xFF]);
        HostRig.Rooms.DispatchMessage("room", "stranger", (byte)RoomType.Process, Wire.Encode<object?[]>([4, null]));
        _host.Run(seconds: 1);
        Assert.True(ben.Side.live);

        ben.Command(ben.Side.id, GameAction.GiveUp);
        _host.Run(seconds: 1);
        Assert.False(ben.Side.live);
        Assert.Single(ben.Payloads(SyncMessageType.Die));
        Assert.Empty(_host.Closed);
    }

    [Fact]
    public void AMatchStartsWithoutAClientThatNeverAnswers()
    {
        _host.Open("room", Duel, "anna", "ben");
        var anna = _host.Enter("room", "anna");
        _host.Run(seconds: 14);
        Assert.Empty(anna.Payloads(SyncMessageType.Start));

        _host.Run(seconds: 12);
        Assert.InRange(anna.Frame, 10, 30);
        var late = _host.Enter("room", "ben");
        _host.Step();
        Assert.Single(late.Payloads(SyncMessageType.Restart));
    }

    [Fact]
    public void ARoomThatThrowsIsClosedAndDisturbsNoOther()
    {
        _host.Open("broken", Duel, "carl", "bot1");
        var carl = _host.Enter("broken", "carl");
        var (anna, _) = StartBrawl();
        _host.Cores[0].Core!.RegisterModule(new Throwing());
        _host.Run(seconds: 10);

        Assert.Equal(["broken"], _host.Closed);
        Assert.Single(carl.Payloads(SyncMessageType.Error));
        Assert.True(anna.Frame > 60);
        Errors.Expect("room broken failed");
    }

    [Fact]
    public void ARoomOnAnUnknownMapSendsNothing()
    {
        _host.Open("room", mapId: 99, "anna");
        _host.Run(seconds: 30);
        Assert.Empty(_host.Records);
        Errors.Expect("MatchMapDefine not found for mapId=99");
    }

    private (RoomClient Anna, RoomClient Ben) StartBrawl()
    {
        _host.Open("room", Brawl, "anna", "ben", "bot1");
        var anna = _host.Enter("room", "anna");
        var ben = _host.Enter("room", "ben");
        _host.Run(seconds: 10);
        Assert.True(anna.Frame > 10);
        return (anna, ben);
    }

    private sealed class Throwing : ModuleBase
    {
        public override string Key => "Throwing";

        public override void OnUpdate(float deltaTime) => throw new InvalidOperationException("broken");
    }
}
