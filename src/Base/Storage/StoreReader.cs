namespace Hexmarch;

using System.Text;
using static StoreForm;

/// <summary>
/// Reads a table in the format of <see cref="StoreForm"/>. The file is untrusted: only the listed record and value
/// types are built, allocations are bounded, and everything else is rejected.
/// </summary>
internal sealed class StoreReader
{
    private static readonly UTF8Encoding Utf8 = new(false, throwOnInvalidBytes: true);
    private readonly BinaryReader _in;
    private readonly Dictionary<int, object> _objects = [];
    private readonly List<object?[]> _arrays = [];
    private long _valueCount;

    private StoreReader(byte[] file) => _in = new(new MemoryStream(file, writable: false), Utf8);

    /// <summary>Throws <see cref="InvalidDataException"/> when the bytes do not begin with a whole table.</summary>
    public static Dictionary<string, object?> Read(byte[] file)
    {
        try
        {
            return new StoreReader(file).Read();
        }
        catch (Exception e) when (e is IOException or FormatException or ArgumentException)
        {
            throw Damaged("it is cut off or garbled", e);
        }
    }

    private Dictionary<string, object?> Read()
    {
        if (ReadRecord() != Record.Header)
            throw Damaged("it has no header");
        var root = _in.ReadInt32();
        Skip(3 * sizeof(int));

        (int Id, object? Keys, object? Values)? table = null;
        for (var record = ReadRecord(); record != Record.MessageEnd; record = ReadRecord())
        {
            if (record == Record.SystemClassWithMembersAndTypes && table is null)
                table = ReadTable();
            else if (record == Record.ArraySingleObject)
                ReadArray();
            else
                throw Damaged($"a {record} stands where it cannot");
        }
        foreach (var array in _arrays)
        {
            for (var i = 0; i < array.Length; i++)
                array[i] = Resolve(array[i]);
        }

        if (
            table is not var (id, keyList, valueList)
            || id != root
            || Resolve(keyList) is not object?[] keys
            || Resolve(valueList) is not object?[] values
            || keys.Length != values.Length
        )
        {
            throw Damaged("it holds no table");
        }

        var entries = new Dictionary<string, object?>(keys.Length);
        for (var i = 0; i < keys.Length; i++)
            entries[keys[i] as string ?? throw Damaged("a key is no text")] = values[i];
        return entries;
    }

    private (int, object?, object?) ReadTable()
    {
        var id = _in.ReadInt32();
        _in.ReadString();
        var count = _in.ReadInt32();
        if (count is < 2 or > 16)
            throw Damaged("it holds no table");
        var names = new string[count];
        for (var i = 0; i < count; i++)
            names[i] = _in.ReadString();
        var kinds = Array.ConvertAll(names, _ => (MemberKind)_in.ReadByte());
        var types = Array.ConvertAll(
            kinds,
            kind =>
            {
                if (kind == MemberKind.SystemClass)
                    _in.ReadString();
                return kind == MemberKind.Primitive ? (Primitive)_in.ReadByte() : default;
            }
        );
        object? keys = null;
        object? values = null;
        for (var i = 0; i < count; i++)
        {
            var value = kinds[i] == MemberKind.Primitive ? ReadPrimitive(types[i]) : ReadValue(ReadRecord());
            if (names[i] == "Keys")
                keys = value;
            if (names[i] == "Values")
                values = value;
        }
        return (id, keys, values);
    }

    private void ReadArray()
    {
        var id = _in.ReadInt32();
        var length = _in.ReadInt32();
        var items = new List<object?>();
        while (items.Count < length)
        {
            var record = ReadRecord();
            var nulls = record switch
            {
                Record.ObjectNullMultiple256 => _in.ReadByte(),
                Record.ObjectNullMultiple => _in.ReadInt32(),
                _ => 0,
            };
            _valueCount += Math.Max(nulls, 1);
            if (nulls < 0 || nulls > length - items.Count || _valueCount > MaxValues)
                throw Damaged("an array is too long");
            if (record is Record.ObjectNullMultiple256 or Record.ObjectNullMultiple)
                items.AddRange(Enumerable.Repeat<object?>(null, nulls));
            else
                items.Add(ReadValue(record));
        }
        if (length < 0)
            throw Damaged("an array has no length");
        object?[] array = [.. items];
        _arrays.Add(array);
        if (!_objects.TryAdd(id, array))
            throw Damaged("two things have one number");
    }

    private object? ReadValue(Record record)
    {
        switch (record)
        {
            case Record.ObjectNull:
                return null;
            case Record.MemberPrimitiveTyped:
                return ReadPrimitive((Primitive)_in.ReadByte());
            case Record.MemberReference:
                return new Reference(_in.ReadInt32());
            case Record.BinaryObjectString:
                var id = _in.ReadInt32();
                var text = _in.ReadString();
                return _objects.TryAdd(id, text) ? text : throw Damaged("two things have one number");
            default:
                throw Damaged($"a value cannot be a {record}");
        }
    }

    private object ReadPrimitive(Primitive type) =>
        type switch
        {
            Primitive.Boolean => _in.ReadBoolean(),
            Primitive.Int32 => _in.ReadInt32(),
            Primitive.Int64 => _in.ReadInt64(),
            Primitive.Single => _in.ReadSingle(),
            _ => throw Damaged($"a value is of the unknown kind {type}"),
        };

    /// <summary>References may point forwards, so they are resolved after the whole file is read.</summary>
    private object? Resolve(object? value)
    {
        if (value is not Reference reference)
            return value;
        if (_objects.TryGetValue(reference.Id, out var found))
            return found;
        throw Damaged("a reference leads nowhere");
    }

    private Record ReadRecord() => (Record)_in.ReadByte();

    private void Skip(int bytes)
    {
        if (_in.ReadBytes(bytes).Length < bytes)
            throw new EndOfStreamException();
    }

    private static InvalidDataException Damaged(string reason, Exception? inner = null) =>
        new($"the store cannot be read: {reason}", inner);

    private sealed record Reference(int Id);
}
