/*
 * Holds all record schemas of the game to the same rules, finding them by reflection so that a new
 * one is covered without a change here. One test checks the order and uniqueness of the keys; the
 * other parses, refreshes and packs records of every length.
 */
namespace Hexmarch.Tests;

using System.Reflection;
using Kiv;
using project.game.define;

/// <summary>What must hold for every schema.</summary>
public class SchemaTests : RecordTest
{
    private static readonly (string Name, FieldList Fields)[] All =
    [
        .. from type in typeof(Define).Assembly.GetTypes()
        let schema = type.GetField("fields", BindingFlags.Public | BindingFlags.Static)?.GetValue(null) as FieldList
        where schema is not null
        select (type.FullName, schema),
    ];

    [Fact]
    public void KeysAreUniqueAndLookUpsUseEarlierFields()
    {
        // Assert.All passes on an empty list, so a known schema must be among those found.
        Assert.Contains(All, schema => schema.Fields == HeroInfo.fields);
        Assert.All(
            All,
            schema =>
            {
                var earlier = new HashSet<string>();
                foreach (var field in schema.Fields)
                {
                    var needsKey = field.sourceKey || field.isRefererList;
                    // Checked before the field's own key is added, so a field that looks up by
                    // itself fails too.
                    Assert.True(!needsKey || earlier.Contains(field.dataKey), $"{field} looks up by a later field");
                    Assert.True(earlier.Add(field.key), $"{field} is declared twice");
                }
            }
        );
    }

    [Fact]
    public void ComputedFieldsCopeWithARecordCutOffAnywhere()
    {
        Assert.All(
            All,
            schema =>
            {
                object?[] row = [.. schema.Fields.Select(Blank)];
                // A shorter row stands for a sender that knows fewer fields. Refreshing must not
                // add or drop keys, and packing must give the full length again.
                for (var length = 1; length <= row.Length; length++)
                {
                    var record = Define.Parse(schema.Fields, row[..length]);
                    var refreshed = Define.Refresh(schema.Fields, record);
                    Assert.Equal(record.Keys, refreshed.Keys);
                    Assert.Equal(row.Length, Define.Compact(schema.Fields, refreshed)!.Length);
                }
            }
        );
    }
}
