namespace Hexmarch.Engine;

using System.Runtime.InteropServices;

internal static class Memory
{
    /// <summary>
    /// Runs a full collection and returns the freed memory to the system. It stalls the program, so call it between
    /// scenes.
    /// </summary>
    public static unsafe void GiveBack()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        // On Linux, malloc keeps what Skia and the graphics driver have freed until it is told to trim.
        if (NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "malloc_trim", out var trim))
            ((delegate* unmanaged<nuint, int>)trim)(0);
    }
}
