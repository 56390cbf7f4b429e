namespace Hexmarch.Content;

/// <summary>Makes the value of one column of the game's table from a written row.</summary>
public delegate object? Column(TextRow row, ContentTables tables);

/// <summary>The kinds of columns. Each records its own errors, so that one bad cell does not hide the next.</summary>
public static class Columns
{
    public static Column Number(string name, int otherwise = 0, int min = int.MinValue, int max = int.MaxValue) =>
        Read(name, (text, _) => Cell.Number(text, min, max), otherwise);

    public static Column Byte(string name, int otherwise = 0) => Number(name, otherwise, 0, 255);

    public static Column Short(string name, int otherwise = 0) => Number(name, otherwise, 0, 65535);

    /// <summary>Written in seconds, kept in milliseconds.</summary>
    public static Column Time(string name) => Read(name, (text, _) => (int)Math.Round(Cell.Fraction(text) * 1000), 0);

    public static Column Seconds(string name) => Read(name, (text, _) => Cell.Fraction(text), 0f);

    public static Column Flag(string name, bool otherwise = false) =>
        Read(name, (text, _) => Cell.Flag(text), otherwise);

    public static Column Word(string name, string? otherwise = "") => Read(name, (text, _) => text, otherwise);

    public static Column Choice(string name, params string[] names) =>
        Read(name, (text, _) => Cell.Choice(text, names), 0);

    public static Column Choice<T>(string name, T otherwise = default)
        where T : struct, Enum => Read(name, (text, _) => EnumValue<T>(text), Convert.ToInt32(otherwise));

    /// <summary>Several names, whose values are added together.</summary>
    public static Column Flags<T>(string name)
        where T : struct, Enum => Read(name, (text, _) => Cell.Words(text).Sum(EnumValue<T>), 0);

    /// <summary>The id of a row of another table, named by its key.</summary>
    public static Column Row(string name, string table) => Read(name, (text, tables) => tables.Id(table, text), 0);

    public static Column Rows(string name, string table) =>
        Read(
            name,
            (text, tables) => Cell.Words(text).Select(key => tables.Id(table, key)).ToArray(),
            Array.Empty<int>()
        );

    /// <summary>"archer 20, knight 5": rows of another table with a number each.</summary>
    public static Column Amounts(string name, string table) =>
        Read(
            name,
            (text, tables) =>
                Cell.List(text)
                    .Select(Cell.Words)
                    .Select(pair => new object?[] { tables.Id(table, pair[0]), Cell.Number(pair[^1]) })
                    .ToArray(),
            null
        );

    public static Column Numbers(string name) =>
        Read(name, (text, _) => Cell.List(text).Select(Cell.Number).ToArray(), Array.Empty<int>());

    public static Column Texts(string name) => Read(name, (text, _) => Cell.List(text), Array.Empty<object?>());

    /// <summary>
    /// A text in both languages: "民居 / House". The game's table holds its key. Only names are needed.
    /// </summary>
    public static Column Words(string name) =>
        (row, tables) =>
            row[name].Length == 0 && name != "name"
                ? ""
                : Text(name, $"{row.Table.Name}.{Key(row)}{(name == "name" ? "" : $".{name}")}", row, tables);

    /// <summary>Keeps the text of a cell under a key, and gives the key.</summary>
    public static object? Text(string name, string key, TextRow row, ContentTables tables) =>
        tables.Errors.Catch(
            row.PlaceOf(name),
            $"{name}: ",
            () => tables.Words.Add(key, NamedNumbers.Fill(row[name], row, tables)),
            ""
        );

    public static Column Effect(string name = "effect") =>
        Read(name, (text, tables) => EffectText.Effects(text, tables), null);

    public static Column Targets(string name = "effect") =>
        Read(name, (text, tables) => EffectText.Targets(text, tables), null);

    public static Column Requirements(string name = "require") =>
        Read(name, (text, tables) => EffectText.Requirements(text, tables), null);

    public static Column Costs(string name) => Read(name, (text, tables) => RewardText.Costs(text, tables), null);

    public static Column Rewards(string name) => Read(name, (text, tables) => RewardText.Rewards(text, tables), null);

    public static Column Goals(string name) => Read(name, (text, tables) => RewardText.Goals(text, tables), null);

    public static Column MapGoals(string name) => Read(name, (text, tables) => RewardText.MapGoals(text, tables), null);

    /// <summary>"Ai 3; Tip text": names with their values.</summary>
    public static Column Features(string name = "features") =>
        Read(
            name,
            (text, _) =>
                Cell.List(text, ';')
                    .Select(feature => feature.Split(' ', 2, StringSplitOptions.TrimEntries))
                    .Select(pair => new object?[] { pair[0], pair.Length > 1 ? pair[1] : "" })
                    .ToArray(),
            Array.Empty<object?>()
        );

    /// <summary>A column that the game never reads, or always reads the same.</summary>
    public static Column Always(object? value) => (_, _) => value;

    public static Column Read(string name, Func<string, ContentTables, object?> read, object? otherwise) =>
        (row, tables) =>
            row[name] is { Length: > 0 } text
                ? tables.Errors.Catch(row.PlaceOf(name), $"{name}: ", () => read(text, tables), otherwise)
                : otherwise;

    public static object?[] Write(this Column[] columns, TextRow row, ContentTables tables) =>
        Array.ConvertAll(columns, column => column(row, tables));

    private static string Key(TextRow row) => row["key"] is { Length: > 0 } key ? key : row["id"];

    private static int EnumValue<T>(string text)
        where T : struct, Enum
    {
        foreach (var value in Enum.GetValues<T>())
        {
            if (string.Equals(value.ToString(), text, StringComparison.OrdinalIgnoreCase))
                return Convert.ToInt32(value);
        }

        var names = Enum.GetNames<T>().Select(name => name.ToLowerInvariant()).ToArray();
        throw new ContentException($"\"{text}\" is none of {string.Join(", ", names)}{Spelling.Hint(text, names)}");
    }
}
