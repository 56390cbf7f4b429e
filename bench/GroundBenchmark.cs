using BenchmarkDotNet.Attributes;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Rendering;
using Kiv;

/// <summary>
/// How long does a player wait for a large map, and what does its ground cost in every frame after that? 100 by 100
/// cells on three levels, every second one with a tree.
/// </summary>
[MemoryDiagnoser]
public class GroundBenchmark
{
    private readonly SavedMap _map = [];
    private SceneObject? _shown;

    [GlobalSetup]
    public void Prepare()
    {
        Stage.Begin();
        Resources.AddFolder(Machine.ContentFolder);
        new SceneObject("camera") { LocalPosition = new(0, 200, 0), LocalAngles = new(90, 0, 0) }
            .Add<Camera>()
            .Far = 1000;
        var cells = Enumerable.Range(-50, 100).SelectMany(x => Enumerable.Range(-50, 100).Select(y => (x, y))).ToList();
        _map["v"] = TerrainEntry.Write(2);
        _map["b"] = TerrainEntry.Write([
            .. cells.Select(cell =>
                new[]
                {
                    cell.x,
                    cell.y,
                    0,
                    0,
                    1,
                    TerrainCategoryTools.Encode("Brimvale", (cell.x / 9 & 1) == 0 ? "grass" : "sand"),
                    1,
                    -1,
                    Math.Abs(cell.y / 8 % 3),
                }
            ),
        ]);
        _map["i"] = TerrainEntry.Write([
            .. cells.Where(cell => (cell.x & 1) == 0).Select(cell => new[] { cell.x, cell.y, 0, 0, 41, 0 }),
        ]);
        foreach (var name in (string[])["r", "a", "a1", "a2", "a3"])
            _map[name] = TerrainEntry.Write([]);
        Build();
        Renderer.BuildDrawList();
        Console.WriteLine(
            $"// draw calls: {Renderer.DrawList.Calls.Count}, pieces: {_shown!.FindAll<MeshRenderer>().Count}"
        );
    }

    /// <summary>Until the scene is told that the ground is complete.</summary>
    [Benchmark]
    public void Build()
    {
        _shown?.DestroyNow();
        _shown = Templates.Find("Terrain/ground")!.Clone();
        var terrain = _shown.Get<GridTerrain>()!;
        terrain.SetData(_map);
        terrain.Render();
        Stage.Step(1 / 60f);
        Stage.Step(1 / 60f);
    }

    [Benchmark]
    public void AFrame()
    {
        Stage.Step(1 / 60f);
        Renderer.BuildDrawList();
    }
}
