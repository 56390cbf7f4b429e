namespace Hexmarch.Bench;

using global::Core;
using BenchmarkDotNet.Attributes;
using global::Core.Defines;

/// <summary>
/// Is a row of a large table found as quickly, and do attributes leave garbage behind when they are read?
/// </summary>
[MemoryDiagnoser]
public class RowBenchmark
{
    private DefineModule _tables = null!;
    private ShowAttr _attr = null!;
    private int _next;

    [Params(100, 10_000)]
    public int Rows;

    [GlobalSetup]
    public void Fill()
    {
        _tables = new();
        _tables.SetAttrs([
            new object?[] { 1, 2, "attack", false, true, 10 },
            new object?[] { 2, 2, "view", false, true, 3 },
        ]);
        _tables.Register(
            [.. Enumerable.Range(0, Rows).Select(i => new object?[] { i })],
            row => new NodeDefine { Id = (int)row[0]!, Key = $"node{row[0]}" }
        );
        _attr = new(_tables.CreateAttr());
    }

    [Benchmark]
    public NodeDefine? GetById() => _tables.Get<NodeDefine>(_next = (_next + 77) % Rows);

    [Benchmark]
    public int ReadAttributes() => _attr.Attack + _attr.View;
}
