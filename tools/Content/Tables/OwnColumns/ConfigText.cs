/*
 * Reads the values cell of a config row in a form that its key selects. Keys ending in "_xp" give
 * plain numbers; the two consume keys give [level, costs] pairs, with levels as text from "1";
 * other keys give one price.
 */
namespace Hexmarch.Content;

using static Hexmarch.Content.Columns;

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
