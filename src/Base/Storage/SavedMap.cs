namespace Hexmarch;

using System.IO.Compression;

/// <summary>
/// A map as it is saved: a zip file of named entries ("b" the blocks, "i" the items, "r" the roads, "info" and others),
/// each a packed document. The same entries always give the same file.
/// </summary>
public sealed class SavedMap : Dictionary<string, byte[]>
{
    /// <summary>
    /// The limit for the unpacked size of all entries, since a small zip may unpack to any size. It allows long
    /// replays; maps have the tighter limits of <see cref="MapArchive"/>.
    /// </summary>
    private const long MaxTotalSize = 256L << 20;
    private static readonly DateTimeOffset FixedTimestamp = new(1980, 1, 1, 0, 0, 0, TimeSpan.Zero);

    public SavedMap()
        : base(StringComparer.Ordinal) { }

    public SavedMap(IEnumerable<KeyValuePair<string, byte[]>> entries)
        : base(entries, StringComparer.Ordinal) { }

    /// <summary>Throws <see cref="InvalidDataException"/> when the stream holds no map.</summary>
    public static SavedMap Read(Stream stream)
    {
        using var zip = new ZipArchive(stream, ZipArchiveMode.Read, leaveOpen: true);
        CheckSize(zip);
        var map = new SavedMap();
        foreach (var entry in zip.Entries)
            map[entry.FullName] = Read(entry);
        return map;
    }

    /// <summary>Throws <see cref="InvalidDataException"/> when the archive unpacks to more than any map does.</summary>
    public static void CheckSize(ZipArchive zip)
    {
        var remaining = MaxTotalSize;
        foreach (var entry in zip.Entries)
        {
            if (entry.Length < 0 || entry.Length > remaining)
                throw new InvalidDataException($"the map is too large with its entry \"{entry.FullName}\"");
            remaining -= entry.Length;
        }
    }

    /// <summary>The whole content of an entry of an archive that has passed <see cref="CheckSize"/>.</summary>
    public static byte[] Read(ZipArchiveEntry entry)
    {
        using var from = entry.Open();
        var bytes = new byte[entry.Length];
        try
        {
            from.ReadExactly(bytes);
        }
        catch (EndOfStreamException e)
        {
            throw new InvalidDataException($"the map's entry \"{entry.FullName}\" is cut off", e);
        }
        return bytes;
    }

    public static SavedMap Read(byte[] file) => Read(new MemoryStream(file, writable: false));

    public void Write(Stream stream)
    {
        using var zip = new ZipArchive(stream, ZipArchiveMode.Create, leaveOpen: true);
        foreach (var (name, bytes) in this)
        {
            var entry = zip.CreateEntry(name, CompressionLevel.Optimal);
            entry.LastWriteTime = FixedTimestamp;
            using var to = entry.Open();
            to.Write(bytes);
        }
    }

    public byte[] ToFile()
    {
        var file = new MemoryStream();
        Write(file);
        return file.ToArray();
    }
}
