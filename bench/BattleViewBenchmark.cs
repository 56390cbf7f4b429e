/*
 * Measures frames of a battle view over a match full of houses and marching troops, with
 * DryDrawing as the drawing step. Prepare builds the match, opens the view in a Space, steps the
 * stage until the terrain is finished, sends the troops and runs 100 steps to warm up. From then
 * on one step of the rules alternates with twelve frames, both in the benchmark and in the printed
 * figures. The match runs on Global.gameTime, which SendTroops sets to zero and StepRules moves
 * on.
 */
namespace Hexmarch.Bench;

using System.Diagnostics;
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Game;
using Game.Basics;
using Hexmarch.Engine;
using Hexmarch.Tests;
using Kiv;

/// <summary>
/// What does a frame of the battle view cost the main thread before any GPU call? Eight sides hold 300 full buildings, between
/// which troops march for ever. The set-up prints the view's own share: the rules run on another thread in the game.
/// </summary>
[MemoryDiagnoser]
public class BattleViewBenchmark
{
    private const int Columns = 20;
    private const int Rows = 15;
    private const int Apart = 3;
    /// <summary>
    /// Twelve frames of 1/60 s fill the 0.2 s between two steps of the rules.
    /// </summary>
    private const int FramesAStep = 12;

    private readonly DryDrawing _drawing = new();
    private Match _match = null!;
    private BattleView _view = null!;

    [Params(200, 2000)]
    public int Units;

    /// <summary>The zoom at which a match opens, the widest one that still shows figures, and the table view.</summary>
    [Params(1.7f, 3f, 7f)]
    public float Zoom;

    [GlobalSetup]
    public void Prepare()
    {
        Stage.Begin();
        // Gives 120 by 90, twice the span of the houses each way: 20 columns and 15 rows, 3 apart.
        _match = new(content: true, map: map => (map.x, map.y) = (2 * Columns * Apart, 2 * Rows * Apart));
        Palette.Use();
        Global.ViewShow = Global.StatusShow = true;
        var root = new SceneObject("match");
        var space = root.Add<Space>();
        _view = space.View = Templates.Find("Battle/view")!.Clone(root).Get<BattleView>()!;
        // View has to be set before this, as Open uses it at once. The loop below then waits for
        // TerrainFinish to set IsReady.
        space.Open();
        while (!space.IsReady)
            Stage.Step(0.1f);

        SendTroops();
        _view.FreeCamera.SetPosition(default);
        _view.FreeCamera.SetProcess(Zoom);
        for (var i = 0; i < 100; i++)
            OneStepAndItsFrames();
        PrintFrames();
    }

    /// <summary>A fifth of a second, with the step of the rules.</summary>
    [Benchmark(OperationsPerInvoke = FramesAStep)]
    public void OneStepAndItsFrames()
    {
        StepRules();
        for (var i = 0; i < FramesAStep; i++)
            Frame();
    }

    /// <summary>
    /// The assignment yields the new time, so the match gets the clock after it has moved on.
    /// </summary>
    private void StepRules() => _match.RunForEver(Global.gameTime += MatchClock.FrameLength);

    private void Frame()
    {
        Stage.Step(1 / 60f);
        _drawing.Draw();
    }

    /// <summary>
    /// Times 1,200 frames one by one and keeps StepRules outside the timed span, whereas the
    /// benchmark's own figure includes the rules. Once the times are sorted, index 600 is the
    /// median and index 1188 the 99th percentile.
    /// </summary>
    private void PrintFrames()
    {
        var times = new double[100 * FramesAStep];
        var garbage = 0L;
        var calls = 0;
        for (var i = 0; i < times.Length; i++)
        {
            if (i % FramesAStep == 0)
                StepRules();
            var bytes = GC.GetAllocatedBytesForCurrentThread();
            var start = Stopwatch.GetTimestamp();
            Frame();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            garbage += GC.GetAllocatedBytesForCurrentThread() - bytes;
            calls = Math.Max(calls, DryDrawing.DrawCalls);
        }
        Array.Sort(times);
        Console.WriteLine(
            $"// {BigGameService.single.Units.Count} units, {OverlayService.single.overlayItemList.Count} plates, "
                + $"up to {calls} draw calls: mean {times.Average():F2} ms, median {times[times.Length / 2]:F2} ms, "
                + $"99th percentile {times[times.Length * 99 / 100]:F2} ms, {garbage / times.Length} bytes a frame"
        );
    }

    private void SendTroops()
    {
        Global.gameTime = 0;
        _match.Logic.SetTransfer(LogicTransferService.single);
        var sides = Enumerable.Range(1, 8).Select(identity => _match.Side(identity)).ToArray();
        var builds = new GameBuild[Rows, Columns];
        for (var i = 0; i < Rows * Columns; i++)
        {
            var (row, column) = Math.DivRem(i, Columns);
            var build = _match.Build(
                (column - Columns / 2) * Apart,
                (row - Rows / 2) * Apart,
                "house",
                sides[row % 8],
                1000000
            );
            builds[row, column] = build;
            // Joins each house to its left neighbour only, so a row is one continuous road and the
            // rows stay apart.
            if (column > 0)
                _match.Road(builds[row, column - 1], build);
        }
        _match.Logic.Ready();

        for (var sent = 0; sent < Units; sent++)
        {
            var row = sent % Rows;
            // The column moves on by 7 after every 15 troops, and as 7 and 20 share no factor, all
            // 20 columns are used before one repeats. The goal lies 3 to 9 columns further in the
            // same row, wrapping round, so it is never the starting house. Troop 16 goes from row
            // 1, column 7 to column 12.
            var column = sent / Rows * 7 % Columns;
            var goal = builds[row, (column + 3 + sent % 7) % Columns];
            _match.Logic.GoToMove(sides[row % 8].account, builds[row, column], goal, 5 + sent % 40, null);
            // Spreads the departures over 100 steps: with 200 units every second one moves the
            // match and the stage on, with 2,000 every twentieth. Fewer than 100 units would make
            // the divisor zero.
            if (sent % (Units / 100) != 0)
                continue;
            StepRules();
            Stage.Step(0.2f);
        }
    }

    /// <summary>The view on the largest map.</summary>
    private sealed class Space : BaseGameSpace, GridTerrain.Notice
    {
        public BattleView View = null!;
        public bool IsReady;

        public void Open()
        {
            Init();
            // Set before the terrain gets its data and renders, so that its callbacks reach this
            // space.
            View.GridTerrain.notice = this;
            View.GridTerrain.SetData(GameMaps.Read("official/$12"));
            View.GridTerrain.Render();
        }

        public void TerrainInit(int x, int y) => View.FitMap(x, y);

        public void TerrainUpdate(Vector2 center) => View.FreeCamera.UpdateCenter(center);

        public void TerrainFinish()
        {
            View.GridTerrain.OpenSync();
            IsReady = true;
        }

        protected override void OnInit()
        {
            RegisterPlugin(new GameCorePlugin());
            View.BindServices();
        }

        protected override void OnLateUpdate()
        {
            View.FreeCamera.OnUpdate();
            View.ShowTable(SystemInput.level > 0);
            // Prepare steps the stage while the terrain is still being built, so the position is
            // left alone until TerrainFinish has run.
            if (IsReady)
                View.GridTerrain.UpdatePosition(SystemInput.center);
        }
    }
}
