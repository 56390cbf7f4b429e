namespace Hexmarch.Tests.Match;

using System.Diagnostics;
using global::Game;
using global::Game.Basics;
using Hexmarch.Engine;
using Kiv;
using static GameDriver;

/// <summary>
/// What a frame of the whole battle scene costs the main thread, with and without the HUD, while 2,000 units march and
/// fight on the largest map. Times are printed and never judged: run a Release build with <c>-showLiveOutput</c>.
/// </summary>
public sealed class CrowdMeasures(ITestOutputHelper output) : IDisposable
{
    private const int Units = 2000;
    private const int Garrison = 100_000;
    private const int FramesAStep = 12;

    private readonly GameDriver _game = InBattle("challenge/12");
    private int _sent;

    private GameLogicModule Rules => _game.Match.GameModule.GameLogicModule;

    public void Dispose() => _game.Dispose();

    [LongFact]
    public void TheHudAndTheViewWithTwoThousandUnits()
    {
        var sides = PlayerService.single.GetPlayerList()!.FindAll(side => side.baseBuild is not null);
        foreach (var (index, build) in _game.Buildings.FindAll(build => build.State.Account is null).Index())
            _game.HandOver(build, sides[index % sides.Count]);
        _game.View.FreeCamera.SetPosition(default);
        for (var step = 0; step < 100; step++)
        {
            SendTroops();
            _game.Play(0.2f);
        }
        output.WriteLine($"{_game.Buildings.Count} buildings, {_game.OwnBuildings.Count} in the HUD's list");

        using var drawing = new DryDrawing();
        Measure("warming up", steps: 50, FrameWithoutDriver);
        Measure("view and HUD, without the GL driver", steps: 100, FrameWithoutDriver);
        Measure("view and HUD, drawn", steps: 5, DrawnFrame);
        _game.Screenshot("match-crowd");
        _game.Page.state["main"] = false;
        _game.Page.RefreshUI();
        Measure("view alone, without the GL driver", steps: 100, FrameWithoutDriver);
        Measure("view alone, drawn", steps: 5, DrawnFrame);
        Assert.False(_game.IsOver);

        void FrameWithoutDriver()
        {
            Stage.IsSeen = false;
            Stage.Step(1 / 60f);
            drawing.Draw();
        }

        static void DrawnFrame() => GameWindow.Turn(Stage.Step, 1 / 60f);
    }

    private void Measure(string what, int steps, Action frame)
    {
        var times = new double[steps * FramesAStep];
        var garbage = 0L;
        for (var i = 0; i < times.Length; i++)
        {
            if (i % FramesAStep == 0)
                SendTroops();
            var bytes = GC.GetAllocatedBytesForCurrentThread();
            var start = Stopwatch.GetTimestamp();
            frame();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
            garbage += GC.GetAllocatedBytesForCurrentThread() - bytes;
            WaitForFrameThread();
        }
        Array.Sort(times);
        var units = BigGameService.single.Units.Count;
        output.WriteLine(
            $"{what}: {units} units, {DryDrawing.DrawCalls} draw calls, mean {times.Average():F2} ms, "
                + $"99th percentile {times[times.Length * 99 / 100]:F2} ms, {garbage / times.Length} bytes a frame"
        );
        Assert.InRange(units, Units * 0.9, Units * 1.1);
    }

    /// <summary>Makes up for those who have arrived or fallen. No building is ever taken.</summary>
    private void SendTroops() =>
        _game.Match.GameModule.FrameModule.WithoutFrames(() =>
        {
            List<GameBuild> builds = [.. Rules.PlayerList.SelectMany(side => side.buildList)];
            foreach (var build in builds)
                build.BattleProp.Health = build.BattleProp.AllHealth = Garrison;
            var missing = Math.Min(Units / 20, Units - BigGameService.single.Units.Count);
            for (var i = 0; i < missing; i++, _sent++)
            {
                var from = builds[_sent % builds.Count];
                var to = builds[_sent * 7 / 3 % builds.Count];
                Rules.GoToMove((GameAccount)from.Account!, from, to, 5 + _sent % 40, null);
            }
        });
}
