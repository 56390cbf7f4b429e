namespace Hexmarch.Content;

using global::Game.Basics;
using static Hexmarch.Content.Columns;

public static class CardText
{
    /// <summary>Each time that a card is taken it counts once more: attributes add up, everything else is there from the first time on.</summary>
    public static object? Levels(TextRow row, ContentTables tables)
    {
        var name = $"card.{row["key"]}";
        var desc = $"card.{row["key"]}.desc";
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
