namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>
/// The schema engine. It converts between the positional form of a record, which lies in tables and travels on the wire,
/// and the <see cref="Json"/> object that pages keep. Main thread only: schemas and stores have no locks.
/// </summary>
public static partial class Define
{
    /// <summary>
    /// Reads a positional record. Null gives null and an empty array an empty object. The fields beyond the end of a
    /// short array are null, and the elements beyond the end of the schema are ignored.
    /// </summary>
    /// <exception cref="ConversionException">The record is no array, or one of its elements does not fit its field.</exception>
    public static Json Parse(IReadOnlyList<Field>? fields, object? data)
    {
        if (data is null)
            return Json.Null;

        var elements = AsArray(data);
        if (elements.Count == 0)
            return Json.Object();

        if (fields is null)
            throw new ConversionException(data, "a record without a schema");

        return Parse(fields, index => ReadElement(fields[index], elements, index));
    }

    /// <summary>Builds a record field by field. The supplier gives the value of a plain field by its index.</summary>
    public static Json Parse(IReadOnlyList<Field> fields, Func<int, Json> supplier)
    {
        var record = Json.Object(fields.Count);
        for (var index = 0; index < fields.Count; index++)
        {
            var field = fields[index];
            if (field.check?.Invoke(record) == false)
                continue;

            field.type = field.custormType?.Invoke(record) ?? field.type;
            if (field.custormFields is not null)
                field.fields = field.custormFields(record);

            Store(record, field, Evaluate(record, field, index, supplier));
        }

        return record;
    }

    /// <summary>Reads a list of positional records. A damaged record goes to the error log and is left out.</summary>
    /// <param name="source">Names the list in the error log.</param>
    public static Json ParseList(IReadOnlyList<Field> fields, object? data, string source)
    {
        if (data is null)
            return Json.Null;

        var rows = AsArray(data);
        var records = Json.List();
        for (var index = 0; index < rows.Count; index++)
        {
            try
            {
                records.Add(Parse(fields, rows[index]));
            }
            catch (ConversionException e)
            {
                PlatformLog.Error(e, $"[Define] {source}: record {index + 1} is damaged");
            }
        }

        return records;
    }

    /// <summary>A sample record.</summary>
    public static Json Mock(IReadOnlyList<Field> fields) => Parse(fields, index => fields[index].Mock());

    private static Json ReadElement(Field field, IList elements, int place)
    {
        var index = field.element ?? place;
        var present = index < elements.Count;
        var element = present ? elements[index] : null;
        if (field.debug)
            PlatformLog.Error($"{field.key}:{Field.String(element).Text}");

        if (field.isIgnore || !present || (field.allowNull && element is null))
            return Json.Null;

        try
        {
            return field.Value(element);
        }
        catch (ConversionException e)
        {
            e.PrependKey(field.key);
            throw;
        }
    }

    private static Json Evaluate(Json record, Field field, int index, Func<int, Json> supplier) =>
        field switch
        {
            { isReferer: true } => GetRefererData(DataType(record, field), DataKey(record, field)),
            { isRefererList: true } => ReferencedRows(record, field),
            { isRelation: true } => GetRelationData(DataType(record, field), DataKey(record, field)),
            { handle: { } compute } => compute(record),
            { isDefault: true } => field.defaultValue,
            { fix: { } correct } => correct(supplier(index)),
            _ => supplier(index),
        };

    private static void Store(Json record, Field field, Json value)
    {
        // An earlier field's `after` may have filled an ignored field already.
        if (!field.isIgnore || !record.Has(field.key))
            record[field.key] = value;

        field.after?.Invoke(record, record[field.key]);
        if (field.needRefresh && record[field.key].Exists)
            record[field.key] = Refresh(field, record[field.key]);

        if (field.setRelation)
            SetRelationData(field.dataType, record[field.key]);
    }

    private static Json ReferencedRows(Json record, Field field)
    {
        var table = DataType(record, field);
        return List(record[field.dataKey], (string key) => GetRefererData(table, key));
    }

    private static string DataType(Json record, Field field) =>
        field.sourceType ? record[field.dataType].Text : field.dataType;

    private static string DataKey(Json record, Field field) =>
        field.sourceKey ? record[field.dataKey].Text : field.dataKey;

    /// <summary>The match builds typed arrays and lists where the decoder gives object arrays. A byte string is no array.</summary>
    private static IList AsArray(object data) =>
        data is IList list and not byte[] ? list : throw new ConversionException(data, "an array");
}
