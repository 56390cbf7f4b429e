namespace Kiv;

using Hexmarch;

/// <summary>
/// File and folder helpers. Exceptions reach the caller, except for files that cannot be opened for reading or be deleted.
/// </summary>
public static class FileTools
{
    private const int Kilobyte = 1024;

    public static string CreateFolder(string path, string name) => CreateFolder(Path.Combine(path, name));

    public static string CreateFolder(string path)
    {
        Directory.CreateDirectory(path);
        return path;
    }

    /// <summary>
    /// Creates a text file. An existing file gets a further line with <paramref name="append"/>, and is otherwise left
    /// unchanged.
    /// </summary>
    public static void SaveFile(string path, string info, bool append)
    {
        if (!append && File.Exists(path))
            return;
        File.AppendAllText(path, info + Environment.NewLine);
    }

    /// <summary>
    /// Creates a file and its folder. An existing file is replaced with <paramref name="append"/>, and is otherwise
    /// left unchanged.
    /// </summary>
    public static void SaveByteFile(string path, byte[] info, bool append)
    {
        if (append || !File.Exists(path))
            SafeFile.Write(path, info);
    }

    /// <summary>The file's lines; null when it cannot be opened.</summary>
    public static List<string>? LoadFile(string path)
    {
        try
        {
            return [.. File.ReadAllLines(path)];
        }
        catch (Exception e) when (IsUnreadable(e))
        {
            PlatformLog.Error(e, "a file cannot be read");
            return null;
        }
    }

    /// <summary>Null for a file that does not exist, and for one that cannot be read: the log tells of that.</summary>
    public static byte[]? LoadByteFile(string path)
    {
        try
        {
            return SafeFile.Read(path);
        }
        catch (Exception e) when (IsUnreadable(e))
        {
            if (e is not (FileNotFoundException or DirectoryNotFoundException))
                PlatformLog.Error(e, "a file cannot be read");
            return null;
        }
    }

    /// <summary>The sum of the file sizes, each rounded down to kilobytes.</summary>
    public static long AllFileSize(string path) =>
        Directory.Exists(path)
            ? new DirectoryInfo(path)
                .EnumerateFiles("*", SearchOption.AllDirectories)
                .Sum(static file => file.Length / Kilobyte)
            : 0;

    /// <summary>
    /// The size in kilobytes. The name is appended to the path as it is, so the path must end with a separator.
    /// </summary>
    public static long FileSize(string path, string name) =>
        Directory.Exists(path) ? new FileInfo(path + name).Length / Kilobyte : 0;

    public static void DeleteFile(string path, string name) => SafeFile.Delete(Path.Combine(path, name));

    /// <summary>Deletes the oldest of the folder's files with such a name, until only so many are left.</summary>
    public static void KeepNewest(string folder, string pattern, int count)
    {
        var files = new DirectoryInfo(folder).GetFiles(pattern);
        foreach (var old in files.OrderByDescending(file => file.LastWriteTimeUtc).Skip(count))
            SafeFile.Delete(old.FullName, mayWait: false);
    }

    /// <summary>The folder's files with such a name that were written in so much time.</summary>
    public static int CountNewest(string folder, string pattern, TimeSpan age) =>
        new DirectoryInfo(folder).GetFiles(pattern).Count(file => DateTime.UtcNow - file.LastWriteTimeUtc < age);

    public static void DeleteFolder(string dir)
    {
        if (Directory.Exists(dir))
            Directory.Delete(dir, recursive: true);
    }

    /// <summary>
    /// Moves a file or a folder with its contents, replacing the destination. The callback is called for each top-level
    /// entry.
    /// </summary>
    public static void MoveFile(string source, string dest, Action<string>? callback = null)
    {
        Transfer(source, dest, callback, SafeFile.Move);
        DeleteFolder(source);
    }

    public static void CopyFile(string source, string dest, Action<string>? callback = null) =>
        Transfer(source, dest, callback, File.Copy);

    /// <summary>The whole table as the bytes of a store file.</summary>
    public static byte[] Serialize(IReadOnlyDictionary<string, object?> data)
    {
        var bytes = new MemoryStream();
        new StoreWriter(bytes).Write(data);
        return bytes.ToArray();
    }

    /// <summary>
    /// Throws <see cref="InvalidDataException"/> when the bytes do not begin with a whole table; what follows it is
    /// ignored.
    /// </summary>
    public static Dictionary<string, object?> Deserialize(byte[] data) => StoreReader.Read(data);

    private static void Transfer(string source, string dest, Action<string>? callback, Action<string, string> file)
    {
        PlatformLog.Info($"{source} -> {dest}");
        if (Directory.Exists(source))
        {
            // The destination is deleted first, so nested folders would lose the source.
            if (IsWithin(source, dest) || IsWithin(dest, source))
                throw new IOException($"{source} and {dest} lie one in the other");
            DeleteFolder(dest);
            var target = Directory.CreateDirectory(dest).FullName;
            foreach (var entry in Directory.GetFileSystemEntries(source))
            {
                var to = Path.Combine(target, Path.GetFileName(entry));
                if (Directory.Exists(entry))
                    Transfer(entry, to, null, file);
                else
                    file(entry, to);
                callback?.Invoke(entry);
            }
        }
        else if (File.Exists(source))
        {
            if (IsWithin(source, dest))
                throw new IOException($"{source} cannot take its own place");
            SafeFile.Delete(dest);
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(dest))!);
            file(source, dest);
        }
    }

    private static bool IsWithin(string folder, string path)
    {
        var comparison = OperatingSystem.IsLinux() ? StringComparison.Ordinal : StringComparison.OrdinalIgnoreCase;
        return WithSeparator(path).StartsWith(WithSeparator(folder), comparison);

        static string WithSeparator(string path) =>
            Path.TrimEndingDirectorySeparator(Path.GetFullPath(path)) + Path.DirectorySeparatorChar;
    }

    private static bool IsUnreadable(Exception e) => e is IOException or UnauthorizedAccessException;
}
