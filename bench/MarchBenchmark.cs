/*
 * Sets up 15 rows of 20 buildings, with roads only between neighbours in a row. Each row belongs
 * to one side, so troops march among buildings of their own. The setup sends them off in waves and
 * the benchmark continues on the same clock.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Game.Basics;
using Hexmarch.Tests;

/// <summary>
/// What does a step cost while troops march? They walk to and fro between 300 buildings for ever.
/// A frame has 200 ms.
/// </summary>
[MemoryDiagnoser]
public class MarchBenchmark
{
    private const int Columns = 20;
    private const int Rows = 15;
    private const int Apart = 5;

    private Match _match = null!;
    /// <summary>
    /// The time in ms up to which the match has run. RunForEver takes a moment and not a duration,
    /// so this must keep growing.
    /// </summary>
    private int _time;

    [Params(0, 2000, 10000)]
    public int Troops;

    [GlobalSetup]
    public void Build()
    {
        _match = new(content: true, map: map => (map.x, map.y) = (2 * Columns * Apart, 2 * Rows * Apart));
        GamePlayer[] sides = [_match.Side(1), _match.Side(2), _match.Side(3)];
        var builds = new GameBuild[Rows, Columns];
        for (var row = 0; row < Rows; row++)
        {
            for (var column = 0; column < Columns; column++)
            {
                builds[row, column] = _match.Build(
                    column * Apart,
                    row * Apart,
                    "house",
                    sides[row % 3],
                    troops: 1000000
                );
                if (column > 0)
                    _match.Road(builds[row, column - 1], builds[row, column]);
            }
        }

        _match.Logic.Ready();

        // Sends 100 waves with a step after each, so that the troops are spread along the roads:
        // 2,000 troops make waves of 20. A count from 1 to 99 would give empty waves and never
        // end; 0 skips the loop.
        for (var sent = 0; sent < Troops; _match.RunForEver(_time += 200))
        {
            for (var i = 0; i < Troops / 100; i++, sent++)
            {
                // Troop 47 starts in row 2, column 3 and goes to column (3 + 3 + 5) % 20 = 11. The
                // distance is 3 to 9 columns before wrapping, so the target is never the start.
                var row = sent % Rows;
                var column = sent / Rows % Columns;
                _match.Logic.GoToMove(
                    sides[row % 3].account,
                    builds[row, column],
                    builds[row, (column + 3 + sent % 7) % Columns],
                    5,
                    null
                );
            }
        }
    }

    [Benchmark]
    public void Step() => _match.RunForEver(_time += 200);
}
