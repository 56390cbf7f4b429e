namespace Hexmarch;

using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

/// <summary>
/// Atomic file writes: the content goes to a temporary file that then replaces the target, so that a reader finds
/// either the old or the new content, also after a crash.
/// </summary>
public static partial class SafeFile
{
    /// <summary>The end of a temporary file's name. One that stays was being written when the program was killed.</summary>
    public const string Unfinished = ".new";

    /// <summary>The end of the name of a copy that is used when the file itself is damaged or gone.</summary>
    public const string Copy = ".last";

    /// <summary>A free name under which a damaged file is kept: "x.damaged", then "x.damaged2" and so on.</summary>
    public static string NameForDamaged(string path)
    {
        var name = $"{path}.damaged";
        for (var number = 2; Path.Exists(name); number++)
            name = $"{path}.damaged{number}";
        return name;
    }

    /// <param name="onlyForUser">Other users of the machine cannot read the file.</param>
    public static void Write(string path, ReadOnlySpan<byte> bytes, bool onlyForUser = false)
    {
        // Waiting for the disk is slow, and every start would save its unchanged settings and manifest ten times.
        if (!onlyForUser && Holds(path, bytes))
            return;
        if (Path.GetDirectoryName(path) is { Length: > 0 } folder)
            Directory.CreateDirectory(folder);
        var temporary = path + Unfinished;
        var options = new FileStreamOptions
        {
            Mode = FileMode.Create,
            Access = FileAccess.Write,
            Share = FileShare.None,
            BufferSize = 0,
        };
        if (onlyForUser && !OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        try
        {
            using (var file = new FileStream(temporary, options))
            {
                file.Write(bytes);
                file.Flush(flushToDisk: true);
            }
            File.Move(temporary, path, overwrite: true);
            FlushFolderOf(path);
        }
        catch (IOException)
        {
            // On a full disk the half that was written would take the last free space.
            File.Delete(temporary);
            throw;
        }
    }

    /// <summary>After a power cut, the folder would else still name the former file. Windows writes its folders down by itself.</summary>
    private static void FlushFolderOf(string path)
    {
        if (OperatingSystem.IsWindows())
            return;
        const int ReadOnly = 0;
        using var folder = new SafeFileHandle(
            Open(Path.GetDirectoryName(Path.GetFullPath(path))!, ReadOnly),
            ownsHandle: true
        );
        if (!folder.IsInvalid)
            RandomAccess.FlushToDisk(folder);
    }

    [LibraryImport("libc", EntryPoint = "open", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint Open(string path, int flags);

    private static bool Holds(string path, ReadOnlySpan<byte> bytes) =>
        new FileInfo(path) is { Exists: true } file
        && file.Length == bytes.Length
        && bytes.SequenceEqual(File.ReadAllBytes(path));
}
