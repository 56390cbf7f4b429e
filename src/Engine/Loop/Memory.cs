namespace Hexmarch.Engine;

using System.Runtime.InteropServices;

internal static class Memory
{
    /// <summary>Returns all garbage to the system. It stops the program for a moment, so it belongs between two scenes.</summary>
    public static unsafe void GiveBack()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        // The C library of Linux keeps what Skia and the graphics driver have freed, until it is asked.
        if (NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), "malloc_trim", out var trim))
            ((delegate* unmanaged<nuint, int>)trim)(0);
    }
}
