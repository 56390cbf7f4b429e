/*
 * Fills the player store with a thousand texts of a thousand characters in a temporary folder,
 * then compares writing one value with writing 500 in one call. Both benchmarks reuse the same
 * keys, so the store stops growing after the first calls.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Kiv;

/// <summary>What does it cost to remember one value, or five hundred, when the store holds a megabyte?</summary>
[MemoryDiagnoser]
public class StoreBenchmark
{
    private readonly Dictionary<string, object?> _many = Enumerable
        .Range(0, 500)
        .ToDictionary(i => $"single-{i}", i => (object?)i);

    [GlobalSetup]
    public void Fill()
    {
        // Set before the first write; Clean deletes the folder named here.
        Machine.DataFolder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        CacheTools.SetPlayer(
            Enumerable
                .Range(0, 1000)
                .Select(i => new KeyValuePair<string, object?>($"local-{i}", new string('x', 1000)))
        );
    }

    [GlobalCleanup]
    public void Clean() => Directory.Delete(Machine.DataFolder, recursive: true);

    [Benchmark(Baseline = true)]
    public void SetVal() => CacheTools.SetVal("single-7", 5, player: true);

    [Benchmark]
    public void SetPlayer() => CacheTools.SetPlayer(_many);
}
