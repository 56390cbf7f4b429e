namespace Hexmarch.Tests;

using System.Diagnostics;
using System.Numerics;
using global::Game;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>
/// Frame times of real matches with their HUD. They are printed and never judged: run a Release build with
/// <c>-showLiveOutput</c> to read them.
/// </summary>
public sealed class FrameMeasures(ITestOutputHelper output)
{
    private const float FrameTime = 1 / 60f;

    /// <summary>Whole frames with the GL driver, at the quality that the game picks for software GL.</summary>
    [LongFact]
    public void ADuelIsDrawnInSoftware()
    {
        using var game = InBattle("match/1/101");
        game.Play(60);
        Display.Quality = 0;
        Stage.IsSeen = true;
        var camera = game.View.FreeCamera;
        camera.SetPosition(BusiestPlace());
        foreach (var zoom in new[] { camera.normal, 3, 5.2f })
        {
            camera.SetProcess(zoom);
            Measure($"zoom {zoom}", frames: 100, () => GameWindow.Turn(Stage.Step, 0.05f));
        }
        Assert.False(game.IsOver);
    }

    /// <summary>The main thread's share, without the GL driver, while the computer players fight over the largest map.</summary>
    [LongFact]
    public void TheLargestMapIsWatchedLateInItsMatch()
    {
        using var game = InBattle("local/official/$12");
        while (Global.gameTime < 10 * 60 * 1000)
        {
            // The player only watches, and must not fall before the end.
            game.SetTroops(game.OwnCapital, 5000);
            game.Play(10);
            Assert.False(game.IsOver);
        }
        Global.ViewShow = Global.StatusShow = true;
        BigGameService.single.RefreshElement();

        using var drawing = new DryDrawing();
        var camera = game.View.FreeCamera;
        camera.SetPosition(BusiestPlace());
        foreach (var zoom in new[] { camera.normal, 3, camera.max })
        {
            camera.SetProcess(zoom);
            Measure($"zoom {zoom}", frames: 1200, Frame);
        }

        void Frame()
        {
            Stage.Step(FrameTime);
            drawing.Draw();
        }
    }

    private static Vector3 BusiestPlace()
    {
        var places = BigGameService.single.Units.Select(unit => unit.GetRealPosition()).ToList();
        return places.DefaultIfEmpty().MaxBy(place => places.Count(other => Vector3.Distance(place, other) < 6));
    }

    private void Measure(string what, int frames, Action frame)
    {
        // The first round lets the JIT and the shader compiler finish.
        for (var i = 0; i < frames; i++)
            frame();
        var times = new double[frames];
        var calls = 0;
        var garbage = GC.GetAllocatedBytesForCurrentThread();
        var processor = Environment.CpuUsage.TotalTime;
        for (var i = 0; i < frames; i++)
        {
            var start = Stopwatch.GetTimestamp();
            frame();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            calls = Math.Max(calls, DryDrawing.DrawCalls);
        }
        processor = Environment.CpuUsage.TotalTime - processor;
        garbage = GC.GetAllocatedBytesForCurrentThread() - garbage;
        Array.Sort(times);
        output.WriteLine(
            $"{what}: {BigGameService.single.Units.Count} units, up to {calls} draw calls, {DryDrawing.Triangles} triangles; "
                + $"mean {times.Average():F2} ms ({1000 / times.Average():F0} frames a second), "
                + $"99th percentile {times[frames * 99 / 100]:F2} ms, all threads {processor.TotalMilliseconds / frames:F1} ms, "
                + $"{garbage / frames} bytes a frame"
        );
    }
}
