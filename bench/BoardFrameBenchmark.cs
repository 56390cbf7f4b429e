using System.Numerics;
using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;
using Hexmarch.Engine.Rendering;

/// <summary>
/// What does a frame of the board cost the processor before any GPU call? 10,000 pieces of ground in 30 kinds and 2,000
/// figures in 5 kinds and eight colours, all seen; once at rest, once with all figures on the march.
/// </summary>
[MemoryDiagnoser]
public class BoardFrameBenchmark
{
    private readonly List<SceneObject> _figures = [];

    [GlobalSetup]
    public void Prepare()
    {
        Stage.Begin();
        new SceneObject("camera") { LocalPosition = new(0, 150, 0), LocalAngles = new(90, 0, 0) }
            .Add<Camera>()
            .Far = 1000;
        var ground = Enumerable.Range(3, 30).Select(sides => Thing(new Prism { Sides = sides })).ToList();
        var figures = Enumerable.Range(0, 5).Select(i => Thing(new Box { Size = new(0.1f, 0.1f + i, 0.1f) })).ToList();
        var owners = Enumerable.Range(0, 8).Select(i => new Material { Colour = new(i / 8f, 0, 0) }).ToList();
        for (var i = 0; i < 10_000; i++)
            Put(ground[i % 30], i, owners[0]);
        for (var i = 0; i < 2_000; i++)
            _figures.Add(Put(figures[i % 5], i, owners[i / 5 % 8]));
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
        foreach (var figure in _figures)
            figure.LocalPosition += new Vector3(0, 0, 0.0001f);
        AtRest();
    }

    private static SceneObject Thing(Shape shape)
    {
        var thing = new SceneObject("thing") { Active = false };
        thing.Add<Model>().Shapes = [shape];
        return thing;
    }

    private static SceneObject Put(SceneObject thing, int i, Material owner)
    {
        var copy = thing.Clone(new Vector3(i % 100 - 50, 0, i / 100 - 50), Quaternion.Identity);
        copy.Get<Model>()!.Materials = [owner];
        copy.Active = true;
        return copy;
    }
}
