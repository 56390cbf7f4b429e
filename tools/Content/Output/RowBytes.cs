namespace Hexmarch.Content;

using System.Buffers;
using MessagePack;

/// <summary>Writes rows as the game reads them: whole numbers as short as they go, nothing compressed.</summary>
public static class RowBytes
{
    public static byte[] Write(object? value)
    {
        var buffer = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(buffer);
        Write(ref writer, value);
        writer.Flush();
        return buffer.WrittenSpan.ToArray();
    }

    private static void Write(ref MessagePackWriter writer, object? value)
    {
        switch (value)
        {
            case null:
                writer.WriteNil();
                break;
            case int number:
                writer.Write(number);
                break;
            case float number:
                writer.Write(number);
                break;
            case bool flag:
                writer.Write(flag);
                break;
            case string text:
                writer.Write(text);
                break;
            case IReadOnlyDictionary<string, object?> map:
                writer.WriteMapHeader(map.Count);
                foreach (var (key, entry) in map)
                {
                    writer.Write(key);
                    Write(ref writer, entry);
                }
                break;
            case int[] numbers:
                writer.WriteArrayHeader(numbers.Length);
                foreach (var number in numbers)
                    writer.Write(number);
                break;
            case object?[] list:
                writer.WriteArrayHeader(list.Length);
                foreach (var entry in list)
                    Write(ref writer, entry);
                break;
            default:
                throw new NotSupportedException($"a table cannot hold a {value.GetType().Name}");
        }
    }
}
