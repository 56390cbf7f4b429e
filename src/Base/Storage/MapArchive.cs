namespace Hexmarch;

using System.Globalization;
using System.IO.Compression;
using MessagePack;

/// <summary>
/// The one reader of map files, for battles, editors and the room host. Maps come from other players: what is larger than
/// any editor makes it, or has not the form of a map, throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class MapArchive
{
    /// <summary>The bytes of a file, of an entry, and of an unpacked entry. A full board needs a tenth of it.</summary>
    public const int Largest = 4 << 20;

    /// <summary>Columns and rows lie between minus this and this. A battle allocates tables for all cells between.</summary>
    public const int FarthestCell = 64;

    private const int MostEntries = 32;
    private const int MostCells = (2 * FarthestCell + 1) * (2 * FarthestCell + 1);
    private const int MostRoads = 20_000;
    private const int MostEvents = 1000;

    /// <summary>A file that cannot be opened throws what the file system throws.</summary>
    public static SavedMap Read(string path)
    {
        using var file = File.OpenRead(path);
        return Check(Unzip(file));
    }

    public static SavedMap Read(byte[] file) => Check(Unzip(new MemoryStream(file, writable: false)));

    /// <summary>The entries, without a look into them. Folders are dropped from their names.</summary>
    public static SavedMap Unzip(Stream file)
    {
        Require(file.Length <= Largest, "the file is too large");
        using var zip = new ZipArchive(file, ZipArchiveMode.Read, leaveOpen: true);
        Require(zip.Entries.Count <= MostEntries, "the file holds too many entries");
        var map = new SavedMap();
        foreach (var entry in zip.Entries.Where(entry => entry.Name.Length > 0))
        {
            Require(entry.Length is >= 0 and <= Largest, "an entry is too large");
            map[entry.Name] = SavedMap.Read(entry);
        }
        return map;
    }

    /// <summary>Checks the entries that the map has. Which of them it needs is up to the caller.</summary>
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
        if (map.TryGetValue("b", out var blocks) && map.TryGetValue("info", out var elements))
            CheckElementCells(PackedBytes.Read<int[][]>(blocks), PackedBytes.Read<string[]>(elements));
        return map;
    }

    /// <summary>A battle's board reaches as far as its land does.</summary>
    private static void CheckElementCells(int[][] blocks, string[] elements)
    {
        var columns = Reach(axis: 0);
        var rows = Reach(axis: 1);
        foreach (var element in elements)
        {
            var cell = Json.Parse(element)["offset"].Text.Split(',');
            var isOnBoard = cell is [var column, var row] && IsWithin(column, columns) && IsWithin(row, rows);
            Require(isOnBoard, "an element has no cell on the board");
        }

        int Reach(int axis) => blocks.Select(block => Math.Abs(block.ElementAtOrDefault(axis))).DefaultIfEmpty().Max();

        static bool IsWithin(string text, int reach) =>
            int.TryParse(text, CultureInfo.InvariantCulture, out var place) && place >= -reach && place <= reach;
    }

    private static void CheckEntry(string name, MessagePackReader reader)
    {
        switch (name)
        {
            case "b" or "i":
                CheckRows(reader, MostCells, coordinates: 2);
                break;
            case "r":
                CheckRows(reader, MostRoads, coordinates: int.MaxValue);
                break;
            case "a" or "a1" or "a2" or "a3":
                CheckRows(reader, MostCells, coordinates: int.MaxValue);
                break;
            case "cwall":
                CheckRows(reader, most: 1, coordinates: 0);
                break;
            case "v":
                reader.ReadInt32();
                break;
            case "info":
                CheckObjects(reader, MostCells);
                break;
            case "events":
                CheckObjects(reader, MostEvents);
                break;
            case "data":
                CheckObject(ref reader);
                break;
        }
    }

    /// <param name="coordinates">so many numbers at the start of a row are columns and rows</param>
    private static void CheckRows(MessagePackReader reader, int most, int coordinates)
    {
        for (var left = ReadCount(ref reader, most); left > 0; left--)
        {
            var length = reader.ReadArrayHeader();
            for (var i = 0; i < length; i++)
            {
                var isOnBoard = reader.ReadInt32() is >= -FarthestCell and <= FarthestCell;
                Require(isOnBoard || i >= coordinates, "a cell lies outside the board");
            }
        }
    }

    private static void CheckObjects(MessagePackReader reader, int most)
    {
        for (var left = ReadCount(ref reader, most); left > 0; left--)
            CheckObject(ref reader);
    }

    private static void CheckObject(ref MessagePackReader reader)
    {
        var isObject = Json.TryParse(reader.ReadString() ?? "", out var record) && record.IsObject;
        Require(isObject, "a record is no JSON object");
    }

    private static int ReadCount(ref MessagePackReader reader, int most)
    {
        var count = reader.ReadArrayHeader();
        Require(count <= most, "an entry holds too many records");
        return count;
    }

    private static void Require(bool holds, string otherwise)
    {
        if (!holds)
            throw new InvalidDataException($"the map is damaged: {otherwise}");
    }
}
