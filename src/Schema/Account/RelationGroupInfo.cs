namespace project.core.define;

using Hexmarch;
using Kiv;

/// <summary>Names a counter. The relation data keep the counter under the id of this row.</summary>
public static class RelationGroupInfo
{
    public const string UI_KEY = "RelationGroupInfo";
    public const string UI_LABEL = "属性结构";

    public static readonly FieldList fields = new();
    public static readonly Field Id = fields.Int("id", "id");
    public static readonly Field Key = fields.String("key", "key");
    public static readonly Field Name = fields.String("name", "名称");
    public static readonly Field Desc = fields.String("desc", "描述 ");

    /// <summary>The id of the first row of the table with that key; null when there is none.</summary>
    public static string? GetId(Json group, string key) => group.FirstOrDefault(row => row[Key].Text == key)?[Id].Text;

    /// <summary>The counter with that key in a set of relation data.</summary>
    public static int GetValue(Json group, Json data, string key, int defaultValue) =>
        GetId(group, key) is { } id && data[id].Exists ? data[id].Int : defaultValue;
}
