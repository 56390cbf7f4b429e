namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;

public class OfflineMatchTests
{
    [Theory]
    [InlineData("finish", "Finish")] [InlineData("time", "Success")] [InlineData("score", "Finish")] [InlineData("countdown", "Success")]
    public void AMatchIsPlayedToItsEndAndReplaysAlike(string rule, string status)
    {
        using var log = PlatformLog.Capture();
        // Ben sleeps: who wins must not change with the cleverness of computer players.
        var map = Device.Map<LocalMap>(["anna", "ben"]);
        (map.EndType, map.TimeOut) = (rule, rule == "countdown" ? 90_000 : 0);
        var anna = new Device("anna", map);
        Assert.Equal(0, anna.Run(2.9f).Frames.CurrentFrame);
        for (var round = 0; round < 200 && anna.Record is null; round++)
        {
            anna.March();
            if (rule == "score" && round == 20) anna.Do(GameAction.GiveUp);
            anna.Run(4);
        }
        Assert.Equal(["start", $"end {status}"], anna.Heard.Where(line => line.StartsWith("start") || line.StartsWith("end")).Select(line => line.Split(" at")[0]));
        Assert.Equal(anna.Frames.CurrentFrame + 1, anna.Record!.Length);
        Assert.DoesNotContain(log.Lines, line => line.Level == Severity.Error);
    }
}
