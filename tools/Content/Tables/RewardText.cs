namespace Hexmarch.Content;

/// <summary>
/// What the profile gives, takes and asks for, as it is written: "gold 500, title veteran". A word names an attribute
/// of the player (table relationGroup, type user), a title, or a counter of the settings.
/// </summary>
public static class RewardText
{
    private const int AtLeast = 3;

    /// <summary>Entries of [type, id, amount].</summary>
    public static object?[] Rewards(string text, ContentTables tables) =>
        [.. Cell.List(text).Select(entry => Entry(entry, tables))];

    /// <summary>
    /// The same with what the menus show beside a price: key, formats and the message when it cannot be paid.
    /// </summary>
    public static object?[] Costs(string text, ContentTables tables) =>
        [.. Cell.List(text).Select(entry => (object?[])[.. Entry(entry, tables), "", "", "", "资源不足"])];

    /// <summary>Entries of [type, id, amount, compare, key, message].</summary>
    public static object?[] Goals(string text, ContentTables tables) =>
        [.. Cell.List(text).Select(entry => (object?[])[.. Entry(entry, tables), AtLeast, "", "条件未达成"])];

    /// <summary>
    /// The same for maps, whose menus also know how a goal looks that is reached and one that is not.
    /// </summary>
    public static object?[] MapGoals(string text, ContentTables tables) =>
        [.. Cell.List(text).Select(entry => (object?[])[.. Entry(entry, tables), AtLeast, "", "", "", "条件未达成"])];

    private static object?[] Entry(string text, ContentTables tables)
    {
        switch (Cell.Words(text))
        {
            case ["title", var title]:
                return ["title", tables.Id("title", title), 1];
            case [var key, var amount] when tables["relationGroup"].Find($"user-{key}") is not null:
                return ["user", tables.Id("relationGroup", $"user-{key}"), Cell.Number(amount)];
            case [var key, var amount] when tables["custom"].Find(key) is not null:
                return ["custom", tables.Id("custom", key), Cell.Number(amount)];
            case [var key, _]:
                var known = tables["custom"]
                    .Keys.Concat(
                        tables["relationGroup"].Keys.Where(name => name.StartsWith("user-")).Select(name => name[5..])
                    );
                throw new ContentException($"the player has no \"{key}\"{Spelling.Hint(key, known)}");
            default:
                throw new ContentException($"\"{text}\" is no amount: write \"gold 500\"");
        }
    }
}
