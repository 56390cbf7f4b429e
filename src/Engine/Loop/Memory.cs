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
        if (TryFind("malloc_trim", out var trim))
            ((delegate* unmanaged<nuint, int>)trim)(0);
    }

    /// <summary>
    /// Has glibc return blocks of 1 MB and more, such as software GL's textures, as soon as they are freed. By default it
    /// comes to keep them, and what stays for long is then scattered among them.
    /// </summary>
    public static unsafe void ReturnLargeBlocks()
    {
        const int TrimThreshold = -1;
        const int MapThreshold = -3;
        if (!TryFind("mallopt", out var address))
            return;
        var setOption = (delegate* unmanaged<int, int, int>)address;
        setOption(MapThreshold, 1 << 20);
        setOption(TrimThreshold, 16 << 20);
    }

    private static bool TryFind(string function, out nint address) =>
        NativeLibrary.TryGetExport(NativeLibrary.GetMainProgramHandle(), function, out address);
}
