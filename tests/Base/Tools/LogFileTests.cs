namespace Hexmarch.Tests;

public sealed class LogFileTests
{
    [Fact]
    public void TheLogIsKeptInAFileAndTheOneBeforeBesideIt()
    {
        using var data = new DataFolder();
        using var console = PlatformLog.Capture();
        string Read(string name) => File.ReadAllText(data.At(name));

        using (new LogFile(data.Path))
            PlatformLog.Info("<color=red>the first run</color>");
        using (new LogFile(data.Path, maxLength: 100))
        {
            PlatformLog.Warning("the second run");
            Assert.Contains("Info: the first run", Read("log-old.txt"));
            // Readable while the game runs. This line makes it too long, so the next one begins a new file.
            Assert.Contains("Warning: the second run", Read("log.txt"));
            PlatformLog.Info(new string('x', 100));
            PlatformLog.Info("and on");
        }
        PlatformLog.Info("after the end");

        Assert.Contains("the second run", Read("log-old.txt"));
        Assert.Matches(@"^\S+ \S+ Info: and on\s*$", Read("log.txt"));
        Assert.Equal(5, console.Lines.Count);
    }

    /// <summary>Whoever starts servers again to cure a fault must not delete its reason.</summary>
    [Fact]
    public void AsManyOlderLogsStayAsAreWanted()
    {
        using var data = new DataFolder();
        for (var run = 1; run <= 5; run++)
        {
            using (new LogFile(data.Path, olderLogs: 3))
                PlatformLog.Info($"run {run}");
        }
        Assert.Equal(
            ["run 5", "run 4", "run 3", "run 2"],
            new[] { "log.txt", "log-old.txt", "log-old-2.txt", "log-old-3.txt" }.Select(name =>
                File.ReadAllText(data.At(name)).Trim()[^5..]
            )
        );
        Assert.Equal(4, Directory.GetFiles(data.Path).Length);
    }
}
