namespace Hexmarch.Servers;

using Kiv;

/// <summary>The files of object storage: a few fixed folders without subfolders. Safe to use from any thread.</summary>
public sealed class ObjectStore(string root)
{
    public const string Maps = "map";
    public const string Thumbnails = "thumb";
    public const string Records = "record";
    public const string Versions = "version";

    /// <summary>New files of published maps, until their owners update them. Clients cannot name this folder.</summary>
    public const string PendingMaps = "pending";

    /// <summary>
    /// Replaced and deleted files of published maps, by <see cref="VersionName"/>. A room plays the version with which it was made.
    /// </summary>
    public const string FormerMaps = "former";

    private const int LongestFileName = 200;

    private readonly Lock _lock = new();

    /// <summary>Whether a client may name this object.</summary>
    public static bool IsPublic(string folder, string name) =>
        folder is Maps or Thumbnails or Records or Versions && IsName(name);

    public static string VersionName(string map, long version) => $"{map}-{version}";

    /// <summary>Null when there is no such object.</summary>
    public byte[]? Read(string folder, string name)
    {
        lock (_lock)
        {
            return FileTools.LoadByteFile(PathOf(folder, name));
        }
    }

    /// <summary>
    /// The same for a client that may take its time: a whole file in memory for each would be too much. A later write replaces
    /// the file, and not what is read here.
    /// </summary>
    public FileStream? Open(string folder, string name)
    {
        lock (_lock)
        {
            var path = PathOf(folder, name);
            return File.Exists(path)
                ? new(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete)
                : null;
        }
    }

    public void Write(string folder, string name, byte[] bytes)
    {
        lock (_lock)
        {
            SafeFile.Write(PathOf(folder, name), bytes);
        }
    }

    public void Delete(string folder, string name)
    {
        lock (_lock)
        {
            var path = PathOf(folder, name);
            if (File.Exists(path))
                File.Delete(path);
        }
    }

    /// <summary>Deletes the folder's files that were written before that time.</summary>
    public void DeleteOld(string folder, DateTimeOffset before)
    {
        lock (_lock)
        {
            var files = new DirectoryInfo(Path.Combine(root, folder));
            foreach (var file in files.Exists ? files.GetFiles() : [])
            {
                if (file.LastWriteTimeUtc < before.UtcDateTime)
                    file.Delete();
            }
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
