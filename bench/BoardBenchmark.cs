using BenchmarkDotNet.Attributes;
using Hexmarch;
using Hexmarch.Tests;
using Kiv;

/// <summary>
/// Does the map editor keep up with its player? A full board of 100 by 100 cells with roads, 20 castles and 4 ports.
/// </summary>
[MemoryDiagnoser]
public class BoardBenchmark
{
    private Board _board = null!;

    [GlobalSetup]
    public void Prepare()
    {
        PlatformLog.Sink = (_, _) => { };
        _board = new(100, 100);
        for (var x = -50; x < 45; x++)
        {
            for (var y = -50; y < 50; y++)
                _board.Terrain.MakeBlock(_board.Grass, new(x, y), BuildBlock.Type.Center, -1, 0);
        }

        for (var line = -40; line <= 40; line += 20)
        {
            _board.LayRoad([.. Enumerable.Range(-45, 85).Select(x => new Vector2Int(x, line))]);
            _board.LayRoad([.. Enumerable.Range(-40, 80).Select(y => new Vector2Int(line - 2, y))]);
            for (var x = -42; x < 40; x += 20)
                _board.Put(_board.Castle, new Vector2Int(x, line));
        }
        for (var y = -40; y < 50; y += 25)
            _board.Put(_board.Port, new Vector2Int(44, y));
    }

    [GlobalCleanup]
    public void End() => _board.Dispose();

    [Benchmark]
    public int Save() => _board.Terrain.GetData().Count;

    /// <summary>The cell changes from road to ground and back.</summary>
    [Benchmark(OperationsPerInvoke = 2)]
    public void Stroke()
    {
        _board.Paint(_board.Grass, new Vector2Int(-12, 0));
        _board.Paint(_board.Road, new Vector2Int(-12, 0));
    }
}
