namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Game;
using global::Core.Defines;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Hexmarch.Tests;
using Kiv;

/// <summary>
/// What does a frame cost in which 2,000 troops walk and 200 arrows fly, and does it allocate? Nothing is drawn.
/// </summary>
[MemoryDiagnoser]
public class SceneBenchmark
{
    private const int FrameMilliseconds = 16;

    private readonly List<(Fighter Troop, GridPathPart Part)> _walkers = [];

    [Params(1, 4)]
    public int Threads { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        Workers.Count = Threads;
        Stage.Begin();
        Resources.AddFolder(Machine.ContentFolder);
        EngineService.single.RegisterSkillPlans();

        // The road winds, and both it and the flights are longer than the measurement.
        var road = Enumerable.Range(0, 30_000).Select(i => new Vector2Int(i / 2, (i + 1) / 2 % 2)).ToArray();
        for (var i = 0; i < 2000; i++)
        {
            var troop = Fighter.At(default);
            troop.Heard = null;
            var part = troop.SceneObject.Add<GridPathPart>();
            part.Init(troop);
            part.SetNotice(troop);
            // They set off one after the other, so that some legs end in every frame.
            Global.gameTime = i;
            part.MoveHexPosition(road, 0, road, 0, 0);
            _walkers.Add((troop, part));
        }

        var arrow = new SkillDefine
        {
            effect = "arrow",
            speed = 1,
            skillPlan = (int)SkillPlan.Shoot,
        };
        var tower = Fighter.At(Fighter.Cell(-20_000, 0));
        for (var i = 0; i < 200; i++)
            EngineService.single.MakeEngine(tower, arrow).Set(_walkers[i].Troop).Ignition();
    }

    [GlobalCleanup]
    public void CleanUp()
    {
        var isValid =
            _walkers.TrueForAll(walker => walker.Part.IsMoving()) && Scenes.FindAll<ShootEngine>().Count == 200;
        Stage.End();
        if (!isValid)
            throw new InvalidOperationException("somebody arrived before the measurement was over");
    }

    [Benchmark]
    public void Frame()
    {
        Global.gameTime += FrameMilliseconds;
        Stage.Step(FrameMilliseconds / 1000f);
        foreach (var (troop, part) in _walkers)
        {
            part.OnUpdate();
            troop.UpdatePosition(troop.GetPosition());
        }
    }
}
