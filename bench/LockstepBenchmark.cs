/*
 * Plays 300 frames per call on two routes and reports the cost of one: through the core, which is
 * told that 0.2 s passed, and straight through the frame module with an empty list of commands.
 * The only logic module registered does nothing, which leaves the cost of the machinery.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Core;
using Kiv;

/// <summary>What do frames cost when the rules do nothing? A frame stands for 200 ms of play.</summary>
[MemoryDiagnoser]
public class LockstepBenchmark
{
    /// <summary>
    /// In frames: 300 of 200 ms are 60 s.
    /// </summary>
    private const int Minute = 300;
    /// <summary>
    /// Shared by all calls, so that the memory figures contain no array of the benchmark's own.
    /// </summary>
    private static readonly object?[] NoCommands = [];
    private readonly Core _core = new("bench");
    private readonly FrameModule _frames = new();

    [GlobalSetup]
    public void Begin()
    {
        LogTools.debug = false;
        _core.RegisterModule(_frames);
        _core.RegisterModule(new NoRules());
        _core.Initialize();
        _frames.StartFrame();
    }

    [Benchmark(OperationsPerInvoke = Minute)]
    public void FrameFromTheClock()
    {
        for (var i = 0; i < Minute; i++)
            _core.Update(0.2f);
    }

    [Benchmark(OperationsPerInvoke = Minute)]
    public void FrameWhenCatchingUp()
    {
        for (var i = 0; i < Minute; i++)
            _frames.AdvanceFrameDirectly(i, NoCommands);
    }

    private sealed class NoRules : LogicModule
    {
        public override string HandleAction(object?[] data) => "";

        public override void Play() { }
    }
}
