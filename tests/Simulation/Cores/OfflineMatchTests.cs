namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;

public class OfflineMatchTests
{
    [Fact]
    public void ACaptureIsAnnouncedByWhatTheBuildingWas()
    {
        var anna = new Device("anna", Device.Map<LocalMap>(["anna", "ben"])).Run(4);
        var tables = anna.Core.GetModule<GameDefineModule>()!;
        var capital = anna.Logic.PlayerList.Single(player => player.userId == "ben").baseBuild!;
        var kind = tables.GetBuild(capital)!.Name;
        var captured = new List<object?>();
        anna.Core.RegisterEventMessage(news =>
        {
            if (news is [_, _, var name, _, "occupy"])
                captured.Add(name);
        });

        for (var round = 0; round < 200 && anna.Record is null; round++)
        {
            anna.Do(GameAction.AutoUpgradeBuilds);
            anna.March();
            anna.Run(4);
        }

        Assert.NotEqual(kind, tables.GetBuild(capital)!.Name);
        Assert.Contains(kind, captured);
    }

    [Theory]
    [InlineData("finish", "Finish")]
    [InlineData("time", "Success")]
    [InlineData("score", "Finish")]
    [InlineData("countdown", "Success")]
    public void AMatchIsPlayedToItsEndAndItsReplayGivesTheSameStates(string rule, string status)
    {
        using var log = PlatformLog.Capture();
        // Ben is idle, so that the winner does not depend on the strength of computer players.
        LocalMap Map()
        {
            var map = Device.Map<LocalMap>(["anna", "ben"]);
            map.EndType = rule;
            map.TimeOut = rule == "countdown" ? 90_000 : 0;
            return map;
        }

        var anna = new Device("anna", Map(), events: Events);
        Assert.Equal(0, anna.Run(2.9f).Frames.CurrentFrame);
        for (var round = 0; round < 200 && anna.Record is null; round++)
        {
            // Full castles outgrow an idle side, whatever the tables say.
            anna.Do(GameAction.AutoUpgradeBuilds);
            anna.March();
            if (rule == "score" && round == 20)
                anna.Do(GameAction.GiveUp);
            anna.Run(4);
        }
        Assert.Equal(
            ["start", $"end {status}"],
            anna.Heard.Where(line => line.StartsWith("start") || line.StartsWith("end"))
                .Select(line => line.Split(" at")[0])
        );
        Assert.Equal(anna.Frames.CurrentFrame + 1, anna.Record!.Length);

        // The replay gives the same states: from the start, after a restart, and after seeking forwards and back.
        var screen = new Screen();
        var hashes = new Dictionary<int, int>();
        var replay = Device.Replay("ben", Map(), anna.Record, hashes, screen, Events);
        void PlaysAlike(int from)
        {
            hashes.Clear();
            for (var before = screen.Ends; screen.Ends == before; )
                replay.Update(0.9f);
            Assert.Equal(
                anna.Hashes.Where(hash => hash.Key > from).OrderBy(hash => hash.Key),
                hashes.OrderBy(hash => hash.Key)
            );
        }
        PlaysAlike(from: 0);
        Assert.Equal(
            (1, anna.Frames.CurrentFrame, anna.Record.Length * 200),
            (screen.Ends, replay.GameModule.FrameModule.CurrentFrame, screen.Length)
        );
        replay.PlayRestart(null, null);
        Device.Build(replay, Map(), Events);
        replay.Ready();
        replay.MapStart();
        PlaysAlike(from: 0);
        foreach (var time in new[] { 60_000, 10_000 })
        {
            replay.PlayWithTime(time, null, null);
            PlaysAlike(from: time / 200);
        }
        Assert.DoesNotContain(log.Lines, line => line.Level == Severity.Error);
    }

    /// <summary>After half a minute a house turns into a rebel camp.</summary>
    private static readonly object?[] Events =
    [
        """{"triggerType":0,"timeDelay":30000,"text":"造反了","target":{"type":5,"position":"11,20"},"actionParams":["Rebellion","medium"]}""",
    ];

    internal sealed class Screen : PlayRecordCoreCallback
    {
        public int Ends;
        public int Length;

        public void OnMapStart() { }

        public void OnMapEnd() => Ends++;

        public void OnAllTime(int time) => Length = time;
    }
}
