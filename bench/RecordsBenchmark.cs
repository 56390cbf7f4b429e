namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Engines;
using Game.Defines;
using Hexmarch.Tests;
using project.game.define;

/// <summary>How long do the tables of the menus take to load: at the start of a process, and once it is warm?</summary>
[SimpleJob(RunStrategy.ColdStart, launchCount: 5, warmupCount: 0, iterationCount: 1, id: "first load")]
[ShortRunJob]
public class RecordsBenchmark
{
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
        foreach (var table in MenuTables.Names)
            Kiv.Define.LoadData(table);
    }

    [Benchmark]
    public void StartUpTables() => GameSchemas.LoadTables();
}
