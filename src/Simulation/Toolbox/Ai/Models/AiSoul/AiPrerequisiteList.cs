/*
 * Wraps one list of prerequisites, and converts whole columns of such lists for AiBehavior and
 * AiCommand through Read and Write.
 */
namespace Kiv;

using Hexmarch;

public readonly struct AiPrerequisiteList(object?[] row)
{
    /// <summary>
    /// Filled only by the constructor with a row; a default value of this struct has null here, and
    /// ToObject would throw.
    /// </summary>
    public readonly List<AiPrerequisite> prerequisites =
    [
        .. row.Select(entry => new AiPrerequisite(TableValue.List(entry)!)),
    ];

    public object?[] ToObject() => [.. prerequisites.Select(prerequisite => prerequisite.ToObject())];

    internal static List<AiPrerequisiteList> Read(TableRow row, int column) =>
        [.. row.RequiredList(column, list => new AiPrerequisiteList(TableValue.List(list)!))];

    internal static object?[] Write(List<AiPrerequisiteList> lists) => [.. lists.Select(list => list.ToObject())];
}
