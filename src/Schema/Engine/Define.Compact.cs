namespace Kiv;

using Hexmarch;

public static partial class Define
{
    private static readonly Func<object?, Json> IntReader = Field.Int;

    /// <summary>The positional form of a record, one element for each field. Null for what is no record.</summary>
    public static object?[]? Compact(IReadOnlyList<Field> fields, Json? record)
    {
        if (record is not { IsObject: true })
            return null;

        return [.. fields.Select(field => field.IsDerived ? null : CompactValue(field, record[field.key]))];
    }

    /// <summary>Times, cells and lists within lists or maps are never sent: they compact to null.</summary>
    public static object? CompactValue(Field field, Json value)
    {
        if (!value.Exists)
            return null;

        return field.type switch
        {
            FieldType.String => value.Text,
            FieldType.Int => value.Int,
            FieldType.BigInt => value.Number,
            FieldType.Byte => unchecked((byte)value.Int),
            FieldType.Float => value.Float,
            FieldType.Boolean => value.Flag,
            FieldType.Struct when field.fields is not null => Compact(field.fields, value),
            FieldType.List => CompactList(field, value),
            FieldType.Map => CompactMap(field, value),
            _ => null,
        };
    }

    /// <summary>Elements that are no records travel as texts, numbers too.</summary>
    public static object?[]? CompactList(Field field, Json list) =>
        list.IsList ? [.. list.Select(element => CompactElement(field, element))] : null;

    /// <summary>Values that are no records travel as texts, except in a map of integers.</summary>
    public static Dictionary<string, object?>? CompactMap(Field field, Json map)
    {
        if (!map.IsObject)
            return null;

        var holdsIntegers = field.fields is null && field.parse == IntReader;
        return map.Members.ToDictionary(
            member => member.Key,
            member => holdsIntegers ? member.Value.Int : CompactElement(field, member.Value)
        );
    }

    private static object? CompactElement(Field field, Json element)
    {
        if (field.fields is not null)
            return Compact(field.fields, element);

        // The text "null" could not be read back as a number.
        return element.Exists ? element.Text : null;
    }
}
