/*
 * Holds one condition as seven numbers, three of them cast to enums, read by the columns of
 * AI_PREREQUISITE_ATTR.
 */
namespace Kiv;

using Hexmarch;

public struct AiPrerequisite
{
    public int type;
    public int select;
    public int value;
    public int number;
    public AiPrerequisiteTarget target;
    public AiPrerequisiteCompute filter;
    public AiPrerequisiteSort sort;

    public AiPrerequisite(object?[] data)
    {
        var row = new TableRow(data);
        type = row.Int(AI_PREREQUISITE_ATTR.TYPE);
        select = row.Int(AI_PREREQUISITE_ATTR.SELECT);
        value = row.Int(AI_PREREQUISITE_ATTR.VALUE);
        number = row.Int(AI_PREREQUISITE_ATTR.NUMBER);
        // A cast does not check the number: one outside the enum is kept as an unnamed value and
        // throws nothing.
        target = (AiPrerequisiteTarget)row.Int(AI_PREREQUISITE_ATTR.TARGET);
        filter = (AiPrerequisiteCompute)row.Int(AI_PREREQUISITE_ATTR.FILTER);
        sort = (AiPrerequisiteSort)row.Int(AI_PREREQUISITE_ATTR.SORT);
        PlatformLog.Info($"ai prerequisite {type} {target} {select} {filter} {value} {number} {sort}");
    }

    /// <summary>
    /// Follows the column order, which differs from the order of the fields: target comes second
    /// and filter fourth.
    /// </summary>
    public readonly object?[] ToObject() => [type, target, select, filter, value, number, sort];
}
