/*
 * Builds the feature list of an area row from its direct, buff and calls cells, each looked up as
 * a row id. Features writes at most two [kind, settings] pairs, Logic before Call, and an empty
 * array when no id is above 0.
 */
namespace Hexmarch.Content;

using static Hexmarch.Content.Columns;

public static class AreaText
{
    private const int Logic = 1;
    private const int Call = 2;

    /// <summary>What an area does to whoever enters it, and the troops that it calls.</summary>
    public static object? Features(TextRow row, ContentTables tables)
    {
        var features = new List<object?>();
        var direct = (int)Row("direct", "direct")(row, tables)!;
        var buff = (int)Row("buff", "buff")(row, tables)!;
        var calls = (int)Row("calls", "unitTemplate")(row, tables)!;
        // One id is enough, and the other is still written: direct 0 with buff 7 gives direct_id
        // 0, buff_id 7.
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
