namespace Hexmarch.Content;

/// <summary>
/// Buildings and troops have a row for each level. They are written once: every column named like an attribute gives
/// the first level's value, and attributes that grow rise by "growth" percent a level.
/// </summary>
public static class Levels
{
    private const int BuildingLevels = 3;
    private const int TroopLevels = 12;
    private const int UsualGrowth = 20;

    // Columns of a level that our content leaves empty.
    private const object? NoShow = null;
    private const string NoName = "";
    private const string NoDesc = "";
    private const object? NoRequire = null;
    private const object? NoConsume = null;
    private const object? NoDefineDefault = null;
    private const object? NoNoticeDefault = null;

    /// <summary>Level 0 is the building site: it knows what it costs to become this building.</summary>
    public static object?[] OfBuilding(TextRow row, ContentTables tables)
    {
        var written = Columns.Write(
            [
                Columns.Flag("defends", true),
                Columns.Byte("defendRange"),
                Columns.Time("repairTime"),
                Columns.Time("buildTime"),
            ],
            row,
            tables
        );
        return [.. Enumerable.Range(0, BuildingLevels + 1).Select(Level)];

        object?[] Level(int level)
        {
            const int removeTime = 0;
            const string other = "";
            var need = level == 0 ? Need(row) : NextNeed(row, tables);
            return
            [
                NoShow,
                .. written,
                removeTime,
                level,
                NoName,
                NoDesc,
                NoRequire,
                NoConsume,
                other,
                NoDefineDefault,
                NoNoticeDefault,
                Effects(row, tables, level, need),
            ];
        }
    }

    public static object?[] OfTroops(TextRow row, ContentTables tables)
    {
        var reviveTime = Columns.Time("reviveTime")(row, tables);
        return [.. Enumerable.Range(0, TroopLevels + 1).Select(Level)];

        object?[] Level(int level)
        {
            const int powerPoints = 0;
            const object? effectText = null;
            const object? healths = null;
            const bool canDefend = true;
            return
            [
                NoShow,
                reviveTime,
                powerPoints,
                level,
                NoName,
                NoDesc,
                NoRequire,
                NoConsume,
                effectText,
                NoDefineDefault,
                NoNoticeDefault,
                healths,
                canDefend,
                Effects(row, tables, level, need: 0),
            ];
        }
    }

    private static int WrittenValue(TextRow row, ContentTables tables, string key)
    {
        if (!row.Table.HasColumn(key) || row[key] is not { Length: > 0 } text)
            return 0;
        return tables.Errors.Catch(row.PlaceOf(key), $"{key}: ", () => Cell.Number(text));
    }

    private static object?[] Effects(TextRow row, ContentTables tables, int level, int need)
    {
        var growth =
            100
            + Math.Max(0, level - 1) * (row["growth"] is { Length: > 0 } written ? Cell.Number(written) : UsualGrowth);
        var effects = new List<object?>();
        foreach (var attribute in tables["attr"].Rows)
        {
            var key = attribute["key"];
            var value = key switch
            {
                "need" => need,
                "powerNeed" => StrengtheningCost(row, tables),
                // Buildings strike when this time has passed, machines and heroes only later.
                "attackSpeed" when row.Table.Name == "unit" => Math.Max(0, WrittenValue(row, tables, key) - 1),
                _ => WrittenValue(row, tables, key),
            };
            // A weakness stays as it is: nobody gets worse by a level.
            if (attribute["grows"] == "yes" && value > 0)
                value = value * growth / 100;
            if (value != 0)
                effects.Add(new object?[] { "attr", Cell.Number(attribute["id"]), value });
        }
        if (Columns.Effect()(row, tables) is object?[] more)
            effects.AddRange(more);
        return [.. effects];
    }

    private static int Need(TextRow row) => row["need"] is { Length: > 0 } need ? Cell.Number(need) : 0;

    /// <summary>What the building's default strengthening costs; 0 when it has none.</summary>
    private static int StrengtheningCost(TextRow row, ContentTables tables)
    {
        if (!row.Table.HasColumn("strengthen") || row["strengthen"] is not { Length: > 0 } key)
            return 0;
        var strengthening = tables["strengthen"].Rows.FirstOrDefault(other => other["key"] == key);
        return strengthening is null ? 0 : Cell.Number(strengthening["troops"]);
    }

    /// <summary>A standing building shows what the next one of its family costs.</summary>
    private static int NextNeed(TextRow row, ContentTables tables)
    {
        var level = Cell.Number(row["level"]) + 1;
        var next = tables["build"]
            .Rows.FirstOrDefault(other => other["family"] == row["family"] && other["level"] == $"{level}");
        return next is null ? 0 : Need(next);
    }
}
