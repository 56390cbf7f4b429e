#pragma warning disable RS0030 // What nobody else may call
namespace Hexmarch;

using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

/// <summary>
/// Atomic file writes: the content goes to a temporary file that then replaces the target, so that a reader finds
/// either the old or the new content, also after a crash. Whatever moves, replaces or deletes a file does it here: Windows
/// refuses as long as another program has the file open, and virus scanners open whatever is new.
/// </summary>
public static partial class SafeFile
{
    /// <summary>The end of a temporary file's name. One that stays was being written when the program was killed.</summary>
    public const string Unfinished = ".new";

    /// <summary>The end of the name of a copy that is used when the file itself is damaged or gone.</summary>
    public const string Copy = ".last";

    /// <summary>
    /// Waits before the next try, in milliseconds. A scanner mostly needs the first one or two. No frame is to wait much longer for a save, but
    /// whoever reads a file can mostly not go on without it.
    /// </summary>
    private static readonly int[] ShortPauses = [10, 20],
        Pauses = [.. ShortPauses, 40, 80, 160],
        ReadPauses = [.. Pauses, 320, 640];

    /// <summary>The files that stayed in use, with short pauses from then on: a battle saves several times a second.</summary>
    private static readonly ConcurrentDictionary<string, bool> InUse = new();

    /// <summary>In place of it, a test lets the other program close the file.</summary>
    public static Action<int> Pause { get; set; } = Thread.Sleep;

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
            Move(temporary, path);
            FlushFolderOf(path);
        }
        catch (IOException)
        {
            // On a full disk the half that was written would take the last free space.
            Delete(temporary);
            throw;
        }
    }

    /// <summary>Replaces the target. Throws a <see cref="FileInUseException"/> when one of the two stays in use.</summary>
    public static void Move(string path, string target) =>
        Retry(target, Pauses, () => File.Move(path, target, overwrite: true));

    /// <summary>Deletes the file if there is one. What stays in use stays there, with a line in the log: no caller has to stop for it.</summary>
    /// <param name="mayWait">False where many wait for this thread, and the next call finds the file again.</param>
    public static void Delete(string path, bool mayWait = true)
    {
        try
        {
            if (mayWait)
                Retry(path, Pauses, () => File.Delete(path));
            else
                File.Delete(path);
        }
        catch (DirectoryNotFoundException) { }
        catch (Exception error) when (IsRefusal(error))
        {
            PlatformLog.Warning($"{path} could not be deleted: {error.Message}");
        }
    }

    /// <summary>
    /// Keeps a damaged file, or a folder that stands in its place, under a free name, and gives that. One that stays in use
    /// is copied.
    /// </summary>
    public static string SetAside(string path)
    {
        var name = NameForDamaged(path);
        try
        {
            Retry(path, Pauses, () => Directory.Move(path, name));
        }
        catch (Exception error) when (IsRefusal(error) && File.Exists(path))
        {
            File.Copy(path, name);
        }
        return name;
    }

    /// <summary>
    /// Opens a file that keeps other programs from using its folder too, until this one ends. Throws when one has it already.
    /// </summary>
    public static FileStream Lock(string path)
    {
        // Where nobody may read it, Windows refuses to copy the folder.
        var share = OperatingSystem.IsWindows() ? FileShare.Read : FileShare.None;
        return new(path, FileMode.OpenOrCreate, FileAccess.ReadWrite, share);
    }

    /// <summary>Reads a file. Throws when there is none, and a <see cref="FileInUseException"/> when another program keeps it for itself.</summary>
    public static byte[] Read(string path)
    {
        var bytes = Array.Empty<byte>();
        Retry(path, ReadPauses, () => bytes = File.ReadAllBytes(path));
        return bytes;
    }

    private static void Retry(string path, int[] pauses, Action step)
    {
        if (InUse.ContainsKey(path))
            pauses = ShortPauses;
        for (var tries = 0; ; tries++)
        {
            try
            {
                step();
                InUse.TryRemove(path, out _);
                return;
            }
            catch (Exception error) when (IsRefusal(error))
            {
                if (tries == pauses.Length)
                {
                    InUse[path] = true;
                    throw new FileInUseException(path, error);
                }
                Pause(pauses[tries]);
            }
        }
    }

    private static bool IsRefusal(Exception error) =>
        error
            is (IOException or UnauthorizedAccessException)
                and not (FileNotFoundException or DirectoryNotFoundException);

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

    private static bool Holds(string path, ReadOnlySpan<byte> bytes)
    {
        try
        {
            return new FileInfo(path) is { Exists: true } file
                && file.Length == bytes.Length
                && bytes.SequenceEqual(File.ReadAllBytes(path));
        }
        catch (Exception error) when (IsRefusal(error))
        {
            return false;
        }
    }
}
