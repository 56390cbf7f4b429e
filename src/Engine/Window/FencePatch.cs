namespace Hexmarch.Engine;

using System.Runtime.InteropServices;
using Kiv;

/// <summary>
/// Keeps Mesa's software OpenGL from crashing the game. A drawn scene has a fence with a mutex in it. The last drawing
/// thread raises the fence's counter and then unlocks the mutex; the main thread reads only the counter and frees the
/// fence. When the drawing thread loses the processor in between, it writes into freed memory.
/// <para>The driver destroys the mutex right before it frees the fence. So its import of pthread_mutex_destroy is
/// redirected to pthread_mutex_lock, which waits until the drawing thread has left. On Linux a destroyed mutex holds
/// nothing that would have to be released.</para>
/// <para>The source of Mesa 22.3.6 and of 26.1.6 has the fault, in llvmpipe/lp_fence.c. This class can go when no player has a version
/// left whose lp_fence_signalled reads the counter without the mutex.</para>
/// </summary>
internal static unsafe class FencePatch
{
    /// <summary>"off" in this environment variable leaves the driver as it is.</summary>
    private const string Switch = "HEXMARCH_FENCE_PATCH";

    private const int StringTable = 5;
    private const int SymbolTable = 6;
    private const int PltRelocationsSize = 2;
    private const int PltRelocations = 23;

    /// <summary>Call it for each new context of software OpenGL: the driver may have been loaded anew.</summary>
    public static void Apply()
    {
        if (!OperatingSystem.IsLinux() || !Environment.Is64BitProcess)
            return;
        if (Environment.GetEnvironmentVariable(Switch) == "off")
            return;
        var imports = FindImports();
        if (imports.Count == 0)
            PlatformLog.Warning("software OpenGL: found nothing to patch, so long battles may crash");
        if (!NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "pthread_mutex_lock", out var mutexLock))
            return;
        foreach (var (driver, import) in imports)
        {
            if (*(nint*)import != mutexLock && Write(import, mutexLock))
                LogTools.Info($"software OpenGL: patched {driver}, which would crash long battles");
        }
    }

    /// <summary>The pointers through which the loaded drivers call pthread_mutex_destroy.</summary>
    internal static List<(string Driver, nint Import)> FindImports()
    {
        var imports = new List<(string, nint)>();
        if (!NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "_r_debug", out var loader))
            return imports;
        for (var library = ((LoaderState*)loader)->Libraries; library is not null; library = library->Next)
        {
            var name = Path.GetFileName(Marshal.PtrToStringUTF8(library->Name)) ?? "";
            var isMesa = name == "swrast_dri.so" || name.StartsWith("libgallium", StringComparison.Ordinal);
            if (isMesa && FindImport(library, "pthread_mutex_destroy"u8) is var import and not 0)
                imports.Add((name, import));
        }
        return imports;
    }

    /// <summary>The address of the pointer through which the library calls the function; 0 when it has none.</summary>
    private static nint FindImport(Library* library, ReadOnlySpan<byte> function)
    {
        var names = (byte*)library->Find(StringTable);
        var symbols = (Symbol*)library->Find(SymbolTable);
        var relocations = (Relocation*)library->Find(PltRelocations);
        if (names is null || symbols is null || relocations is null)
            return 0;
        // The loader leaves the file's offsets in a read-only table, which some linkers make.
        if ((nint)names < library->Base)
            return 0;
        var count = library->Find(PltRelocationsSize) / sizeof(Relocation);
        for (var index = 0; index < count; index++)
        {
            var name = names + symbols[relocations[index].Symbol].Name;
            if (MemoryMarshal.CreateReadOnlySpanFromNullTerminated(name).SequenceEqual(function))
                return library->Base + relocations[index].Offset;
        }
        return 0;
    }

    /// <summary>Through the file of the process's memory, which also reaches a page that is read-only.</summary>
    private static bool Write(nint address, nint value)
    {
        try
        {
            using var memory = File.OpenHandle("/proc/self/mem", access: FileAccess.Write);
            RandomAccess.Write(memory, new ReadOnlySpan<byte>(&value, sizeof(nint)), address);
            return true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Warning($"the OpenGL driver stays as it is, and may crash: {error.Message}");
            return false;
        }
    }

    // The loader's structures, as link.h and elf.h declare them for 64 bits.
#pragma warning disable CS0649 // The loader fills them.

    private struct LoaderState
    {
        public int Version;
        public Library* Libraries;
    }

    private struct Library
    {
        public nint Base;
        public nint Name;
        public Entry* Entries;
        public Library* Next;

        /// <summary>glibc has made addresses of the offsets that the file holds, where it could write them.</summary>
        public readonly nint Find(int tag)
        {
            for (var entry = Entries; entry->Tag != 0; entry++)
            {
                if (entry->Tag == tag)
                    return entry->Value;
            }
            return 0;
        }
    }

    private struct Entry
    {
        public nint Tag;
        public nint Value;
    }

    private struct Symbol
    {
        public uint Name;
        public uint Kind;
        public long Value;
        public long Size;
    }

    private struct Relocation
    {
        public nint Offset;
        public uint Type;
        public uint Symbol;
        public long Addend;
    }
}
