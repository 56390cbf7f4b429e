/*
 * Times the match logic as it applies 1,000 player commands of one kind. Build lays out ten rows
 * of 30 houses for one side and makes the commands in advance, so Apply measures their handling
 * alone. The match is not reset between calls, so what one call changes is still there for the
 * next.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Core;
using Game;
using Game.Basics;
using Hexmarch.Tests;
using Kiv;

/// <summary>What do a thousand commands in one frame cost, without the lines of the log? A frame has 200 ms.</summary>
public class CommandBenchmark
{
    private const int Commands = 1000;
    private const int Builds = 300;

    private Match _match = null!;
    private object?[] _frame = [];

    [Params(GameAction.Move, GameAction.AutoMove, GameAction.AutoUpgradeBuilds, GameAction.PayRefreshShop)]
    public GameAction Code;

    [GlobalSetup]
    public void Build()
    {
        LogTools.debug = false;
        _match = new(content: true);
        var side = _match.Side(1);
        var builds = new GameBuild[Builds];
        for (var i = 0; i < Builds; i++)
        {
            builds[i] = _match.Build(i % 30, i / 30 * 3, "house", side, troops: 1000000);
            // The first house of a row has no left neighbour in it, so the roads never join two
            // rows.
            if (i % 30 > 0)
                _match.Road(builds[i - 1], builds[i]);
        }
        side.gold = int.MaxValue;
        _match.Logic.Ready();
        // Wraps round after 300 houses, so commands 5 and 305 name the same one.
        byte[] Place(int i) => SerializeByte.Vector2Byte(builds[i % Builds].GetPosition());
        // Both kinds of move aim at the last house in the row of house i, which the roads reach:
        // command 65 starts at house 65 and goes to 65 / 30 * 30 + 29 = 89. The other two codes
        // carry no arguments.
        _frame =
        [
            .. Enumerable
                .Range(0, Commands)
                .Select(i =>
                    new PlayerAction(
                        1,
                        Code,
                        Code switch
                        {
                            GameAction.Move => [Place(i), Place(i / 30 * 30 + 29), 0.001f],
                            GameAction.AutoMove => [Place(i), Place(i / 30 * 30 + 29), "timer", 0],
                            _ => [],
                        }
                    ).ToObject()
                ),
        ];
    }

    /// <summary>The troops that set out stay in the world, as they would.</summary>
    [Benchmark]
    public void Apply()
    {
        foreach (var command in _frame)
            _match.Logic.HandleAction((object?[])command!);
    }
}
