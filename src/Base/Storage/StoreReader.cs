/*
 * Turns the bytes of a store file back into a dictionary. The static Read decodes them into
 * records, then a fresh instance takes the root's Keys and Values arrays and pairs them by index.
 * Value converts one record; for an array it returns a list of nulls and queues it, and the loop
 * in Read fills it later. Nesting therefore uses no call stack, and the entries may be built only
 * after that loop.
 */
namespace Hexmarch;

using System.Formats.Nrbf;
using System.Runtime.Serialization;

/// <summary>
/// Reads a table in the format of <see cref="StoreForm"/>. The file is untrusted: only the listed kinds of values are
/// taken, allocations are bounded, and everything else is rejected.
/// </summary>
internal sealed class StoreReader
{
    private readonly Dictionary<SerializationRecordId, object?[]> _arrays = [];

    /// <summary>Arrays may hold each other, so they are filled one after the other.</summary>
    private readonly Queue<(SZArrayRecord<SerializationRecord> Record, object?[] Items)> _toFill = [];
    /// <summary>
    /// Sums the lengths of the distinct arrays, Keys and Values included. As a long it cannot wrap
    /// before it is compared with the limit.
    /// </summary>
    private long _valueCount;

    /// <summary>Throws <see cref="InvalidDataException"/> when the bytes do not begin with a whole table.</summary>
    public static Dictionary<string, object?> Read(byte[] file)
    {
        try
        {
            return new StoreReader().Read(NrbfDecoder.Decode(new MemoryStream(file, writable: false)));
        }
        catch (Exception e)
            when (e
                    is IOException
                        or SerializationException
                        or FormatException
                        or ArgumentException
                        or NotSupportedException
            )
        {
            // The InvalidDataException that the checks below throw is not in the filter's list, so
            // it passes through with its own reason.
            throw Damaged("it is cut off or garbled", e);
        }
    }

    private Dictionary<string, object?> Read(SerializationRecord root)
    {
        if (
            root is not ClassRecord table
            || !table.HasMember("Keys")
            || !table.HasMember("Values")
            || Value(table.GetRawValue("Keys") as SerializationRecord) is not object?[] keys
            || Value(table.GetRawValue("Values") as SerializationRecord) is not object?[] values
            || keys.Length != values.Length
        )
        {
            throw Damaged("it holds no table");
        }
        // Filling one array can queue others, so this runs until none is left.
        while (_toFill.TryDequeue(out var array))
        {
            // GetArray allocates the whole length, which Array has already checked against the
            // limit.
            var records = array.Record.GetArray();
            for (var i = 0; i < records.Length; i++)
                array.Items[i] = Value(records[i]);
        }

        var entries = new Dictionary<string, object?>(keys.Length);
        // A key that is null or no string is rejected; of two equal keys, the later value wins.
        for (var i = 0; i < keys.Length; i++)
            entries[keys[i] as string ?? throw Damaged("a key is no text")] = values[i];
        return entries;
    }

    private object? Value(SerializationRecord? record) =>
        record switch
        {
            null => null,
            PrimitiveTypeRecord { Value: string or int or long or float or bool } primitive => primitive.Value,
            SZArrayRecord<SerializationRecord> array => Array(array),
            _ => throw Damaged($"a value cannot be a {record.TypeName.FullName}"),
        };

    /// <summary>
    /// An array is registered before its items are read, so a repeated reference, even from inside
    /// itself, gets the same instance and is neither counted nor queued again.
    /// </summary>
    private object?[] Array(SZArrayRecord<SerializationRecord> record)
    {
        if (_arrays.TryGetValue(record.Id, out var known))
            return known;
        _valueCount += record.Length;
        if (_valueCount > StoreForm.MaxValues)
            throw Damaged("an array is too long");
        var items = new object?[record.Length];
        _arrays.Add(record.Id, items);
        _toFill.Enqueue((record, items));
        return items;
    }

    private static InvalidDataException Damaged(string reason, Exception? inner = null) =>
        new($"the store cannot be read: {reason}", inner);
}
