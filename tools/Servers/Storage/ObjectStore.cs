namespace Hexmarch.Servers;

using Kiv;

/// <summary>The files of object storage: a few fixed folders without subfolders. Safe to use from any thread.</summary>
public sealed class ObjectStore(string root)
{
    /// <summary>By number and version, such as "10000000-1767000000". Clients name only the number.</summary>
    public const string Maps = "map";

    public const string Thumbnails = "thumb";
    public const string Records = "record";
    public const string Versions = "version";

    private const int LongestFileName = 200;

    private readonly Lock _lock = new();

    /// <summary>Whether a client may name this object.</summary>
    public static bool IsPublic(string folder, string name) =>
        folder is Maps or Thumbnails or Records or Versions && IsName(name);

    /// <summary>Null when there is no such object.</summary>
    public byte[]? Read(string folder, string name)
    {
        lock (_lock)
            return FileTools.LoadByteFile(PathOf(folder, name));
    }

    /// <summary>
    /// The same for a client that may take its time: a whole file in memory for each would be too much. A later write replaces
    /// the file, and not what is read here. The system must not read ahead: for hundreds of downloads it would keep the disk busy for
    /// seconds, and whoever needs the database would wait behind that.
    /// </summary>
    public FileStream? Open(string folder, string name)
    {
        lock (_lock)
        {
            var path = PathOf(folder, name);
            return File.Exists(path)
                ? new(
                    path,
                    FileMode.Open,
                    FileAccess.Read,
                    FileShare.Read | FileShare.Delete,
                    bufferSize: 0,
                    FileOptions.RandomAccess
                )
                : null;
        }
    }

    public void Write(string folder, string name, byte[] bytes)
    {
        lock (_lock)
            SafeFile.Write(PathOf(folder, name), bytes);
    }

    public void Delete(string folder, string name)
    {
        lock (_lock)
            SafeFile.Delete(PathOf(folder, name));
    }

    public List<string> Names(string folder)
    {
        lock (_lock)
        {
            var files = new DirectoryInfo(Path.Combine(root, folder));
            if (!files.Exists)
                return [];
            return
            [
                .. files
                    .EnumerateFiles()
                    .Where(file => file.Extension != SafeFile.Unfinished)
                    .Select(file => Uri.UnescapeDataString(file.Name)),
            ];
        }
    }

    private static bool IsName(string name) =>
        name.Length > 0
        && name[0] != '.'
        && !name.AsSpan().ContainsAny('/', '\\')
        && Uri.EscapeDataString(name).Length <= LongestFileName;

    /// <summary>Percent-encoding leaves no character that any file system treats specially.</summary>
    private string PathOf(string folder, string name) =>
        IsName(name)
            ? Path.Combine(root, folder, Uri.EscapeDataString(name))
            : throw new ArgumentException($"\"{name}\" is not an object name", nameof(name));
}
