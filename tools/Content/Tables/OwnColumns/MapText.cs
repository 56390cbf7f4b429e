namespace Hexmarch.Content;

using static Hexmarch.Content.Columns;

public static class MapText
{
    /// <summary>The columns with which a map's row begins. (A row of "mapMatch" is no map, but a choice of them.)</summary>
    public static readonly Column[] Head =
    [
        Number("id", min: 1),
        Word("icon"),
        Number("no"),
        Word("key"),
        Words("name"),
        Words("desc"),
        Number("map"),
        MapGoals("require"),
    ];

    /// <summary>Maps of the campaigns go on like this.</summary>
    public static readonly Column[] Campaign =
    [
        .. Head,
        Number("players", 2),
        Number("troops"),
        Number("recommended"),
        Time("timeOut"),
        Word("won"),
        Word("lost"),
        Features(),
        Flag("base", true),
    ];

    /// <summary>What the player is shown to do on a map of the tutorial; each further step is a row that continues the map's.</summary>
    public static object? Steps(TextRow row, ContentTables tables) =>
        row
            .WithParts.Where(part => part["step"].Length > 0)
            .Select(part =>
                new object?[]
                {
                    $"single-{row["id"]}-{part["step"]}",
                    Text("stepName", $"mapSingle.{row["key"]}.{part["step"]}", part, tables),
                    "",
                    Number("times", 1)(part, tables),
                }
            )
            .ToArray();

    /// <summary>"1: gold 100; 2: gold 50": what each rank earns.</summary>
    public static object? Ranks(TextRow row, ContentTables tables) =>
        Read(
            "ranks",
            (text, _) =>
                Cell.List(text, ';')
                    .Select(rank => rank.Split(':', 2))
                    .ToDictionary(rank => rank[0].Trim(), rank => (object?)RewardText.Rewards(rank[^1], tables)),
            new Dictionary<string, object?>()
        )(row, tables);
}
