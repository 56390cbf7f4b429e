using BenchmarkDotNet.Attributes;
using Core.Utils;
using Hexmarch;

/// <summary>How long does it take to divide a map of 200 by 200 cells among 100 nodes, when it is saved?</summary>
[MemoryDiagnoser]
public class TerritoryBenchmark
{
    private readonly List<Vector2Int> _seeds = [];

    [GlobalSetup]
    public void Prepare()
    {
        var random = new SeededRandom(1);
        for (var i = 0; i < 100; i++)
            _seeds.Add(new(random.Next(-99, 99), random.Next(-99, 99)));
    }

    [Benchmark]
    public int Divide()
    {
        var map = new Hotmap(default, new(200, 200));
        map.BindCan(cell => (cell.X & 15) != 0 || (cell.Y & 3) == 0);
        foreach (var seed in _seeds)
            map.Append(seed);
        map.Run();
        map.DownloadData(out var areas, out _, out _);
        return areas.Count;
    }
}
