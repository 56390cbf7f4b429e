namespace Hexmarch.Content;

using System.Text.RegularExpressions;
using Kiv;

/// <summary>
/// Descriptions name their numbers, so that they follow the row: "{attack}" is the number in the column "attack", or
/// after that word in another cell ("troops: attack 5"). "{small.attack}" looks into one column only, "{buff.lasts}"
/// into the row that the column names, and "{can.buff.attack}" into the ability that the row's effect gives. No text can
/// name the numbers of a row that its own does not use.
/// </summary>
public static partial class NamedNumbers
{
    public static string Fill(string text, TextRow row, ContentTables tables) =>
        Name()
            .Replace(
                text,
                name =>
                    Find(name.Groups[1].Value, row, tables)
                    ?? throw new ContentException($"the row has no number {name.Value}")
            );

    /// <summary>Refuses literal numbers, which would go stale when the row changes.</summary>
    public static bool HasTyped(string text) => Digit().IsMatch(Name().Replace(text, ""));

    private static string? Find(string name, TextRow row, ContentTables tables) =>
        name.Split('.', 2) switch
        {
            ["can", var rest] => Abilities(row, tables)
                .Select(ability => Find(rest, ability, tables))
                .FirstOrDefault(number => number is not null),
            [var column, var rest] when Row(column, row, tables) is { } other => Find(rest, other, tables),
            [var column, var rest] => After(rest, row[column]),
            _ => After("", row[name])
                ?? row.Cells.Select(cell => After(name, cell)).FirstOrDefault(number => number is not null),
        };

    /// <summary>
    /// The columns "buff" and "areaBuff" both name buffs, "creates" names what is put onto a road, and "with" what a building becomes.
    /// </summary>
    private static TextRow? Row(string column, TextRow row, ContentTables tables)
    {
        var named = column switch
        {
            "creates" => tables["itemTemplate"],
            "with" => tables["build"],
            _ => tables.All.FirstOrDefault(table => column.EndsWith(table.Name, StringComparison.OrdinalIgnoreCase)),
        };
        return named?.Find(row[column]);
    }

    /// <summary>"towers: can chill, attack 1" gives the direct "chill".</summary>
    private static IEnumerable<TextRow> Abilities(TextRow row, ContentTables tables) =>
        Ability()
            .Matches(row["effect"])
            .Select(match => tables["direct"].Find(match.Groups[1].Value))
            .OfType<TextRow>();

    /// <summary>Without its sign: texts say "faster", "slower" and "fewer" themselves.</summary>
    private static string? After(string word, string cell)
    {
        if (Regex.Match(cell, $@"(?<![\w.]){word} ?(-?\d+)\b") is not { Success: true } found)
            return null;
        var number = int.Parse(found.Groups[1].Value);
        return $"{Math.Abs(word.EndsWith("peedChange") ? MathTools.ChangeOfSpeed(number) : number)}";
    }

    [GeneratedRegex(@"\{([a-zA-Z0-9.]+)\}")]
    private static partial Regex Name();

    [GeneratedRegex(@"\bcan (\w+)")]
    private static partial Regex Ability();

    [GeneratedRegex(@"\d")]
    private static partial Regex Digit();
}
