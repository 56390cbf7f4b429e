using BenchmarkDotNet.Attributes;
using Hexmarch;
using Kiv;
using Kiv.Pathfinding;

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
