/*
 * Serializes a dictionary as a Hashtable object whose Keys and Values members refer to two
 * parallel arrays. Write emits the header and the table, then drains a queue of arrays, and
 * WriteValue adds to that queue whenever it meets a new one. Ids tie references to their objects,
 * and the table itself holds id 1. The ids and the value count last as long as the instance, so
 * each table needs a new writer: a second Write would refer to strings that only the first output
 * contains.
 */
namespace Hexmarch;

using static StoreForm;

/// <summary>
/// Writes a table in the format of <see cref="StoreForm"/>. A string or array instance that occurs twice is written
/// once.
/// </summary>
internal sealed class StoreWriter(Stream stream)
{
    private const int TableId = 1;
    /// <summary>
    /// The order is binding: names, kinds, the extra type details and the values in WriteTable all
    /// follow it, so a change here needs the same change there.
    /// </summary>
    private static readonly (string Name, MemberKind Kind)[] Members =
    [
        ("LoadFactor", MemberKind.Primitive),
        ("Version", MemberKind.Primitive),
        ("Comparer", MemberKind.SystemClass),
        ("HashCodeProvider", MemberKind.SystemClass),
        ("HashSize", MemberKind.Primitive),
        ("Keys", MemberKind.ObjectArray),
        ("Values", MemberKind.ObjectArray),
    ];

    private readonly BinaryWriter _out = new(stream);
    /// <summary>
    /// Compares by reference, so two equal strings that are separate instances get separate ids and
    /// are both written.
    /// </summary>
    private readonly Dictionary<object, int> _ids = new(ReferenceEqualityComparer.Instance);
    private readonly Queue<object?[]> _arrays = new();
    private int _valueCount;

    public void Write(IReadOnlyDictionary<string, object?> table)
    {
        // Keys and values are paired only by index, so both enumerations must run in the same
        // order.
        object?[] keys = [.. table.Keys];
        object?[] values = [.. table.Values];
        Write(Record.Header);
        // The root id, which must match the id that WriteTable gives the table, is followed by the
        // header id and format version 1.0.
        _out.Write(TableId);
        _out.Write(-1);
        _out.Write(1);
        _out.Write(0);
        WriteTable(table.Count, keys, values);
        while (_arrays.TryDequeue(out var array))
            WriteArray(array);
        Write(Record.MessageEnd);
        // The writer is flushed but not disposed, which leaves the stream open for the caller.
        _out.Flush();
    }

    private void WriteTable(int count, object?[] keys, object?[] values)
    {
        Write(Record.SystemClassWithMembersAndTypes);
        _out.Write(TableId);
        _out.Write("System.Collections.Hashtable");
        _out.Write(Members.Length);
        foreach (var member in Members)
            _out.Write(member.Name);
        foreach (var member in Members)
            _out.Write((byte)member.Kind);
        // Only primitive and system class members carry a further type detail, in member order;
        // the two object arrays have none.
        _out.Write((byte)Primitive.Single);
        _out.Write((byte)Primitive.Int32);
        _out.Write("System.Collections.IComparer");
        _out.Write("System.Collections.IHashCodeProvider");
        _out.Write((byte)Primitive.Int32);

        _out.Write(0.72f);
        _out.Write(count);
        Write(Record.ObjectNull);
        Write(Record.ObjectNull);
        _out.Write(BucketCount(count));
        WriteValue(keys);
        WriteValue(values);
    }

    private void WriteArray(object?[] array)
    {
        // Counts as the reader does, so keys and values both add up: without nested arrays,
        // 2,097,152 entries just fit. Beyond that it throws, with part of the output already in
        // the stream.
        _valueCount += array.Length;
        if (_valueCount > MaxValues)
            throw new InvalidOperationException("a store cannot hold that many values");
        Write(Record.ArraySingleObject);
        _out.Write(_ids[array]);
        _out.Write(array.Length);
        for (var i = 0; i < array.Length; i++)
        {
            if (array[i] is not null)
            {
                WriteValue(array[i]!);
                continue;
            }
            // A run of nulls becomes one record. For [a, null, null, b], first is 1 and i stops at
            // 2, giving a count of 2.
            var first = i;
            while (i + 1 < array.Length && array[i + 1] is null)
                i++;
            WriteNulls(i + 1 - first);
        }
    }

    private void WriteValue(object value)
    {
        switch (value)
        {
            case int number:
                WriteTyped(Primitive.Int32);
                _out.Write(number);
                break;
            case float number:
                WriteTyped(Primitive.Single);
                _out.Write(number);
                break;
            case bool flag:
                WriteTyped(Primitive.Boolean);
                _out.Write(flag);
                break;
            case long number:
                WriteTyped(Primitive.Int64);
                _out.Write(number);
                break;
            // The guard holds only for a string's first occurrence; a repeated one falls to the
            // next case and becomes a reference.
            case string text when TryAssignId(text, out var id):
                Write(Record.BinaryObjectString);
                _out.Write(id);
                _out.Write(text);
                break;
            case string or object?[]:
                // An array is queued only when its id is new, so arrays that contain each other
                // still come to an end.
                if (value is object?[] array && TryAssignId(array, out _))
                    _arrays.Enqueue(array);
                Write(Record.MemberReference);
                _out.Write(_ids[value]);
                break;
            default:
                throw new ArgumentException($"a store cannot hold a {value.GetType().Name}");
        }
    }

    private void WriteNulls(int count)
    {
        if (count == 1)
        {
            Write(Record.ObjectNull);
            return;
        }
        // The short form stores its count in one byte and so ends at 255; from 256 on the count
        // takes four bytes.
        Write(count < 256 ? Record.ObjectNullMultiple256 : Record.ObjectNullMultiple);
        if (count < 256)
            _out.Write((byte)count);
        else
            _out.Write(count);
    }

    private bool TryAssignId(object value, out int id)
    {
        // The first object, the keys array, gets 0 + 1 + 1 = 2 and the values array 3. When the
        // object is already known, this id is not its own, and callers look it up in _ids.
        id = _ids.Count + TableId + 1;
        return _ids.TryAdd(value, id);
    }

    private void WriteTyped(Primitive type)
    {
        Write(Record.MemberPrimitiveTyped);
        _out.Write((byte)type);
    }

    private void Write(Record record) => _out.Write((byte)record);

    /// <summary>Readers that rebuild the hash table need a prime bucket count above the number of entries.</summary>
    private static int BucketCount(int count)
    {
        // Starts at the odd number at or just above the truncated quotient and tries odd sizes
        // only. 20 entries give 27, which 3 divides, so the result is 29; an empty table gets 3.
        for (var size = Math.Max(3, (int)(count / 0.72) | 1); ; size += 2)
        {
            if (IsPrime(size) && size > count)
                return size;
        }

        static bool IsPrime(int odd)
        {
            // Even divisors are skipped, since the caller passes only odd sizes.
            for (var i = 3; i * i <= odd; i += 2)
            {
                if (odd % i == 0)
                    return false;
            }

            return true;
        }
    }
}
