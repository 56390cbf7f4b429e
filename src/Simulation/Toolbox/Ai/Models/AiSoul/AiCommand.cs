/*
 * Holds one command of an AiModel, read from a positional row by the columns of AI_COMMAND_ATTR
 * and written back in the same order.
 */
namespace Kiv;

using Hexmarch;

public sealed class AiCommand
{
    public int command;
    public int relationId;
    public int flag;

    /// <summary>The command's index in its model.</summary>
    public int index;
    /// <summary>
    /// This field and the two flags below start at their defaults and are not written by ToObject,
    /// so a round trip through the row resets them. The index comes back from the position in the
    /// model's list.
    /// </summary>
    public float time;
    public bool executing;
    public bool isError;
    public readonly List<AiPrerequisiteList> prerequisites;

    public AiCommand(object?[] data, int index)
    {
        var row = new TableRow(data);
        this.index = index;
        command = row.Int(AI_COMMAND_ATTR.COMMAND);
        relationId = row.Int(AI_COMMAND_ATTR.RELATION);
        flag = row.Int(AI_COMMAND_ATTR.FLAG);
        PlatformLog.Info($"ai command {command} {relationId} {flag}");
        prerequisites = AiPrerequisiteList.Read(row, AI_COMMAND_ATTR.PREREQUISITES);
    }

    public object?[] ToObject() => [command, relationId, flag, AiPrerequisiteList.Write(prerequisites)];
}
