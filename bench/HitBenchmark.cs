namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Core.Defines;
using Game.Basics;
using Hexmarch.Tests;

/// <summary>What do 2,000 hits in one frame of 200 ms cost, and what when each of them also gives a buff?</summary>
[MemoryDiagnoser]
public class HitBenchmark
{
    private Match _match = null!;
    private GameBuild _castle = null!;
    private CoreData[] _troops = [];

    [GlobalSetup]
    public void Build()
    {
        _match = new(map: map => (map.x, map.y) = (200, 200));
        _castle = _match.Build(50, 50, "house", _match.Logic.MakePlayer(1, 0));
        var enemy = _match.Logic.MakePlayer(2, 0);
        _troops =
        [
            .. Enumerable.Range(0, 2000).Select(i => _match.Troops(i % 100, i / 100, enemy, troops: 2_000_000_000)),
        ];
        // Buffs of moment 0 count as the object's own.
        _match.Run(200);
    }

    [Benchmark(Baseline = true)]
    public void Hits() => Fire(1);

    [Benchmark]
    public void HitsWithBuff() => Fire(2);

    private void Fire(int direct) =>
        _match.Core.GetModule<Core.CenterModule>()!.ExecuteDirect(direct, _castle, _castle, _troops);
}
