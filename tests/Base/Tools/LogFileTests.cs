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
}
