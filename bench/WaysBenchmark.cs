using BenchmarkDotNet.Attributes;
using Hexmarch;
using Kiv;
using Kiv.Pathfinding;

/// <summary>
/// How much does a ship route gain by heading for its harbour? 28 pairs of harbours among islands, 400 by 400 cells.
/// </summary>
public class SeaRouteBenchmark
{
    private readonly SeaPathfinding _sea = new(400, 400);
    private readonly List<Vector2Int> _harbours = [];

    [GlobalSetup]
    public void Prepare()
    {
        var random = new SeededRandom(11);
        var sea = new bool[400, 400];
        for (var x = 0; x < 400; x++)
        {
            for (var y = 0; y < 400; y++)
                sea[x, y] = true;
        }

        for (var island = 0; island < 60; island++)
        {
            var x = random.Next(20, 380);
            var y = random.Next(20, 380);
            var radius = random.Next(4, 19);
            for (var i = x - radius; i <= x + radius; i++)
            {
                for (var j = y - radius; j <= y + radius; j++)
                {
                    if ((i - x) * (i - x) + (j - y) * (j - y) <= radius * radius)
                        sea[i, j] = false;
                }
            }
        }
        _sea.InitializeMap(sea);
        _sea.SetCoastWeight(1.5f);
        while (_harbours.Count < 8)
        {
            var cell = new Vector2Int(random.Next(400), random.Next(400));
            if (_sea.IsCoast(cell))
                _harbours.Add(cell);
        }
    }

    [Benchmark]
    public int Routes() => _sea.FindAllPaths(_harbours).Count;

    [Benchmark(Baseline = true)]
    public int Uninformed()
    {
        var dijkstra = new Dijkstra();
        var cells = 0;
        for (var i = 0; i < _harbours.Count; i++)
        {
            for (var j = i + 1; j < _harbours.Count; j++)
            {
                var path = new List<Node>();
                dijkstra.ToDijkstra(
                    new SeaPathfinding.SeaNode(_harbours[i], _sea),
                    new SeaPathfinding.SeaNode(_harbours[j], _sea),
                    0,
                    path,
                    dijkstra.BaseCost
                );
                cells += path.Count;
            }
        }

        return cells;
    }
}

/// <summary>How long does a player wait for a road that is dragged across a map of 200 by 200 cells?</summary>
[MemoryDiagnoser]
public class RoadSearchBenchmark
{
    private readonly int[,] _cells = new int[200, 200];
    private readonly Dijkstra _dijkstra = new();
    private readonly JPS _jps = new(new HexJPSInstance(HexMetrics.Default), 256);

    /// <summary>The share of cells that nobody can build on.</summary>
    [Params(0, 25)]
    public int BlockedPercent;

    [GlobalSetup]
    public void Prepare()
    {
        var random = new SeededRandom(4);
        for (var x = 0; x < 200; x++)
        {
            for (var y = 0; y < 200; y++)
                _cells[x, y] = random.Next(100) < BlockedPercent ? 2 : 1;
        }
    }

    [Benchmark]
    public int FromCornerToCorner()
    {
        _jps._grid = new(_cells);
        var road = new List<Node>();
        _dijkstra.ToDijkstra(
            new GridNode { _JPS = _jps, _Point = default },
            new GridNode { _JPS = _jps, _Point = new(199, 199) },
            1,
            road,
            _dijkstra.AStarCost
        );
        return road.Count;
    }
}
