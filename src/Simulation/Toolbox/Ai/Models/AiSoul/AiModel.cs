/*
 * Holds three radii and a list of commands, read from one positional row. The constructor builds
 * an AiCommand from each nested row, and ToObject nests them again.
 */
namespace Kiv;

using Hexmarch;

public sealed class AiModel
{
    public int scanRadius;
    public int partnerRadius;
    public int attackRadius;
    public readonly List<AiCommand> commands = [];

    /// <summary>Not stored in the row.</summary>
    public readonly List<AiBehavior> behaviors = [];

    public AiModel(object?[] data)
    {
        var row = new TableRow(data);
        scanRadius = row.Int(AI_KEY.SCAN_RADIUS);
        partnerRadius = row.Int(AI_KEY.PARTNER_RADIUS);
        attackRadius = row.Int(AI_KEY.ATTACK_RADIUS);
        // Each command gets its position in the list as its index, so reordering the stored rows
        // renumbers the commands.
        commands.AddRange(
            row.RequiredList(AI_KEY.COMMAND_LIST, TableValue.List).Select((command, i) => new AiCommand(command!, i))
        );
    }

    public object?[] ToObject() =>
        [commands.Select(object? (command) => command.ToObject()).ToArray(), scanRadius, partnerRadius, attackRadius];
}
