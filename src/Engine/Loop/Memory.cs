namespace Hexmarch.Engine;

using System.Runtime.InteropServices;

internal static class Memory
{
    /// <summary>
    /// Runs a full collection and returns the freed memory to the system. It stalls the program, so call it between
    /// scenes.
    /// </summary>
    public static void CompactHeap()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        TrimNativeHeap();
    }

    /// <summary>glibc keeps the memory that Skia and the graphics driver have freed, until it is trimmed.</summary>
    public static unsafe void TrimNativeHeap()
    {
        if (NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "malloc_trim", out var trim))
            ((delegate* unmanaged<nuint, int>)trim)(0);
    }
}
