namespace Hexmarch.Tests;

public sealed class ConnectionCheckTests
{
    [Fact]
    public void TheSwitchLogsTheWayIntoARoom()
    {
        using var servers = new TestServers();
        // The room of the check has no map, so whoever lists the rooms meanwhile skips it.
        Errors.Allow("DecodeRoom FAILED");
        Errors.Allow("cannot be read");
        var before = Machine.CommandLine;
        Machine.CommandLine = ["-netcheck"];
        try
        {
            using var game = GameDriver.Start(GameDriver.English, servers.Address);
            using var log = game.LogEverything();
            game.PressPlay();
            game.RunUntil(
                () => log.Texts.Any(line => line.Contains("the connection check is complete")),
                "the end of the check",
                seconds: 30
            );
            foreach (var step in (string[])["Best Zone", "Room created"])
                Assert.Contains(log.Texts, line => line.Contains(step));
        }
        finally
        {
            Machine.CommandLine = before;
        }
    }
}
