namespace Kiv;

using System.Buffers;
using Hexmarch;
using MessagePack;

/// <summary>
/// The form of a saved terrain's entries: a packed list of records, each a row of whole numbers. Maps are foreign input;
/// whatever is damaged throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class TerrainEntry
{
    /// <summary>Columns and rows of a map lie between minus this and this.</summary>
    public const int FarthestCell = 2048;
    private const int Largest = 64 << 20;

    public static bool IsCell(int x, int y) => x is >= -FarthestCell and <= FarthestCell && y is >= -FarthestCell and <= FarthestCell;

    public static byte[] Write(IReadOnlyCollection<int[]> records)
    {
        var document = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(document);
        writer.WriteArrayHeader(records.Count);
        foreach (var record in records)
        {
            writer.WriteArrayHeader(record.Length);
            foreach (var value in record) writer.Write(value);
        }
        writer.Flush();
        return PackedBytes.Pack(document.WrittenSpan);
    }

    public static byte[] Write(int number)
    {
        var document = new ArrayBufferWriter<byte>();
        var writer = new MessagePackWriter(document);
        writer.Write(number);
        writer.Flush();
        return PackedBytes.Pack(document.WrittenSpan);
    }

    /// <summary>Refuses the entry when a record has fewer values than this.</summary>
    public static List<int[]> Read(byte[] entry, int shortest = 0) => Read(entry, (ref MessagePackReader reader) =>
    {
        var records = new List<int[]>();
        for (var left = reader.ReadArrayHeader(); left > 0; left--)
        {
            var record = new int[reader.ReadArrayHeader()];
            if (record.Length < shortest) throw new InvalidDataException($"record {records.Count} of the terrain has {record.Length} values, not {shortest}");
            for (var i = 0; i < record.Length; i++) record[i] = reader.ReadInt32();
            records.Add(record);
        }
        return records;
    });

    public static int ReadNumber(byte[] entry) => Read(entry, (ref MessagePackReader reader) => reader.ReadInt32());

    private delegate T Reading<T>(ref MessagePackReader reader);

    private static T Read<T>(byte[] entry, Reading<T> read)
    {
        try
        {
            var reader = new MessagePackReader(PackedBytes.Unpack(entry, Largest));
            return read(ref reader);
        }
        catch (Exception e) when (e is MessagePackSerializationException or EndOfStreamException or OverflowException)
        {
            throw new InvalidDataException("the terrain's entry is damaged", e);
        }
    }
}
