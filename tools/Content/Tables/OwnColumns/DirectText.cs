namespace Hexmarch.Content;

using global::Core.Defines;
using static Hexmarch.Content.Columns;

// Columns that only one table has.

public static class DirectText
{
    private static readonly string[] Moments =
    [
        "create",
        "arrive",
        "touch",
        "auto",
        "reach",
        "attack",
        "win",
        "lose",
        "step",
    ];
    private static readonly Column Skill = Row("skill", "skill");
    private static readonly Column Buff = Row("buff", "buff");
    private static readonly Column Area = Row("area", "area");
    private static readonly Column AreaDirect = Row("areaDirect", "direct");
    private static readonly Column AreaBuff = Row("areaBuff", "buff");
    private static readonly Column Item = Row("creates", "itemTemplate");
    private static readonly Column Does = Word("does");
    private static readonly Column With = Word("with");

    /// <summary>What the mode of a direct needs: a skill and a buff, an area, a change of the building, a thing that appears.</summary>
    public static object? Arguments(TextRow row, ContentTables tables)
    {
        Column[] columns = (row["mode"], row["release"]) switch
        {
            (_, "mapArea") => [Skill, Area, Always(new[] { 1 }), AreaDirect, AreaBuff],
            ("transmit", _) => [Buff],
            ("custom", _) => [Skill, Buff, Does, With],
            ("create", _) => [Always((int)DefineType.ItemByte), Item],
            _ => [Skill, Buff],
        };
        return columns.Write(row, tables);
    }

    /// <summary>The moments at which a direct acts by itself.</summary>
    public static object? Transmit(TextRow row, ContentTables tables) =>
        Read(
            "when",
            (text, _) =>
                new object?[] { 0, Cell.Words(text).Select(moment => Cell.Choice(moment, Moments) + 1).ToArray() },
            null
        )(row, tables);
}
