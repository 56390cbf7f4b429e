namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Game.Defines;
using Hexmarch.Tests;
using Kiv;

/// <summary>
/// How fast does a peer play a whole match again? Five minutes, the world built anew and every frame: fifty times real
/// time would be 6 seconds.
/// </summary>
public class CatchUpBenchmark
{
    private const int Seconds = 300;
    private static readonly string[] People = ["anna", "ben", "carl", "dora"];
    private Device _match = null!;

    /// <summary>Four people send all they have every few seconds.</summary>
    [GlobalSetup]
    public void Play()
    {
        LogTools.debug = false;
        _match = new("anna", Device.Map<LocalMap>(People));
        _match.Core.BaseMap.EndType = "";
        for (var time = 0; time < Seconds; time += 3)
        {
            _match.Core.ChangePlayer(People[time % People.Length]);
            _match.March();
            _match.Run(3);
        }
        _match.Core.HandleAllFrame(_match.Core.GameModule.RecordModule.GetData());
    }

    [Benchmark]
    public void PlayAgain() => _match.Core.HandleAllFrameRefresh(Seconds * 5);
}
