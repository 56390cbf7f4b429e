namespace Kiv;

using System.Collections;
using System.IO.Compression;
using Hexmarch;

// Maps, castle layouts and match records on disk. Readers drop the folders from entry names. Writers replace a file as
// a whole, so a crash or a full disk leaves the old one.
public static partial class Manager
{
    public static void SaveToZip(string file, IReadOnlyDictionary<string, byte[]> data)
    {
        var archive = new SavedMap();
        foreach (var (name, bytes) in data)
        {
            if (string.IsNullOrEmpty(name) || bytes is null)
            {
                PlatformLog.Warning("Skipping invalid entry: " + name);
                continue;
            }
            archive[name] = bytes;
        }
        SafeFile.Write(file, archive.ToFile());
    }

    /// <summary>Packs every file below the folder, except those that end with ".meta".</summary>
    public static void PackDirectoryToZip(string dir, string zipPath)
    {
        var root = Path.GetFullPath(dir);
        if (!Directory.Exists(root))
            throw new DirectoryNotFoundException("目录不存在: " + root);

        var files = Directory
            .EnumerateFiles(root, "*", SearchOption.AllDirectories)
            .Where(file => !file.EndsWith(".meta", StringComparison.Ordinal));
        SaveToZip(
            zipPath,
            files.ToDictionary(file => Path.GetRelativePath(root, file).Replace('\\', '/'), File.ReadAllBytes)
        );
    }

    /// <summary>
    /// Reads a file or a URL. It always calls back: after a failure, which is logged, with the entries read so far.
    /// </summary>
    public static IEnumerator LoadWithZip(string file, Action<SavedMap> callback)
    {
        var entries = new SavedMap();
        yield return LoadWithZip(file, (name, bytes) => entries[name] = bytes);
        callback(entries);
    }

    public static IEnumerator LoadWithZip(string file, Action<string, byte[]> callback) =>
        LoadZip(file, EntryReader(callback));

    public static IEnumerator LoadZip(string file, Action<ZipArchiveEntry> callback)
    {
        if (!file.Contains("://"))
        {
            if (TryReadFile(file) is { } bytes)
                TryReadZip(bytes, callback);
            yield break;
        }

        var call = new WebCall(file);
        yield return call;
        if (call.Error.Length > 0)
        {
            LogLoadFailure(call.Error);
            yield break;
        }
        TryReadZip(call.Bytes, callback);
    }

    /// <summary>
    /// Throws <see cref="InvalidDataException"/> when the stream is no zip archive, or unpacks to an absurd size.
    /// </summary>
    public static void LoadZipStream(Stream stream, Action<ZipArchiveEntry> callback)
    {
        using var zip = new ZipArchive(stream, ZipArchiveMode.Read);
        SavedMap.CheckSize(zip);
        foreach (var entry in zip.Entries.Where(entry => FileName(entry).Length > 0))
            callback(entry);
    }

    /// <summary>Throws as <see cref="LoadZipStream"/> does.</summary>
    public static SavedMap LoadZipFromBytes(byte[] zipBytes)
    {
        var entries = new SavedMap();
        LoadZipStream(new MemoryStream(zipBytes), EntryReader((name, bytes) => entries[name] = bytes));
        return entries;
    }

    /// <summary>The data archive that comes with the game.</summary>
    public static string DataZipFile() => $"{Machine.ContentFolder}/{settings.dataFile}";

    public static IEnumerator LoadDataWithZip(Action<string, byte[]> callback) => LoadWithZip(DataZipFile(), callback);

    /// <summary>Unpacks an entry with its folders. An entry that would land outside the directory is skipped.</summary>
    public static void SaveZipToLocal(string directoryName, ZipArchiveEntry entry)
    {
        var root = Path.TrimEndingDirectorySeparator(Path.GetFullPath(directoryName)) + Path.DirectorySeparatorChar;
        var target = Path.GetFullPath(entry.FullName, root);
        if (!Path.IsPathRooted(entry.FullName) && target.StartsWith(root, StringComparison.Ordinal))
            SafeFile.Write(target, SavedMap.Read(entry));
    }

    public static void Copy(string oldFile, string newFile) => SafeFile.Write(newFile, File.ReadAllBytes(oldFile));

    private static Action<ZipArchiveEntry> EntryReader(Action<string, byte[]> callback) =>
        entry => callback(FileName(entry), SavedMap.Read(entry));

    private static string FileName(ZipArchiveEntry entry) => entry.FullName[(entry.FullName.LastIndexOf('/') + 1)..];

    private static byte[]? TryReadFile(string file)
    {
        try
        {
            return File.ReadAllBytes(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or ArgumentException)
        {
            LogLoadFailure(error.Message);
            return null;
        }
    }

    private static bool TryReadZip(byte[] bytes, Action<ZipArchiveEntry> callback)
    {
        try
        {
            LoadZipStream(new MemoryStream(bytes), callback);
            return true;
        }
        catch (Exception error) when (error is InvalidDataException or IOException)
        {
            LogLoadFailure(error.Message);
            return false;
        }
    }

    private static void LogLoadFailure(string reason) => PlatformLog.Error("Failed to load ZIP: " + reason);
}
