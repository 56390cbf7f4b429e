/*
 * Turns the written effects, targets and conditions of a cell into nested arrays for the game's
 * table. Effects and Attributes read each entry through Effect, while Targets splits an entry at
 * its colon and hands the left half to Whom and the right half to Effects. Names become ids
 * through the ContentTables passed in, so the tables they refer to must have been added before. A
 * bad entry throws a ContentException, which Columns.Read runs inside Errors.Catch.
 */
namespace Hexmarch.Content;

using global::Core.Defines;

/// <summary>
/// Effects as they are written: "attack 5, buff burning, can volley", and for others "buildings: defense 5; house flat:
/// coinValue 1".
/// </summary>
public static class EffectText
{
    /// <summary>
    /// Whom looks here before it asks for a thing, so these words win over a row with the same key.
    /// </summary>
    private static readonly Dictionary<string, byte> Everybody = new()
    {
        ["buildings"] = DefineType.BuildByte,
        ["troops"] = DefineType.UnitByte,
        ["areas"] = DefineType.AreaByte,
        ["side"] = DefineType.AccountByte,
    };

    /// <summary>Words for all buildings of a family but its ruin.</summary>
    private static readonly Dictionary<string, string> Families = new()
    {
        ["villages"] = BuildFamily.Train,
        ["towers"] = BuildFamily.Tower,
    };

    /// <summary>
    /// A condition stores the position of its sign, so the order is part of the output: "=" gives 0
    /// and "&gt;=" gives 3.
    /// </summary>
    private static readonly string[] Compares = ["=", ">", "<", ">=", "<=", "!="];

    /// <summary>Entries of [type, id, value].</summary>
    public static object?[] Effects(string text, ContentTables tables) =>
        [.. Cell.List(text).Select(effect => Effect(effect, tables))];

    /// <summary>An attribute effect as [id, value] pairs.</summary>
    public static object?[] Attributes(string text, ContentTables tables) =>
        [
            .. Cell.List(text)
                .Select(effect => Effect(effect, tables))
                .Select(effect =>
                    effect is ["attr", ..]
                        ? new[] { effect[1], effect[2] }
                        : throw new ContentException($"only attributes may stand here, not \"{text}\"")
                ),
        ];

    /// <summary>Entries of [targets, effects].</summary>
    public static object?[] Targets(string text, ContentTables tables) =>
        [
            .. Cell.List(text, ';')
                .Select(entry =>
                {
                    // Only the first colon divides, so a later one stays with the effects.
                    var halves = entry.Split(':', 2);
                    if (halves.Length < 2)
                        throw new ContentException($"\"{entry}\" does not say for whom: write \"buildings: {entry}\"");
                    return new object?[] { Whom(halves[0], tables), Effects(halves[1], tables) };
                }),
        ];

    /// <summary>"build health >= 20" as entries of [target, field, value, compare].</summary>
    public static object?[] Requirements(string text, ContentTables tables) =>
        [
            .. Cell.List(text)
                .Select(entry =>
                    Cell.Words(entry)
                        is [
                            var target
                            and ("build" or "unit" or "area" or "account"),
                            var field,
                            var compare,
                            var value,
                        ]
                        ? new object?[] { target, field, Cell.Number(value), Cell.Choice(compare, Compares) }
                        : throw new ContentException($"\"{entry}\" is no condition: write \"build health >= 20\"")
                ),
        ];

    /// <summary>Rows of one kind stand together: [[5, [3, 4]], [6, none]].</summary>
    public static object?[] Whom(string text, ContentTables tables)
    {
        // Kinds keep the order of their first mention, and later words join their group: "house
        // archer flat" gives the buildings house and flat, then the troop archer.
        var groups = new OrderedDictionary<byte, List<int>>();
        foreach (var word in Cell.Words(text).SelectMany(word => Members(word, tables)))
        {
            var (dataType, id) = Everybody.TryGetValue(word, out var all) ? (all, 0) : tables.Thing(word);
            // The group is made even if no id follows, or "troops" would leave no trace.
            if (!groups.TryGetValue(dataType, out var ids))
                groups.Add(dataType, ids = []);
            if (id > 0)
                ids.Add(id);
        }
        // A group without ids gets null, which stands for the whole kind: "troops" alone becomes
        // one entry of the troop type and null.
        return
        [
            .. groups.Select(group =>
                new object?[] { (int)group.Key, group.Value.Count > 0 ? group.Value.ToArray() : null }
            ),
        ];
    }

    /// <summary>
    /// A family word becomes the keys of its rows except those of level 0; any other word passes
    /// through unchanged.
    /// </summary>
    private static IEnumerable<string> Members(string word, ContentTables tables) =>
        Families.TryGetValue(word, out var family)
            ? tables["build"]
                .Rows.Where(row => row["family"] == family && row["level"] != "0")
                .Select(row => row["key"])
            : [word];

    /// <summary>
    /// The order of the cases matters: "buff" and "can" are taken before attributes, and a pair
    /// that is neither gets the error with a spelling hint. CardText.Multiply recognises the shape
    /// "attr", id, int to scale the value, so "attack 5" taken twice gives 10, while the 1 of a
    /// buff stays.
    /// </summary>
    private static object?[] Effect(string text, ContentTables tables) =>
        Cell.Words(text) switch
        {
            ["buff", var key] => ["buff", tables.Id("buff", key), 1],
            ["can", var key] => ["direct", tables.Id("direct", key), 1],
            [var key, var value] when tables.IsAttribute(key) => ["attr", tables.Id("attr", key), Cell.Number(value)],
            [var key, _] => throw new ContentException(
                $"there is no attribute \"{key}\"{Spelling.Hint(key, tables["attr"].Keys)}"
            ),
            _ => throw new ContentException(
                $"\"{text}\" is no effect: write \"attack 5\", \"buff burning\" or \"can volley\""
            ),
        };
}
