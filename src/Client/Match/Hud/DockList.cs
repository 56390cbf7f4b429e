namespace project.game.component;

using global::Core.Defines;
using Hexmarch;
using Kiv;

/// <summary>
/// A list of what the player has on the map. The battle view reports every change. What was lost keeps its row, hidden.
/// </summary>
public abstract class DockList : HudPart
{
    protected DockList(HandleComponent hud, CoreEventType type)
        : base(hud) =>
        EventService.single.On((byte)type, (byte)CoreEventCategory.Update, WhileAlive<object?[]>(OnReport));

    protected abstract void OnReport(object?[] report);

    /// <summary>Stores a report in its row. Null for an entity that is not the player's and has no visible row.</summary>
    protected static Json? UpdateRow(
        Json list,
        Dictionary<string, int> rows,
        IReadOnlyList<Field> fields,
        object?[] report,
        int isOwnIndex
    )
    {
        var id = $"{report[0]}";
        var index = rows.GetValueOrDefault(id, list.Count);
        if (report[isOwnIndex] is not true && !list[index]["show"].Flag)
            return null;
        rows[id] = index;
        return list[index] = Define.Parse(fields, report);
    }

    /// <summary>A button in a row.</summary>
    protected static Json Option(string action, Json label) => Json.Object().With("key", action).With("value", label);
}
