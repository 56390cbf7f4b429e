namespace Kiv;

using Hexmarch;

public static partial class Define
{
    /// <summary>
    /// A new record whose computed and referenced fields show the stores as they are now. Its lists are those of the given
    /// record, refreshed in place. Corrections (<see cref="Field.fix"/>) run again, and not all of them can be repeated.
    /// </summary>
    public static Json Refresh(IReadOnlyList<Field> fields, Json record) =>
        Parse(fields, index => RefreshEntry(fields[index], record));

    /// <summary>One field's value, refreshed through its nested schema. A missing value counts as an empty one.</summary>
    public static Json Refresh(Field field, Json value)
    {
        if (field.fields is not { } nested)
            return value;

        return (field.type, value.Kind) switch
        {
            (FieldType.Struct, JsonKind.Object or JsonKind.Missing) => Refresh(nested, value),
            (FieldType.List, JsonKind.List) => List(value, (Json element) => RefreshElement(element)),
            (FieldType.List, JsonKind.Missing) => Json.List(),
            (FieldType.Map, JsonKind.Object or JsonKind.Missing) => Map(value, RefreshElement),
            _ => value,
        };

        Json RefreshElement(Json element) => element.IsObject ? Refresh(nested, element) : element;
    }

    private static Json RefreshEntry(Field field, Json record)
    {
        var value = record[field.key];
        if (field.isIgnore)
            return value;

        var refreshed = Refresh(field, value);
        if (value.IsMissing && refreshed.IsList && record.IsObject)
        {
            // Both records share their lists, also the ones that were missing.
            record[field.key] = refreshed;
        }

        return refreshed;
    }
}
