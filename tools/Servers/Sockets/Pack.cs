namespace Hexmarch.Servers;

using System.Buffers;
using System.Collections;
using MessagePack;

/// <summary>MessagePack as plain values. Whole numbers are read as long, and written in their shortest form.</summary>
public static class Pack
{
    private const int DeepestNesting = 32,
        MostValues = 10_000;

    public static byte[] Write(object?[] values)
    {
        var buffer = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(buffer);
        Write(ref writer, values);
        writer.Flush();
        return buffer.WrittenSpan.ToArray();
    }

    /// <exception cref="InvalidDataException">The bytes are no array.</exception>
    public static Fields Read(byte[] bytes)
    {
        try
        {
            var reader = new MessagePackReader(bytes);
            var left = MostValues;
            return new(
                Read(ref reader, depth: 0, ref left) as object?[]
                    ?? throw new InvalidDataException("a body is no array")
            );
        }
        catch (Exception error)
            when (error
                    is MessagePackSerializationException
                        or EndOfStreamException
                        or OverflowException
                        or ArgumentOutOfRangeException
            )
        {
            throw new InvalidDataException($"a body is no MessagePack: {error.Message}", error);
        }
    }

    /// <summary>The items of an array as they were sent, for values that must keep the width of their numbers.</summary>
    /// <exception cref="InvalidDataException">The bytes are no array.</exception>
    public static RawValue[] Split(byte[] bytes)
    {
        Read(bytes);
        return SplitKnown(bytes);
    }

    /// <summary>The same for an array that has been read before. What its items hold is skipped, which takes a tenth of the time.</summary>
    public static RawValue[] SplitKnown(byte[] bytes)
    {
        var reader = new MessagePackReader(bytes);
        var items = new RawValue[reader.ReadArrayHeader()];
        for (var index = 0; index < items.Length; index++)
            items[index] = new(reader.ReadRaw().ToArray());
        return items;
    }

    private static void Write(ref MessagePackWriter writer, object? value)
    {
        switch (value)
        {
            case RawValue raw:
                writer.WriteRaw(raw.Bytes);
                break;
            case null:
                writer.WriteNil();
                break;
            case bool flag:
                writer.Write(flag);
                break;
            case string text:
                writer.Write(text);
                break;
            case byte[] bytes:
                writer.Write(bytes.AsSpan());
                break;
            case double number:
                writer.Write(number);
                break;
            case IDictionary map:
                writer.WriteMapHeader(map.Count);
                foreach (DictionaryEntry entry in map)
                {
                    Write(ref writer, entry.Key);
                    Write(ref writer, entry.Value);
                }
                break;
            case ICollection list:
                writer.WriteArrayHeader(list.Count);
                foreach (var item in list)
                    Write(ref writer, item);
                break;
            default:
                writer.Write(Convert.ToInt64(value));
                break;
        }
    }

    /// <param name="left">How many more values are taken.</param>
    private static object? Read(ref MessagePackReader reader, int depth, ref int left) =>
        reader.NextMessagePackType switch
        {
            _ when --left < 0 => throw new InvalidDataException("a body has too many values"),
            _ when depth > DeepestNesting => throw new InvalidDataException("values are nested too deeply"),
            MessagePackType.Nil when reader.TryReadNil() => null,
            MessagePackType.Boolean => reader.ReadBoolean(),
            MessagePackType.Integer => reader.ReadInt64(),
            MessagePackType.Float => reader.ReadDouble(),
            MessagePackType.String => reader.ReadString(),
            MessagePackType.Binary => reader.ReadBytes()!.Value.ToArray(),
            MessagePackType.Array => ReadItems(ref reader, reader.ReadArrayHeader(), depth, ref left),
            MessagePackType.Map => ToMap(ReadItems(ref reader, 2L * reader.ReadMapHeader(), depth, ref left)),
            var other => throw new InvalidDataException($"a value of the kind {other} is not taken"),
        };

    /// <summary>The list grows with what is really there, not with what the header promises.</summary>
    private static object?[] ReadItems(ref MessagePackReader reader, long count, int depth, ref int left)
    {
        List<object?> items = [];
        while (items.Count < count)
            items.Add(Read(ref reader, depth + 1, ref left));
        return [.. items];
    }

    private static Dictionary<string, object?> ToMap(object?[] keysAndValues)
    {
        Dictionary<string, object?> map = [];
        foreach (var pair in keysAndValues.Chunk(2))
            map[$"{pair[0]}"] = pair[1];
        return map;
    }
}

/// <summary>One value in MessagePack, which is written out as it is.</summary>
public sealed record RawValue(byte[] Bytes)
{
    public bool IsNil => Bytes is [MessagePackCode.Nil];
}

/// <summary>
/// The items of a received array. One that is nil or missing is empty; one of another kind is bad input.
/// </summary>
public readonly struct Fields(object?[] values)
{
    /// <summary>Letters. Those of players and rooms have fewer, and many are kept or sent to others.</summary>
    private const int LongestId = 128;

    public int Count => values.Length;

    public object? this[int index] => values.ElementAtOrDefault(index);

    public string Text(int index) => Get(index, "");

    /// <summary>A text that names something.</summary>
    public string Id(int index) =>
        Text(index) is { Length: <= LongestId } id
            ? id
            : throw new InvalidDataException($"item {index} is too long for an id");

    public long Number(int index) => Get(index, 0L);

    public bool Flag(int index) => Get(index, false);

    public byte[] Bytes(int index) => Get<byte[]>(index, []);

    public Fields List(int index) => new(Get<object?[]>(index, []));

    public Fields From(int index) => new([.. values.Skip(index)]);

    /// <summary>A number that must be a member of the enumeration.</summary>
    public T Kind<T>(int index)
        where T : struct, Enum
    {
        var number = Number(index);
        var kind = (T)Enum.ToObject(typeof(T), number);
        return Enum.IsDefined(kind) && Convert.ToInt64(kind) == number
            ? kind
            : throw new InvalidDataException($"{number} is no {typeof(T).Name}");
    }

    private T Get<T>(int index, T empty) =>
        this[index] switch
        {
            null => empty,
            T value => value,
            _ => throw new InvalidDataException($"item {index} is no {typeof(T).Name}"),
        };
}
