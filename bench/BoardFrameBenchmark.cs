using System.Numerics;
using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;
using Hexmarch.Engine.Rendering;
using Hexmarch.Tests;

/// <summary>
/// What does a frame of the board cost the processor before any GPU call? 10,000 pieces of ground in 30 kinds and 2,000
/// figures in 5 kinds and eight colours, all seen; once at rest, once with all figures on the march.
/// </summary>
[MemoryDiagnoser]
public class BoardFrameBenchmark
{
    private CrowdedBoard _crowd = null!;

    [GlobalSetup]
    public void Prepare()
    {
        Stage.Begin();
        _crowd = new();
        AtRest();
        Console.WriteLine($"// draw calls: {Renderer.DrawList.Calls.Count}");
    }

    [Benchmark(Baseline = true)]
    public void AtRest()
    {
        Stage.Step(1 / 60f);
        Renderer.BuildDrawList();
    }

    [Benchmark]
    public void Marching()
    {
        foreach (var figure in _crowd.Figures)
            figure.LocalPosition += new Vector3(0, 0, 0.0001f);
        AtRest();
    }
}
