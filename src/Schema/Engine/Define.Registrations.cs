namespace Kiv;

// Lists the keys of records in RefData, where the authors of layouts look up what they can bind to.
public static partial class Define
{
    /// <summary>Registers a record and, under the record's key, its fields.</summary>
    public static void AddRef(string key, string label, IReadOnlyList<Field> fields)
    {
        AddRef("dataKey", key, label);
        AddRef(key, "", "", fields);
    }

    /// <summary>Registers the fields below a key and label, and those of nested records with dotted paths.</summary>
    public static void AddRef(string type, string? key, string? label, IReadOnlyList<Field> fields)
    {
        AddRef(type, key, label);
        foreach (var field in fields)
        {
            var fieldKey = JoinPath(key, field.key);
            var fieldLabel = JoinPath(label, field.label);
            AddRef(type, fieldKey, fieldLabel);
            if (field is { type: FieldType.Struct, fields: { } nested })
                AddRef(type, fieldKey, fieldLabel, nested);
        }
    }

    public static void AddRef(string type, string? key, string? label) => RefData.AddRef(type, key, label);

    public static void AddRef(string type, string? key, string? label1, string? label2) =>
        RefData.AddRef(type, key, label1, label2);

    private static string JoinPath(string? prefix, string name) =>
        string.IsNullOrEmpty(prefix) ? name : $"{prefix}.{name}";
}
