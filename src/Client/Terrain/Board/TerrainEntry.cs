namespace Kiv;

using Hexmarch;
using MessagePack;

/// <summary>
/// The form of a saved terrain's entries: a packed list of records, each a row of whole numbers. Maps are foreign
/// input; whatever is damaged throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class TerrainEntry
{
    /// <summary>Columns and rows of a map lie between minus this and this.</summary>
    public const int FarthestCell = 2048;
    private const int Largest = 64 << 20;

    public static bool IsCell(int x, int y) =>
        x is >= -FarthestCell and <= FarthestCell && y is >= -FarthestCell and <= FarthestCell;

    public static byte[] Write(IReadOnlyCollection<int[]> records) => PackedBytes.Write(records);

    public static byte[] Write(int number) => PackedBytes.Write(number);

    /// <summary>Throws an <see cref="InvalidDataException"/> when the map has no such entry.</summary>
    public static byte[] Of(IReadOnlyDictionary<string, byte[]> map, string name) =>
        map.TryGetValue(name, out var entry)
            ? entry
            : throw new InvalidDataException($"the map has no entry \"{name}\"");

    /// <summary>The form of the map; 0 for the oldest ones, which do not say it.</summary>
    public static int VersionOf(IReadOnlyDictionary<string, byte[]> map) =>
        map.TryGetValue("v", out var written) ? Read(written, (ref MessagePackReader reader) => reader.ReadInt32()) : 0;

    /// <summary>Refuses the entry when a record has fewer values than this.</summary>
    public static List<int[]> Read(byte[] entry, int shortest = 0) =>
        Read(
            entry,
            (ref MessagePackReader reader) =>
            {
                var records = new List<int[]>();
                for (var left = reader.ReadArrayHeader(); left > 0; left--)
                {
                    var record = new int[reader.ReadArrayHeader()];
                    if (record.Length < shortest)
                    {
                        throw new InvalidDataException(
                            $"record {records.Count} of the terrain has {record.Length} values, not {shortest}"
                        );
                    }

                    for (var i = 0; i < record.Length; i++)
                        record[i] = reader.ReadInt32();
                    records.Add(record);
                }
                return records;
            }
        );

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
