namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Game;
using Game.Basics;
using Hexmarch.Tests;

/// <summary>
/// What does a step cost in which nothing happens, and the hash and the copy of the state that every tenth frame of an
/// online match adds? A frame has 200 ms.
/// </summary>
[MemoryDiagnoser]
public class MatchStepBenchmark
{
    private readonly MatchState _state = new();
    private Match _match = null!;

    [Params(500, 1000)]
    public int Buildings;

    [GlobalSetup]
    public void Build()
    {
        _match = new(map: map => (map.x, map.y) = (200, 200));
        GamePlayer[] sides =
        [
            _match.Logic.MakePlayer(1, 0),
            _match.Logic.MakePlayer(2, 0),
            _match.Logic.MakePlayer(3, 0),
        ];
        for (var i = 0; i < Buildings; i++)
            _match.Build(i % 100, 3 * (i / 100), "house", sides[i % 3]);
    }

    [Benchmark]
    public void IdleStep() => _match.Logic.Play();

    [Benchmark]
    public int Hash() => _match.Logic.ComputeStateHash();

    [Benchmark]
    public void CopyOfState() => _state.Take(1, _match.Logic);
}
