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
        return
        [
            .. Enumerable
                .Range(0, BuildingLevels + 1)
                .Select(level =>
                    (object?[])
                        [
                            null,
                            .. written,
                            0,
                            level,
                            "",
                            "",
                            null,
                            null,
                            "",
                            null,
                            null,
                            Effects(row, tables, level, level == 0 ? Need(row) : NextNeed(row, tables)),
                        ]
                ),
        ];
    }

    public static object?[] OfTroops(TextRow row, ContentTables tables)
    {
        var reviveTime = Columns.Time("reviveTime")(row, tables);
        return
        [
            .. Enumerable
                .Range(0, TroopLevels + 1)
                .Select(level =>
                    new object?[]
                    {
                        null,
                        reviveTime,
                        0,
                        level,
                        "",
                        "",
                        null,
                        null,
                        null,
                        null,
                        null,
                        null,
                        true,
                        Effects(row, tables, level, need: 0),
                    }
                ),
        ];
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
            var value =
                key == "need" ? need
                : key == "powerNeed" ? StrengtheningCost(row, tables)
                : row.Table.HasColumn(key) && row[key] is { Length: > 0 } text
                    ? tables.Errors.Catch(row.PlaceOf(key), $"{key}: ", () => Cell.Number(text))
                : 0;
            if (attribute["grows"] == "yes")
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
