namespace Hexmarch;

using System.Globalization;
using System.IO.Compression;
using MessagePack;

/// <summary>
/// Reads and validates map files for battles, editors and the room host. Maps come from other players, so a file that
/// is malformed or larger than any editor writes throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class MapArchive
{
    /// <summary>
    /// The size limit in bytes of a file, and of all its entries when they are unpacked. A full board needs a tenth of it.
    /// </summary>
    public const int Largest = 4 << 20;

    /// <summary>The largest absolute column or row. A battle allocates tables for all cells in that range.</summary>
    public const int FarthestCell = 64;

    private const int MaxEntries = 32;
    private const int MaxCells = (2 * FarthestCell + 1) * (2 * FarthestCell + 1);
    private const int MaxRoads = 20_000;
    private const int MaxEvents = 1000;

    /// <summary>Our largest map has 28. A battle takes some milliseconds for each, and 60 KB.</summary>
    private const int MaxElements = 1000;

    /// <summary>File system exceptions reach the caller.</summary>
    public static SavedMap Read(string path)
    {
        using var file = File.OpenRead(path);
        return Check(Unzip(file));
    }

    public static SavedMap Read(byte[] file) => Check(Unzip(new MemoryStream(file, writable: false)));

    /// <summary>Extracts the entries without validating them. Folders are dropped from their names.</summary>
    public static SavedMap Unzip(Stream file)
    {
        Require(file.Length <= Largest, "the file is too large");
        using var zip = new ZipArchive(file, ZipArchiveMode.Read, leaveOpen: true);
        Require(zip.Entries.Count <= MaxEntries, "the file holds too many entries");
        var map = new SavedMap();
        var left = (long)Largest;
        foreach (var entry in zip.Entries.Where(entry => entry.Name.Length > 0))
        {
            Require(entry.Length >= 0 && entry.Length <= left, "its entries are too large");
            Require(StaysInside(entry.FullName), "an entry lies outside its folder");
            left -= entry.Length;
            map[entry.Name] = SavedMap.Read(entry);
        }
        return map;
    }

    private static bool StaysInside(string path) => !path.StartsWith('/') && !path.Split('/', '\\').Contains("..");

    /// <summary>
    /// Validates the entries that are present, and drops elements outside the land. The caller decides which entries are
    /// required.
    /// </summary>
    public static SavedMap Check(SavedMap map)
    {
        foreach (var (name, entry) in map)
        {
            try
            {
                CheckEntry(name, new MessagePackReader(PackedBytes.Unpack(entry, Largest)));
            }
            catch (Exception e)
                when (e is MessagePackSerializationException or EndOfStreamException or OverflowException)
            {
                throw new InvalidDataException($"the map is damaged: its entry \"{name}\" cannot be decoded", e);
            }
        }
        if (map.TryGetValue("b", out var blocks) && map.TryGetValue("info", out var packed))
        {
            var elements = PackedBytes.Read<string[]>(packed);
            var onBoard = OnBoard(PackedBytes.Read<int[][]>(blocks), elements);
            if (onBoard.Length < elements.Length)
                map["info"] = PackedBytes.Write(onBoard);
        }
        return map;
    }

    /// <summary>
    /// The elements on the board, which extends as far as the map's land. The others stand on nothing, and a battle has no
    /// place for them in its tables.
    /// </summary>
    private static string[] OnBoard(int[][] blocks, string[] elements)
    {
        var columns = Reach(axis: 0);
        var rows = Reach(axis: 1);
        return Array.FindAll(
            elements,
            element =>
                Json.Parse(element)["offset"].Text.Split(',') is [var column, var row]
                && IsWithin(column, columns)
                && IsWithin(row, rows)
        );

        int Reach(int axis) => blocks.Select(block => Math.Abs(block.ElementAtOrDefault(axis))).DefaultIfEmpty().Max();

        static bool IsWithin(string text, int reach) =>
            int.TryParse(text, CultureInfo.InvariantCulture, out var coordinate)
            && coordinate >= -reach
            && coordinate <= reach;
    }

    private static void CheckEntry(string name, MessagePackReader reader)
    {
        switch (name)
        {
            case "b" or "i":
                CheckRows(reader, MaxCells, coordinates: 2);
                break;
            case "r":
                CheckRows(reader, MaxRoads, coordinates: int.MaxValue);
                break;
            case "a" or "a1" or "a2" or "a3":
                CheckRows(reader, MaxCells, coordinates: int.MaxValue);
                break;
            case "cwall":
                CheckRows(reader, max: 1, coordinates: 0);
                break;
            case "v":
                reader.ReadInt32();
                break;
            case "info":
                CheckObjects(reader, MaxElements);
                break;
            case "events":
                CheckObjects(reader, MaxEvents);
                break;
            case "data":
                CheckObject(ref reader);
                break;
        }
    }

    /// <param name="coordinates">How many numbers at the start of a row are cell coordinates.</param>
    private static void CheckRows(MessagePackReader reader, int max, int coordinates)
    {
        for (var left = ReadCount(ref reader, max); left > 0; left--)
        {
            var length = reader.ReadArrayHeader();
            for (var i = 0; i < length; i++)
            {
                var isOnBoard = reader.ReadInt32() is >= -FarthestCell and <= FarthestCell;
                Require(isOnBoard || i >= coordinates, "a cell lies outside the board");
            }
        }
    }

    private static void CheckObjects(MessagePackReader reader, int max)
    {
        for (var left = ReadCount(ref reader, max); left > 0; left--)
            CheckObject(ref reader);
    }

    private static void CheckObject(ref MessagePackReader reader)
    {
        var isObject = Json.TryParse(reader.ReadString() ?? "", out var record) && record.IsObject;
        Require(isObject, "a record is no JSON object");
    }

    private static int ReadCount(ref MessagePackReader reader, int max)
    {
        var count = reader.ReadArrayHeader();
        Require(count <= max, "an entry holds too many records");
        return count;
    }

    private static void Require(bool condition, string reason)
    {
        if (!condition)
            throw new InvalidDataException($"the map is damaged: {reason}");
    }
}
