/*
 * Checks the smaller parts of the room host one by one, without starting the host as a program.
 * Most tests call a part directly with made-up input: trophies, command lines, zones, memory
 * figures, damaged messages. Clocks, memory readings and the act of quitting are passed in as
 * functions, so no test has to wait or end the process. The monitor tests go further and open real
 * ports, one of them with a battle from a HostRig behind it.
 */
namespace Hexmarch.Tests;

using System.Net;
using global::Game.ClientServer;
using global::Game.Scripts;
using Kiv;
using Kiv.ClientServer;

public sealed class HostPartsTests
{
    /// <summary>
    /// By these rows the first 100 trophies bring half a point each. Then growth slows: the next
    /// 350 bring 30 points and the 450 after them 15. The result stays within 0 and 100 even for a
    /// negative score.
    /// </summary>
    [Theory]
    [InlineData(-5, 0)]
    [InlineData(50, 25)]
    [InlineData(100, 50)]
    [InlineData(450, 80)]
    [InlineData(900, 95)]
    [InlineData(5000, 100)]
    public void BotsGrowWithThePlayersTrophies(long score, int brain) => Assert.Equal(brain, Bots.ScoreToBrain(score));

    /// <summary>
    /// With a base of 95 the first bot stays within 5 points of it, while the others are 7 to 20
    /// points weaker. Fifty seeds are tried because a single draw could be in range by luck.
    /// </summary>
    [Fact]
    public void BotsOfOneMatchDifferAndStayInRange()
    {
        for (var seed = 0; seed < 50; seed++)
        {
            var brains = Bots.DrawBrains(baseBrain: 95, count: 3, new(seed));
            Assert.InRange(brains[0], 90, 100);
            Assert.All(brains[1..], brain => Assert.InRange(brain, 75, 88));
            Assert.Distinct(brains);
        }
    }

    [Fact]
    public void SwitchesNameTheNamespaceAndTheZones()
    {
        // Covers both ways of writing a switch, "-name=value" and "-name value". A later namespace
        // replaces the earlier one, while zones add up, trimmed and without blanks or doubles. The
        // last switch has no value and must change nothing.
        ClientServerMode.ParseCommandLineArgs([
            "-namespace=a",
            "-zones= x, y,,x",
            "-namespace",
            "b",
            "-zones",
            "z",
            "-namespace",
        ]);
        Assert.Equal("b", ClientServerMode.Namespace);
        Assert.Equal(["x", "y", "z"], ClientServerMode.TargetZones);
    }

    [Fact]
    public void WithoutAManagerNothingIsSent()
    {
        // There is nothing to assert: the test passes if none of the calls throws.
        var room = new ServiceRoomRuntimeAction("room", manager: null);
        room.BroadcastRoom(null);
        room.SendToClient("anna", 1);
        room.SendFrame(1, [1]);
    }

    /// <summary>
    /// "down" has the lowest latency but is unavailable, so it is not chosen, and asking for it
    /// gives null instead of another zone. "near" and "twin" tie at 20, where the first in the list
    /// wins.
    /// </summary>
    [Theory]
    [InlineData("", "near")]
    [InlineData("far", "far")]
    [InlineData("down", null)]
    public void TheNearestWantedZoneIsChosen(string wanted, string? chosen)
    {
        ZoneLatencyInfo[] zones =
        [
            Zone("down", 1, false),
            Zone("far", 90, true),
            Zone("near", 20, true),
            Zone("twin", 20, true),
        ];
        Assert.Equal(chosen, ClientServerMode.Nearest(zones, wanted == "" ? [] : [wanted])?.zoneId);

        static ZoneLatencyInfo Zone(string id, float latency, bool isAvailable) =>
            new()
            {
                zoneId = id,
                isAvailable = isAvailable,
                bestServerInfo = new() { latency = latency },
            };
    }

    /// <summary>
    /// Without switches a host quits at 800 megabytes if it has run long enough, with the limit
    /// between 29 and 31 minutes, and has no rooms. The last row shows that a limit of 0 megabytes
    /// does not mean "at once": 100 megabytes after 31 minutes do not suffice.
    /// </summary>
    [Theory]
    [InlineData("", 31, 800, 0, true)]
    [InlineData("", 31, 799, 0, false)]
    [InlineData("", 29, 900, 0, false)]
    [InlineData("", 31, 900, 1, false)]
    [InlineData("-cs-no-restart", 31, 900, 0, false)]
    [InlineData("-cs-restart-mb=100 -cs-restart-min=0", 1, 100, 0, true)]
    [InlineData("-cs-restart-mb=0 -cs-restart-min=abc", 31, 100, 0, false)]
    public void ALargeIdleHostQuitsForARestart(string switches, int minutes, int megabytes, int rooms, bool quits)
    {
        var quitCount = 0;
        var performance = new HostPerformance
        {
            CommandLine = switches.Split(' '),
            Uptime = () => TimeSpan.FromMinutes(minutes),
            PrivateMegabytes = () => megabytes,
            Quit = () => quitCount++,
        };
        performance.Tick(rooms);
        // The second tick meets the same conditions, and must not quit again.
        performance.Tick(rooms);
        Assert.Equal(quits ? 1 : 0, quitCount);
    }

    [Fact]
    public void FiguresThatCannotBeReadAreTriedAgain()
    {
        using var log = PlatformLog.Capture();
        var minutes = 0;
        var performance = new HostPerformance
        {
            CommandLine = ["-cs-no-restart"],
            Uptime = () => TimeSpan.FromMinutes(minutes),
            PrivateMegabytes = () => minutes == 1 ? throw new InvalidOperationException("no figures") : 300,
        };
        performance.Add("room", TimeSpan.FromMilliseconds(3));
        // Ticks at minutes 0, 1 and 2, of which the one at minute 1 fails. The failed sample must
        // not begin a new window, so the report at minute 2 covers 120 seconds instead of 60.
        for (; minutes < 3; minutes++)
            performance.Tick(roomCount: 1);

        Assert.Contains("[ServerGameCore] Perf sample error: no figures", log.Texts);
        Assert.Contains(log.Texts, line => line.Contains("Perf rooms=0 window=120.0s"));
    }

    [Fact]
    public void TheZipReaderAgreesWithTheMapsOwnAndRefusesACutFile()
    {
        var file = File.ReadAllBytes(Path.Combine(Machine.ContentFolder, "match", "101"));
        Assert.Equal(SavedMap.Read(file).ToDictionary(), ManagedZip.Read(file));
        // A zip has its directory at the end, so the first 100 bytes lack it.
        Assert.Throws<InvalidDataException>(() => ManagedZip.Read(file[..100]));
    }

    /// <summary>
    /// Random bodies of 1 to 23 bytes, by turns under two event codes. The first byte is set by
    /// hand so that more of them get past the first look at the message. An exception from Process
    /// would fail the test, and the fixed seed makes such a failure repeatable.
    /// </summary>
    [Fact]
    public void DamagedMessagesOfTheCentreAreDropped()
    {
        using var log = PlatformLog.Capture();
        var service = new ClientServerVorlanRoomService(new());
        var random = new Random(1);
        for (var i = 0; i < 20_000; i++)
        {
            var body = new byte[random.Next(1, 24)];
            random.NextBytes(body);
            body[0] = i % 2 == 0 ? (byte)random.Next(6) : (byte)0x93;
            service.Process(i % 2 == 0 ? ServiceEventCode.ServiceEvent : (byte)6, body);
        }
        Assert.Contains(log.Texts, line => line.Contains("is dropped"));
    }

    [Fact]
    public void TheMonitorAnswersFromItsLastSnapshot()
    {
        using var host = new HostRig();
        host.Open("room", mapId: 1, "anna", "bot1");
        // The first tick takes no snapshot yet, hence the 404, and the second one does.
        var monitor = new BattleMonitorServer { SnapshotInterval = 2 };
        var port = FreePort.Find();
        monitor.Start(port, new GameBattleDataProvider(host.Cores[0].Core), host: "127.0.0.1");
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false })
        {
            BaseAddress = new($"http://127.0.0.1:{port}"),
        };

        HttpResponseMessage Get(string path) => http.Send(new(HttpMethod.Get, path));
        monitor.Tick();
        Assert.Equal(HttpStatusCode.NotFound, Get("/api/status").StatusCode);
        monitor.Tick();
        // The odd capitals are deliberate: the path must be found regardless of case.
        var state = Json.Parse(new StreamReader(Get("/API/State").Content.ReadAsStream()).ReadToEnd());
        monitor.Stop();

        var anna = state["players"].First(player => player["userId"].Text == "anna");
        // Ties the two lists together: the building at anna's base position must bear her
        // identity.
        var home = state["builds"].First(build => build["position"].SameAs(anna["basePosition"]));
        Assert.Equal(anna["identity"].Int, home["identity"].Int);
    }

    [Fact]
    public void ASecondMonitorTakesTheHostNamesThatTheFirstLeaves()
    {
        var (first, second) = (new BattleMonitorServer(), new BattleMonitorServer());
        var port = FreePort.Find();
        first.Start(port, new GameBattleDataProvider(null));
        // Same port and same default host as the first, which is still running.
        second.Start(port, new GameBattleDataProvider(null));
        Assert.True(first.IsRunning && second.IsRunning);
        first.Stop();
        second.Stop();
    }
}
