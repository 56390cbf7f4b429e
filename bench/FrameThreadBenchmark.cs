namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Game.Defines;
using Hexmarch.Tests;
using Kiv;

/// <summary>
/// What does an engine frame leave on the main thread while another one plays the match? 2 ms are its share of 16.
/// </summary>
public class FrameThreadBenchmark
{
    private const int EngineFrames = 600;
    private const float EngineFrame = 1 / 60f;
    private Device _match = null!;

    [Params(0, 2000)]
    public int Troops;

    /// <summary>Two full houses that send each other everybody back.</summary>
    [GlobalSetup]
    public void Begin()
    {
        LogTools.debug = false;
        _match = new("anna", Device.Map<LocalMap>(["anna", "ben"]), thread: true);
        _match.Core.BaseMap.EndType = "";
        _match.Run(4);
        _match.Frames.BetweenFrames(() =>
        {
            var logic = _match.Logic;
            var anna = _match.Logic.GetPlayer(1)!;
            var home = logic.FindBuild("2,2")!;
            var other = logic.FindBuild("11,2")!;
            var gift = new EventDefine();
            logic.ExecuteAction(new() { Define = gift, TargetEntity = other }, gift, ["Bindling", 1]);
            home.BattleProp.Health = other.BattleProp.Health = 1_000_000;
            for (var i = 0; i < Troops; i++)
                logic.GoToMove(anna.account, home, other, 5, null);
        });
    }

    /// <summary>The match is as far as the clock: here time runs faster than on any screen.</summary>
    [IterationSetup]
    public void CatchUp() => SpinWait.SpinUntil(() => _match.Frames.CurrentFrame >= _match.Frames.Times);

    [Benchmark(OperationsPerInvoke = EngineFrames)]
    public void MainThread()
    {
        for (var i = 0; i < EngineFrames; i++)
            _match.Step(EngineFrame);
    }

    [GlobalCleanup]
    public void End() => _match.Core.Destroy();
}
