/*
 * Checks that AI data read from nested arrays is written back by ToObject as equivalent arrays,
 * for a whole soul and for one behaviour, and that the log describes its parts.
 */
namespace Hexmarch.Tests;

using Kiv;

public class AiSoulTests
{
    [Fact]
    public void AiSoulRoundTripsThroughItsRow()
    {
        using var log = PlatformLog.Capture();
        object?[] enemyNear =
        [
            1,
            AiPrerequisiteTarget.ENEMY,
            2,
            AiPrerequisiteCompute.LESS,
            30,
            4,
            AiPrerequisiteSort.Asc,
        ];
        object?[] command = [7, 3, 1, new object?[] { new object?[] { enemyNear, enemyNear } }];
        // The first model has no commands and is the one a new soul starts with. ChangeModel then
        // picks the second, whose last number, 6, is the attack radius.
        object?[] row =
        [
            new object?[]
            {
                new object?[] { Array.Empty<object>(), 1, 2, 3 },
                new object?[] { new object?[] { command, command }, 4, 5, 6 },
            },
        ];
        var soul = new AiSoul(row);
        Assert.Empty(soul.model.commands);
        soul.ChangeModel(AiModelKey.Attack);
        Assert.Equal([0, 1], soul.model.commands.Select(one => one.index));
        Assert.Equal(
            (6, AiPrerequisiteCompute.LESS),
            (soul.model.attackRadius, soul.model.commands[1].prerequisites[0].prerequisites[1].filter)
        );
        Assert.Equivalent(row, soul.ToObject(), strict: true);
        // Two commands with two equal prerequisites each are parsed, so repeated lines are merged
        // before comparing.
        Assert.Equal(
            ["ai command 7 3 1", "ai prerequisite 1 ENEMY 2 LESS 30 4 Asc"],
            log.Lines.Select(line => line.Text).Distinct()
        );

        object?[] behaviour = [5, true, new object?[] { new object?[] { enemyNear } }];
        Assert.Equivalent(behaviour, new AiBehavior(behaviour, 0).ToObject(), strict: true);
    }
}
