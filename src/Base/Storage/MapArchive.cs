namespace Hexmarch;

using System.Globalization;
using System.IO.Compression;
using MessagePack;

/// <summary>
/// Reads and validates map files for battles, editors and the room host. Maps come from other players, so a file that
/// is malformed or larger than any editor writes throws an <see cref="InvalidDataException"/>.
/// </summary>
public static partial class MapArchive
{
    /// <summary>
    /// The size limit in bytes of a file, and of all its entries when they are unpacked. A full board needs a tenth of it.
    /// </summary>
    public const int Largest = 4 << 20;

    /// <summary>The largest absolute column or row. A battle allocates tables for all cells in that range.</summary>
    public const int FarthestCell = 64;

    private const int MaxEntries = 32;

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
        Json[] elements = [];
        var left = Largest;
        var valuesLeft = MaxValues;
        foreach (var (name, entry) in map)
        {
            try
            {
                var document = PackedBytes.Unpack(entry, left);
                left -= document.Length;
                var reader = new MessagePackReader(document);
                if (name == "info")
                    elements = ReadObjects(reader, MaxElements, ref valuesLeft);
                else
                    CheckEntry(name, reader, ref valuesLeft);
            }
            catch (Exception e)
                when (e is MessagePackSerializationException or EndOfStreamException or OverflowException)
            {
                throw new InvalidDataException($"the map is damaged: its entry \"{name}\" cannot be decoded", e);
            }
        }
        if (!map.ContainsKey("info"))
            return map;
        if (map.TryGetValue("r", out var roads))
            CheckWays(PackedBytes.Read<int[][]>(roads), elements);
        if (map.TryGetValue("b", out var blocks))
        {
            var areOnBoard = AreOnBoard(PackedBytes.Read<int[][]>(blocks), elements);
            if (areOnBoard.Contains(false))
            {
                var texts = PackedBytes.Read<string[]>(map["info"]);
                map["info"] = PackedBytes.Write(texts.Where((_, index) => areOnBoard[index]).ToArray());
            }
        }
        return map;
    }

    /// <summary>
    /// Whether each element is on the board, which extends as far as the map's land. The others stand on nothing, and a battle has no
    /// place for them in its tables.
    /// </summary>
    private static bool[] AreOnBoard(int[][] blocks, Json[] elements)
    {
        var columns = Reach(axis: 0);
        var rows = Reach(axis: 1);
        return Array.ConvertAll(
            elements,
            element =>
                element["offset"].Text.Split(',') is [var column, var row]
                && IsWithin(column, columns)
                && IsWithin(row, rows)
        );

        int Reach(int axis) => blocks.Select(block => Math.Abs(block.ElementAtOrDefault(axis))).DefaultIfEmpty().Max();

        static bool IsWithin(string text, int reach) =>
            int.TryParse(text, CultureInfo.InvariantCulture, out var coordinate)
            && coordinate >= -reach
            && coordinate <= reach;
    }

    private static void Require(bool condition, string reason)
    {
        if (!condition)
            throw new InvalidDataException($"the map is damaged: {reason}");
    }
}
