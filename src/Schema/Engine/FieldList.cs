/*
 * Collects the fields of one record schema in the order of the calls. Each typed method goes
 * through Append, which builds a Field, stores it and hands back the same instance, so modifiers
 * chained to the call change the stored field. Define.Parse later walks the list by index and
 * reads element i for field i, unless the field names another element or gets its value elsewhere.
 * Moving, inserting or deleting a declaration therefore shifts what the fields after it read.
 */
namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>
/// A schema that is declared one field a line: each call appends a field and returns it. Static members are initialised
/// in the order in which they are written, so that order is the order of the positional form.
/// </summary>
public sealed class FieldList : IReadOnlyList<Field>
{
    private readonly List<Field> _fields = [];

    public int Count => _fields.Count;
    public Field this[int index] => _fields[index];

    public Field String(string key, string label) => Append(key, label, FieldType.String);

    public Field Int(string key, string label) => Append(key, label, FieldType.Int);

    public Field BigInt(string key, string label) => Append(key, label, FieldType.BigInt);

    public Field Byte(string key, string label) => Append(key, label, FieldType.Byte);

    public Field Float(string key, string label) => Append(key, label, FieldType.Float);

    public Field Boolean(string key, string label) => Append(key, label, FieldType.Boolean);

    public Field Vector2(string key, string label) => Append(key, label, FieldType.Vector2);

    public Field Times(string key, string label) => Append(key, label, FieldType.Times);

    public Field Timestamp(string key, string label) => Append(key, label, FieldType.Timestamp);

    /// <summary>
    /// Takes up a place without using its element: Value gives null for this type, while the fields
    /// after it stay aligned with theirs.
    /// </summary>
    public Field None(string key, string label) => Append(key, label, FieldType.None);

    /// <summary>
    /// Without a nested schema only null and empty records can be read, because Define.Parse throws
    /// for one with elements, unless SchemaFrom supplies a schema first.
    /// </summary>
    public Field Struct(string key, string label, IReadOnlyList<Field>? nested = null) =>
        Append(key, label, FieldType.Struct, nested);

    public Field List(string key, string label, IReadOnlyList<Field>? nested = null) =>
        Append(key, label, FieldType.List, nested);

    /// <summary>
    /// The function gets each raw element itself, so the elements need not be records: a list of
    /// ids can become a list of rows, as with EquipFeatInfo.Find.
    /// </summary>
    public Field List(string key, string label, Func<object?, Json> parse) =>
        Append(key, label, FieldType.List, parse: parse);

    public Field Map(string key, string label, IReadOnlyList<Field>? nested = null) =>
        Append(key, label, FieldType.Map, nested);

    public Field Map(string key, string label, Func<object?, Json> parse) =>
        Append(key, label, FieldType.Map, parse: parse);

    public Field MapList(string key, string label, IReadOnlyList<Field> nested) =>
        Append(key, label, FieldType.MapList, nested);

    public Field ListList(string key, string label, IReadOnlyList<Field> nested) =>
        Append(key, label, FieldType.ListList, nested);

    public IEnumerator<Field> GetEnumerator() => _fields.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private Field Append(
        string key,
        string label,
        FieldType type,
        IReadOnlyList<Field>? nested = null,
        Func<object?, Json>? parse = null
    )
    {
        var field = new Field
        {
            key = key,
            label = label,
            type = type,
            fields = nested,
            parse = parse,
        };
        // The field's index is settled here, since nothing removes or reorders fields: the third
        // call gets index 2 and by default reads element 2.
        _fields.Add(field);
        return field;
    }
}
