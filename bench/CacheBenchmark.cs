namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Kiv.Cache;

/// <summary>Does a cache stay as fast when it holds a hundred times more?</summary>
public class CacheBenchmark
{
    private const int Steps = 1000;
    private ICache<int, int> _cache = null!;
    private int _next;

    [Params("lru", "lfu")]
    public string Kind = "";

    [Params(1_000, 100_000)]
    public int Entries;

    [GlobalSetup]
    public void Fill()
    {
        _cache = Kind == "lru" ? new LRUCache<int, int>(Entries) : new LFUCache<int, int>(Entries);
        for (_next = 0; _next < Entries; _next++)
            _cache.Add(_next, _next);
    }

    /// <summary>One new entry, which drives out an old one, and one question for an entry that is there.</summary>
    [Benchmark(OperationsPerInvoke = Steps)]
    public void AddAndGet()
    {
        for (var i = 0; i < Steps; i++, _next++)
        {
            _cache.Add(_next, _next);
            _cache.Get(_next - 100, out _);
        }
    }
}
