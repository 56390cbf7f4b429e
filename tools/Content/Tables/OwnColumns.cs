namespace Hexmarch.Content;

using global::Core.Defines;
using global::Game.Basics;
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
    private static readonly Column Skill = Row("skill", "skill"),
        Buff = Row("buff", "buff"),
        Area = Row("area", "area"),
        AreaDirect = Row("areaDirect", "direct"),
        AreaBuff = Row("areaBuff", "buff"),
        Item = Row("creates", "itemTemplate"),
        Does = Word("does"),
        With = Word("with");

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

public static class AreaText
{
    private const int Logic = 1,
        Call = 2;

    /// <summary>What an area does to whoever enters it, and the troops that it calls.</summary>
    public static object? Features(TextRow row, ContentTables tables)
    {
        var features = new List<object?>();
        var (direct, buff, calls) = (
            (int)Row("direct", "direct")(row, tables)!,
            (int)Row("buff", "buff")(row, tables)!,
            (int)Row("calls", "unitTemplate")(row, tables)!
        );
        if (direct > 0 || buff > 0)
        {
            features.Add(
                new object?[]
                {
                    Logic,
                    new Dictionary<string, object?>
                    {
                        ["logic_mode"] = new[] { 1 },
                        ["direct_id"] = direct,
                        ["buff_id"] = buff,
                    },
                }
            );
        }

        if (calls > 0)
        {
            features.Add(
                new object?[]
                {
                    Call,
                    new Dictionary<string, object?> { ["call_mode"] = new[] { 0, 1 }, ["template_id"] = calls },
                }
            );
        }

        return features.ToArray();
    }
}

public static class CardText
{
    /// <summary>Each time that a card is taken it counts once more: attributes add up, everything else is there from the first time on.</summary>
    public static object? Levels(TextRow row, ContentTables tables)
    {
        var (name, desc) = ($"card.{row["key"]}", $"card.{row["key"]}.desc");
        return Enumerable
            .Range(0, GamePlayer.MostOfACard + 1)
            .Select(level =>
                new object?[]
                {
                    level,
                    level,
                    name,
                    desc,
                    null,
                    level == 0 ? null : Multiply(Targets()(row, tables), level),
                }
            )
            .ToArray();
    }

    /// <summary>What a strengthening costs, in troops of the building.</summary>
    public static object? Troops(TextRow row, ContentTables tables) =>
        Read(
            "troops",
            (text, _) =>
                new object?[]
                {
                    new object?[] { "build", tables.Id("relationGroup", "build-troops"), Cell.Number(text) },
                },
            null
        )(row, tables);

    private static object? Multiply(object? value, int times) =>
        value switch
        {
            object?[] and ["attr", var id, int amount] => new object?[] { "attr", id, amount * times },
            object?[] list => Array.ConvertAll(list, entry => Multiply(entry, times)),
            _ => value,
        };
}

public static class ConfigText
{
    /// <summary>Experience thresholds, prices for each level with ";" between them, or one price.</summary>
    public static object? Values(TextRow row, ContentTables tables) =>
        Read(
            "values",
            (text, _) =>
                row["key"] switch
                {
                    var key when key.EndsWith("_xp") => Cell.List(text).Select(Cell.Number).ToArray(),
                    "character_consume" or "hero_consume" => Cell.List(text, ';')
                        .Select((price, i) => new object?[] { $"{i + 1}", RewardText.Costs(price, tables) })
                        .ToArray(),
                    _ => RewardText.Costs(text, tables),
                },
            null
        )(row, tables);
}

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
