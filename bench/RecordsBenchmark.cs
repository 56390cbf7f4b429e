namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Engines;
using Game.Defines;
using project.game.define;

/// <summary>How long do the eighteen tables of the menus take to load: at the start of a process, and once it is warm?</summary>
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
    }

    [Benchmark]
    public void StartUpTables() => GameSchemas.LoadTables();
}
