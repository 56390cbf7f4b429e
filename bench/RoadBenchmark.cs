namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Core;

/// <summary>How long does it take to find the paths between all buildings of a map?</summary>
public class RoadBenchmark
{
    private readonly RoadModule _roads = new();
    private Vector2Int[] _buildings = [];

    [Params(25, 100)]
    public int Buildings;

    [GlobalSetup]
    public void Build()
    {
        // In a square, each linked to its neighbours by roads of three to five steps.
        var side = (int)Math.Sqrt(Buildings);
        var random = new SeededRandom(1);
        _buildings = [.. Enumerable.Range(0, Buildings).Select(i => new Vector2Int(i % side, i / side))];
        foreach (var from in _buildings)
        {
            foreach (var to in _buildings)
            {
                if (Math.Abs(from.X - to.X) + Math.Abs(from.Y - to.Y) != 1)
                    continue;
                var road = new Vector2Int[4 + random.Next(3)];
                road[0] = from;
                road[^1] = to;
                _roads.AddRoad(road, 0);
            }
        }
    }

    [Benchmark]
    public int AllPaths()
    {
        var steps = 0;
        foreach (var from in _buildings)
        {
            foreach (var to in _buildings)
                steps += _roads.FindPath(from, to).Length;
        }

        return steps;
    }
}
