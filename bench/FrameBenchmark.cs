/*
 * Times a stage step over many objects that only carry an idle component, with none or 2,000 that
 * also count their frames. Comparing the parameters separates the cost of objects that merely
 * exist from that of the steps.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;

/// <summary>
/// What does a frame cost that hardly anybody takes part in: 20,000 objects, of which 2,000 have a step?
/// </summary>
[MemoryDiagnoser]
public class FrameBenchmark
{
    private sealed class Stepper : Component
    {
        private int _steps;

        protected override void EachFrame() => _steps++;
    }

    private sealed class Bystander : Component;

    [Params(2_000, 20_000)]
    public int Objects { get; set; }

    [Params(0, 2_000)]
    public int Steppers { get; set; }

    [GlobalSetup]
    public void SetUp()
    {
        Stage.Begin();
        var root = new SceneObject("root");
        for (var i = 0; i < Objects; i++)
        {
            var one = new SceneObject("one", root);
            one.Add<Bystander>();
            // The first objects get the steppers, so with 2,000 of both every object has one.
            if (i < Steppers)
                one.Add<Stepper>();
        }
        // Takes the first frame after the build out of the measurement.
        Stage.Step(0.02f);
    }

    [GlobalCleanup]
    public void CleanUp() => Stage.End();

    [Benchmark]
    public void Frame() => Stage.Step(0.02f);
}
