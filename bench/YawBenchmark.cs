namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;

/// <summary>
/// How long does the yaw of a thing on a turned parent take to be set and read, and does it ever differ?
/// </summary>
public class YawBenchmark
{
    private SceneObject _thing = null!;

    [GlobalSetup]
    public void SetUp()
    {
        Stage.Begin();
        _thing = new("thing", new("parent") { Angles = new(0, 37.3f, 0) });
    }

    [GlobalCleanup]
    public void CleanUp() => Stage.End();

    [Benchmark(OperationsPerInvoke = 1_000_000)]
    public void SetAndRead()
    {
        for (var i = 0; i < 1_000_000; i++)
        {
            var yaw = i * 0.00036f;
            _thing.Angles = new(0, yaw, 0);
            if (_thing.Angles.Y != yaw)
                throw new InvalidOperationException($"{yaw} reads back as {_thing.Angles.Y}");
        }
    }
}
