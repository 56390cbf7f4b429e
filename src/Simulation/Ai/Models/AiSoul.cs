/*
 * Builds a computer player's tree of models, commands and prerequisites from nested lists, and
 * turns the tree back into such lists. Construction runs top down: AiSoul creates its models, a
 * model its commands, and a command its prerequisite lists; ToObject follows the same path.
 * Reading goes by the column constants, but writing goes by the order of the array elements, so a
 * moved column has to change in both places. State that changes during play, such as modelKey or a
 * command's time, is left out of the rows.
 */
namespace Kiv;

using Hexmarch;

// A computer player as data: models of behaviour with their commands and with what these require. Every record reads itself
// from a row, a nested list without names, and writes the same row again.

public enum AiModelKey
{
    /// <summary>
    /// The values are positions in AiSoul.models, so this order must match that of the models in
    /// the row, from Standby at 0 to Escape at 3.
    /// </summary>
    Standby,
    Attack,
    Defense,
    Escape,
}

public enum AiPrerequisiteTarget
{
    /// <summary>
    /// Rows store these as numbers counted from 0, so inserting or reordering a member changes the
    /// meaning of existing rows. The same holds for the two enums below.
    /// </summary>
    TARGET,
    ENEMY,
    PARTNER,
    PREV,
    SELF,
    MASTER,
}

public enum AiPrerequisiteCompute
{
    EQUAL,
    GREATER,
    LESS,
    GREATER_EQUAL,
    LESS_EQUAL,
}

public enum AiPrerequisiteSort
{
    None,
    Asc,
    Desc,
}

/// <summary>Places in the rows of souls and models.</summary>
public static class AI_KEY
{
    /// <summary>
    /// Two constants are 0 because they belong to different rows: MODEL_LIST to that of a soul,
    /// COMMAND_LIST to that of a model.
    /// </summary>
    public const byte MODEL_LIST = 0,
        COMMAND_LIST = 0,
        SCAN_RADIUS = 1,
        PARTNER_RADIUS = 2,
        ATTACK_RADIUS = 3,
        BEHAVIOR_LIST = 4;
}

public static class AI_COMMAND_ATTR
{
    public const byte COMMAND = 0,
        RELATION = 1,
        FLAG = 2,
        PREREQUISITES = 3;
}

public static class AI_BEHAVIOR_ATTR
{
    public const byte BEHAVIOR = 0,
        STATUS = 1,
        PREREQUISITES = 2;
}

public static class AI_PREREQUISITE_ATTR
{
    /// <summary>
    /// AiPrerequisite.ToObject has to list its fields in this order, which is not the order of
    /// their declaration.
    /// </summary>
    public const byte TYPE = 0,
        TARGET = 1,
        SELECT = 2,
        FILTER = 3,
        VALUE = 4,
        NUMBER = 5,
        SORT = 6;
}

public sealed class AiSoul(object?[] row)
{
    public readonly List<AiModel> models =
    [
        .. new TableRow(row).RequiredList(AI_KEY.MODEL_LIST, model => new AiModel(TableValue.List(model)!)),
    ];
    public AiModelKey modelKey = AiModelKey.Standby;

    /// <summary>
    /// The row needs a model for every key in use. With two models, Defense (2) throws here on the
    /// next read, not in ChangeModel.
    /// </summary>
    public AiModel model => models[(int)modelKey];

    public void ChangeModel(AiModelKey key) => modelKey = key;

    public void Destroy() { }

    /// <summary>
    /// The outer array has a single element, column 0, which holds the list of all models.
    /// </summary>
    public object?[] ToObject() => [models.Select(object? (model) => model.ToObject()).ToArray()];
}

public sealed class AiModel
{
    public int scanRadius,
        partnerRadius,
        attackRadius;
    public readonly List<AiCommand> commands = [];

    /// <summary>No part of the row.</summary>
    public readonly List<AiBehavior> behaviors = [];

    public AiModel(object?[] data)
    {
        var row = new TableRow(data);
        (scanRadius, partnerRadius, attackRadius) = (
            row.Int(AI_KEY.SCAN_RADIUS),
            row.Int(AI_KEY.PARTNER_RADIUS),
            row.Int(AI_KEY.ATTACK_RADIUS)
        );
        // The position in the list is passed on as the command's index, since the command's own
        // row does not contain it.
        commands.AddRange(
            row.RequiredList(AI_KEY.COMMAND_LIST, TableValue.List).Select((command, i) => new AiCommand(command!, i))
        );
    }

    public object?[] ToObject() =>
        [commands.Select(object? (command) => command.ToObject()).ToArray(), scanRadius, partnerRadius, attackRadius];
}

public sealed class AiCommand
{
    public int command,
        relationId,
        flag;

    /// <summary>The command's place in its model.</summary>
    public int index;
    /// <summary>
    /// Starts at zero, like the two flags below at false, and is lost when a command is written and
    /// read again.
    /// </summary>
    public float time;
    public bool executing,
        isError;
    public readonly List<AiPrerequisiteList> prerequisites;

    public AiCommand(object?[] data, int index)
    {
        var row = new TableRow(data);
        this.index = index;
        (command, relationId, flag) = (
            row.Int(AI_COMMAND_ATTR.COMMAND),
            row.Int(AI_COMMAND_ATTR.RELATION),
            row.Int(AI_COMMAND_ATTR.FLAG)
        );
        // Logged before the prerequisites are read, so the command is already in the log if
        // reading them throws, and their own log lines follow it.
        PlatformLog.Info($"ai command {command} {relationId} {flag}");
        prerequisites = AiPrerequisiteList.Read(row, AI_COMMAND_ATTR.PREREQUISITES);
    }

    public object?[] ToObject() => [command, relationId, flag, AiPrerequisiteList.Write(prerequisites)];
}

public sealed class AiBehavior
{
    public int behavior;
    public bool status;

    /// <summary>No part of the row.</summary>
    public int[] values = [];
    public readonly List<AiPrerequisiteList> prerequisites;

    public AiBehavior(object?[] data, int index)
    {
        var row = new TableRow(data);
        (behavior, status) = (row.Int(AI_BEHAVIOR_ATTR.BEHAVIOR), row.Bool(AI_BEHAVIOR_ATTR.STATUS));
        prerequisites = AiPrerequisiteList.Read(row, AI_BEHAVIOR_ATTR.PREREQUISITES);
    }

    public object?[] ToObject() => [behavior, status, AiPrerequisiteList.Write(prerequisites)];
}

/// <summary>
/// Copies of this struct share one list. A default instance has a null list, so create it through
/// the constructor.
/// </summary>
public readonly struct AiPrerequisiteList(object?[] row)
{
    public readonly List<AiPrerequisite> prerequisites =
    [
        .. row.Select(entry => new AiPrerequisite(TableValue.List(entry)!)),
    ];

    public object?[] ToObject() => [.. prerequisites.Select(prerequisite => prerequisite.ToObject())];

    /// <summary>
    /// The column is nested twice: [[p0, p1], [p2]] gives two lists, the first with two
    /// prerequisites and the second with one.
    /// </summary>
    internal static List<AiPrerequisiteList> Read(TableRow row, int column) =>
        [.. row.RequiredList(column, list => new AiPrerequisiteList(TableValue.List(list)!))];

    internal static object?[] Write(List<AiPrerequisiteList> lists) => [.. lists.Select(list => list.ToObject())];
}

/// <summary>
/// Being a struct, an element taken from a list is a copy, and a change to it must be stored back.
/// </summary>
public struct AiPrerequisite
{
    public int type,
        select,
        value,
        number;
    public AiPrerequisiteTarget target;
    public AiPrerequisiteCompute filter;
    public AiPrerequisiteSort sort;

    public AiPrerequisite(object?[] data)
    {
        var row = new TableRow(data);
        (type, select, value, number) = (
            row.Int(AI_PREREQUISITE_ATTR.TYPE),
            row.Int(AI_PREREQUISITE_ATTR.SELECT),
            row.Int(AI_PREREQUISITE_ATTR.VALUE),
            row.Int(AI_PREREQUISITE_ATTR.NUMBER)
        );
        // The casts check no range: 3 becomes PREV, while 9 stays an unnamed value and is logged
        // as 9.
        target = (AiPrerequisiteTarget)row.Int(AI_PREREQUISITE_ATTR.TARGET);
        filter = (AiPrerequisiteCompute)row.Int(AI_PREREQUISITE_ATTR.FILTER);
        sort = (AiPrerequisiteSort)row.Int(AI_PREREQUISITE_ATTR.SORT);
        PlatformLog.Info($"ai prerequisite {type} {target} {select} {filter} {value} {number} {sort}");
    }

    public readonly object?[] ToObject() => [type, target, select, filter, value, number, sort];
}
