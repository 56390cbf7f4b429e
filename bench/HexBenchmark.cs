/*
 * Times hex-cell conversions, rotations and look-ups in loops of a million steps, reported per
 * step. Each step starts from the result of the one before, and the returned value keeps the work
 * from being optimised away.
 */
using BenchmarkDotNet.Attributes;
using Hexmarch;
using Kiv;

/// <summary>Do a million steps over hex cells leave the memory alone?</summary>
[MemoryDiagnoser]
public class HexBenchmark
{
    private const int Calls = 1_000_000;

    [Benchmark(OperationsPerInvoke = Calls)]
    public int Arithmetic()
    {
        var cube = HexCube.FromOffset(new(3, -5));
        for (var i = 0; i < Calls; i++)
        {
            cube = HexCube.FromPosition(HexCube.Neighbor(cube, i % 6).ToPosition());
            cube = HexCube.FromOffset(HexCube.Rotate(default, cube.ToOffset(), 60));
        }
        return cube.q;
    }

    [Benchmark(OperationsPerInvoke = Calls)]
    public int LookUps()
    {
        Vector2Int cell = default;
        Vector2Int center = new(2, 2);
        var near = 0;
        for (var i = 0; i < Calls; i++)
        {
            // As 7 leaves 1 when divided by 6, this runs through directions 0 to 5 in turn.
            var next = HexCube.GetPoint(cell, (HexDirectionRow)(i * 7 % 6));
            if (HexCube.InRange(center, next, 3, HexCube.GetInDirection(cell, next)))
                near++;
            // Sends the walk back to the centre once it would be 9 or more cells away, so it stays
            // in a small area.
            cell = HexCube.Distance(center, next) < 9 ? next : center;
        }
        return near;
    }
}
