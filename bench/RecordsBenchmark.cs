namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Engines;
using Game.Defines;
using project.game.define;

/// <summary>How long do the tables of the menus take to load: at the start of a process, and once it is warm?</summary>
[SimpleJob(RunStrategy.ColdStart, launchCount: 5, warmupCount: 0, iterationCount: 1, id: "first load")]
[ShortRunJob]
public class RecordsBenchmark
{
    private static readonly string[] BareTables =
    [
        "accountLevel",
        "relationGroup",
        "trick",
        "build",
        "unit",
        "direct",
        "card",
        "tool",
        "strengthen",
        "character",
        "hero",
        "mapSingle",
        "mapEndless",
        "mapChallenge",
        "element",
        "title",
    ];

    [GlobalSetup]
    public void ReadBundles()
    {
        PlatformLog.Sink = (_, _) => { };
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        // Records ask for the server's time, which reads the settings of the network.
        Kiv.Halvex.Client.FixTimestamp(0);
    }

    /// <summary>The same files, only unpacked.</summary>
    [Benchmark(Baseline = true)]
    public void BareReading()
    {
        foreach (var table in BareTables)
            Kiv.Define.LoadData(table);
    }

    [Benchmark]
    public void StartUpTables() => GameSchemas.LoadTables();
}
