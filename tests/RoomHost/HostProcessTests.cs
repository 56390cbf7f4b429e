/*
 * Runs the built host program as a process of its own against the test's servers and judges it
 * from outside. StartHost starts it and collects its output; Play then queues peers and takes them
 * into the room of their match. Tests watch three things: lines in the host's log, frames that
 * reach the peers, and what the servers have stored. Since all of this happens in other threads or
 * processes, they wait with Until instead of asserting at once. A test that needs a host waits for
 * the Connected line before it calls Play.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Diagnostics;
using System.Text;
using global::Core;
using Hexmarch.Servers;

/// <summary>The real program as a room host, against the development servers.</summary>
public sealed class HostProcessTests : ServerTest
{
    /// <summary>
    /// What the host logs once it is connected to the centre.
    /// </summary>
    private const string Connected = "Vorlan连接成功";

    /// <summary>
    /// The program has to lie beside the test assembly.
    /// </summary>
    private static string HostProgram => Path.Combine(AppContext.BaseDirectory, "Hexmarch");

    [Fact]
    public void RoomsGoToBothHostsAndOutliveTheLossOfTheOther()
    {
        // With BotsAfter set to Soon, a player who queues alone gets a match against bots.
        Sockets = Sockets with { BotsAfter = Soon, SessionWithoutLink = Soon, SeatInMatch = Soon };
        var (first, firstLog) = StartHost();
        Until(() => firstLog.Any(line => line.Contains(Connected)));
        var anna = Play();
        // The second host starts only when anna has her match, so her room must be on the first.
        // Ben's is then expected on the second.
        var (_, secondLog) = StartHost();
        Until(() => secondLog.Any(line => line.Contains(Connected)));
        var ben = Play();
        Until(() => anna.Frames.Count > 3 && ben.Frames.Count > 3);

        first.Dispose();
        UntilHeard(anna, "disbanded");
        UntilLogged($"({anna.Id}) is broken off: its room host has ended");
        var played = ben.Frames.Count;
        // More than three further frames show that ben's match still runs, and was not merely
        // running before the loss.
        Until(() => ben.Frames.Count > played + 3);

        Assert.Equal(0, ben.Count("disbanded"));
        Assert.DoesNotContain(secondLog, line => line.Contains("Exception") || line.Contains("ok=False"));
        // The token is handed to the host, and must not turn up in its output.
        Assert.DoesNotContain(secondLog, line => line.Contains(Server.ManagerToken));
    }

    [Fact]
    public void AHostThatLosesItsCentreServesItAgainWhenItIsBack()
    {
        Sockets = Sockets with { BotsAfter = Soon };
        var (_, log) = StartHost();
        Until(() => log.Any(line => line.Contains(Connected)));
        // Leaves a room running on the host when the servers go down.
        Play();

        // The servers stay away until the host has logged a failed attempt. Otherwise it might
        // reconnect at the first try, and the repeated trying would go untested.
        RestartServer(whileDown: () => Until(() => log.Any(line => line.Contains("重连失败"))));
        Until(() => log.Any(line => line.Contains("重连成功")));

        var anna = Play();
        Until(() => anna.Frames.Count > 3);
        Assert.Single(log, line => line.Contains("重连成功"));
    }

    /// <summary>The line falls silent first, so that frames and commands are lost before anybody notices.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ALostHostTakesItsRoomsBackWithoutAMissingFrame(bool offersTcp)
    {
        Sockets = Sockets with { BotsAfter = Soon, TcpPort = offersTcp ? 0 : null };
        var line = Own(new Line(Port));
        var (_, log) = StartHost(address: $"127.0.0.1:{line.Port}");
        Until(() => log.Any(text => text.Contains(Connected)));
        var anna = Play();
        Until(() => anna.Frames.Count > 3);

        var calls = line.Calls;
        line.Swallow();
        // A new call means that the host has noticed the silence by itself and dialled again.
        // Cutting the line earlier would tell it of the loss.
        Until(() => line.Calls > calls);
        line.Cut();
        var played = anna.Frames.Count;
        line.Mend();

        // Fifty frames beyond those seen before the line was mended, so the stretch that was lost
        // has to be made up as well.
        Until(() => anna.Frames.Count > played + 50);
        // The match goes on meanwhile.
        var frames = anna.Frames.ToArray();
        // The frames must be numbered 0, 1, 2 and so on: a gap, a double or a wrong order would
        // each break the comparison.
        Assert.Equal(Enumerable.Range(0, frames.Length).Select(index => (long)index), frames);
        Assert.Equal(0, anna.Count("disbanded"));
        // Half of its messages would be lost if only one of two links broke.
        Assert.Single(log, text => text.Contains("重连成功"));
    }

    [Fact]
    public void AHostWithAWrongTokenSaysSoAndEndsAndCanBeStartedAgain()
    {
        var (host, log) = StartHost(token: "wrong");
        for (var start = 1; start <= 2; start++)
        {
            // The count belongs to the condition: the log must hold one refusal for each start, so
            // the exit code is not taken for that of the run before.
            Until(() => host.ExitCode is not null && log.Count(line => line.Contains("获取Token失败")) == start);
            Assert.Equal(1, host.ExitCode);
            host.Revive();
        }
    }

    [Fact]
    public void AWinnerGetsTheTrophiesWhenTheServersCanWriteAgain()
    {
        var (_, log) = StartHost();
        Until(() => log.Any(line => line.Contains(Connected)));
        var players = Play(people: 2);
        Until(() => players.All(player => player.Frames.Count > 3));

        // Makes the database refuse writes while it can still be read.
        Server.Database.Execute($"PRAGMA query_only = 1");
        // The player who leaves loses, so players[0] is the winner.
        players[1].Rooms.Leave();
        Until(() => log.Any(line => line.Contains("TrophyEnd: ok=False")));
        Server.Database.Execute($"PRAGMA query_only = 0");
        var winner = Server.Accounts.Find(players[0].Id);
        // Exactly 10: the host has to report the result again after the failure, and it may count
        // only once.
        Until(() => Server.Leaderboards.ValueOf(Leaderboards.TrophyTotal, winner) == 10);
    }

    /// <summary>Who states another one in each match would else leave boards without end.</summary>
    [Fact]
    public void TheTrophiesOfAnUnknownCommanderGoToTheOneWhoWasPlayed()
    {
        var (_, log) = StartHost();
        Until(() => log.Any(line => line.Contains(Connected)));
        var players = Play(people: 2, commander: 1_000_000);
        Until(() => players.All(player => player.Frames.Count > 3));

        players[1].Rooms.Leave();
        var winner = Server.Accounts.Find(players[0].Id)!;
        Until(() => Server.Leaderboards.ValueOf(Leaderboards.TrophyTotal, winner) == 10);
        // The single board is that of commander 1 with all 10 trophies, and none exists for
        // 1,000,000.
        Assert.Equal([(1, 10L)], Server.Leaderboards.Numbered(Leaderboards.TrophyCharacterPrefix, winner));
    }

    /// <summary>As on a full disk.</summary>
    [Fact]
    public void AHostThatCannotSaveSaysSoOnceAndPlays()
    {
        Sockets = Sockets with { BotsAfter = Soon };
        // Since /dev/null is not a folder, nothing can be created below it, whatever rights the
        // test runs with.
        var (_, log) = StartHost(data: "/dev/null/data");
        Until(() => log.Any(line => line.Contains(Connected)));
        var anna = Play();
        Until(() => anna.Frames.Count > 3);
        Assert.Single(log, line => line.Contains("cannot save to"));
    }

    /// <summary>It would take part in the matches of the next ones.</summary>
    [Fact]
    public void AHostEndsWithTheServersThatHaveStartedItAlsoWhenTheyAreKilled()
    {
        var data = Directory.CreateTempSubdirectory("hexmarch");
        AtEnd(() => data.Delete(recursive: true));
        // Started directly and not through StartHost, because the test must hold the input of the
        // process itself.
        var start = new ProcessStartInfo(HostProgram, ["-clientserver", "-server", Server.Address])
        {
            RedirectStandardInput = true,
            Environment =
            {
                [RoomHostProgram.TokenVariable] = Server.ManagerToken,
                [RoomHostProgram.InputVariable] = "1",
                ["HEXMARCH_DATA"] = data.FullName,
            },
        };
        using var host = Process.Start(start)!;
        // When the servers are killed, the system closes their end of the pipe. Closing it here
        // looks the same to the host.
        host.StandardInput.Close();
        var hasEnded = host.WaitForExit(TimeSpan.FromMinutes(1));
        // Comes before the assertion, so that a host that did not end is not left running when the
        // test fails.
        host.Kill();
        Assert.True(hasEnded);
    }

    /// <summary>It has run for some minutes, so the next one is started at once.</summary>
    [Fact]
    public void TheServersTryLessAndLessOftenToStartAHostThatCannotBeStartedAgain()
    {
        var folder = Directory.CreateTempSubdirectory("hexmarch");
        AtEnd(() => folder.Delete(recursive: true));
        var program = Path.Combine(folder.FullName, "host");
        // A program that starts and ends at once. Deleting the link later makes each further start
        // fail.
        File.CreateSymbolicLink(program, "/bin/true");
        var time = new FaultyDate();
        var ended = 0;
        var host = new RoomHostProcess(program, Server.Address, "", folder.FullName, static (_, _) => { }, time)
        {
            Ended = () => ended++,
        };
        Own(host);
        Until(() => host.ExitCode is not null);

        time.Ahead += TimeSpan.FromMinutes(5);
        File.Delete(program);
        // The first Revive in each round tries and fails. Half a pause later the second must not
        // even try. Then a whole pause is added, so for 10 the next attempt comes 15 seconds after
        // the failed one, when it is allowed again and the pause has doubled.
        foreach (var pause in (int[])[10, 20, 40])
        {
            host.Revive();
            Errors.Expect("the room host cannot be started");
            time.Ahead += TimeSpan.FromSeconds(pause / 2);
            host.Revive();
            Errors.ExpectNone();
            time.Ahead += TimeSpan.FromSeconds(pause);
        }
        // The centre ends the matches of all hosts that have no link just then.
        Assert.Equal(1, ended);
    }

    /// <summary>The date is set back by years meanwhile.</summary>
    private sealed class FaultyDate : TimeProvider
    {
        public TimeSpan Ahead { get; set; }

        /// <summary>
        /// Elapsed time runs forward with Ahead, converted from seconds to the units of the
        /// timestamp.
        /// </summary>
        public override long GetTimestamp() => base.GetTimestamp() + (long)(Ahead.TotalSeconds * TimestampFrequency);

        /// <summary>
        /// The date runs the other way: 5 minutes ahead set it back by 500,000 minutes, about 347
        /// days. Pauses measured by the date would never be over, so the test passes only if they
        /// are measured by timestamps.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() - 100_000 * Ahead;
    }

    /// <summary>
    /// What is left null gets a value that works, so a test names just the part it wants wrong. The
    /// log is a concurrent queue because lines arrive while the test reads it.
    /// </summary>
    private (RoomHostProcess Host, ConcurrentQueue<string> Log) StartHost(
        string? token = null,
        string? address = null,
        string? data = null
    )
    {
        var log = new ConcurrentQueue<string>();
        var folder = Directory.CreateTempSubdirectory("hexmarch");
        AtEnd(() => folder.Delete(recursive: true));
        var host = new RoomHostProcess(
            HostProgram,
            address ?? Server.Address,
            token ?? Server.ManagerToken,
            data ?? folder.FullName,
            (_, line) => log.Enqueue(line)
        );
        return (Own(host), log);
    }

    private Peer Play() => Play(people: 1).Single();

    private Peer[] Play(int people, int commander = 1)
    {
        // All peers are connected and queued before the wait for a match begins. Waiting for them
        // in turn would leave the first one without its opponent.
        Peer[] peers = [.. Enumerable.Range(0, people).Select(_ => Connect())];
        foreach (var peer in peers)
        {
            peer.CsVersion = Machine.VersionNumber;
            peer.Queue(mapId: "1", Encoding.UTF8.GetBytes($$"""{"characterId":{{commander}}}"""));
        }
        Until(() => peers.All(peer => peer.Match is not null));
        foreach (var peer in peers)
        {
            // Takes each peer into its room and sends Check there; the callers wait for frames
            // only after this.
            peer.Rooms.SetMatchRoom(peer.Match!.RoomId, peer.Id);
            peer.Rooms.SendToMaster(new object?[] { (int)SyncMessageType.Check, null });
        }
        return peers;
    }
}
