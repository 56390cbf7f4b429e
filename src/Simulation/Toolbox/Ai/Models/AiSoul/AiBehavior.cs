/*
 * Holds one behaviour, read from a positional row by the columns of AI_BEHAVIOR_ATTR, with its
 * nested prerequisites read by AiPrerequisiteList.
 */
namespace Kiv;

using Hexmarch;

public sealed class AiBehavior
{
    public int behavior;
    public bool status;

    /// <summary>Not stored in the row.</summary>
    public int[] values = [];
    public readonly List<AiPrerequisiteList> prerequisites;

    public AiBehavior(object?[] data, int index)
    {
        var row = new TableRow(data);
        behavior = row.Int(AI_BEHAVIOR_ATTR.BEHAVIOR);
        status = row.Bool(AI_BEHAVIOR_ATTR.STATUS);
        prerequisites = AiPrerequisiteList.Read(row, AI_BEHAVIOR_ATTR.PREREQUISITES);
    }

    /// <summary>
    /// The order must match the column numbers, or the constructor would misread the row.
    /// </summary>
    public object?[] ToObject() => [behavior, status, AiPrerequisiteList.Write(prerequisites)];
}
