namespace Hexmarch.Tests;

using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Hexmarch.Engine;

public sealed class FencePatchTests
{
    [Fact]
    public void ADriverLocksTheMutexThatItWouldDestroy()
    {
        Load("libgallium-crashing.so", library => { });

        FencePatch.Apply();

        var import = FencePatch.FindImports().Single(import => import.Driver == "libgallium-crashing.so").Import;
        var mutexLock = NativeLibrary.GetExport(NativeLibrary.GetMainProgramHandle(), "pthread_mutex_lock");
        Assert.Equal(mutexLock, Marshal.ReadIntPtr(import));
    }

    /// <summary>The loader turns a library's offsets into addresses only where it may write them.</summary>
    [Fact]
    public void ADriverWithReadOnlyTablesIsLeftAlone()
    {
        Load("libgallium-other.so", MakeTablesReadOnly);
        // Reading an offset as an address would end the process.
        FencePatch.Apply();
        Assert.DoesNotContain(FencePatch.FindImports(), import => import.Driver == "libgallium-other.so");
    }

    /// <summary>Any library that destroys mutexes, under the name of a driver.</summary>
    private static void Load(string name, Action<byte[]> change)
    {
        using var folder = new DataFolder();
        var library = File.ReadAllBytes(Path.Combine(RuntimeEnvironment.GetRuntimeDirectory(), "libSystem.Native.so"));
        change(library);
        File.WriteAllBytes(folder.At(name), library);
        NativeLibrary.Load(folder.At(name));
    }

    /// <summary>In the list of segments, where a 64-bit ELF file has the table's flags.</summary>
    private static void MakeTablesReadOnly(byte[] library)
    {
        const int SegmentsOffset = 32;
        const int SegmentCount = 56;
        const int SegmentSize = 56;
        const int DynamicSegment = 2;
        const int ReadOnly = 4;
        var segments = library.AsSpan((int)BinaryPrimitives.ReadInt64LittleEndian(library.AsSpan(SegmentsOffset)));
        for (var left = BinaryPrimitives.ReadInt16LittleEndian(library.AsSpan(SegmentCount)); left > 0; left--)
        {
            if (BinaryPrimitives.ReadInt32LittleEndian(segments) == DynamicSegment)
                BinaryPrimitives.WriteInt32LittleEndian(segments[sizeof(int)..], ReadOnly);
            segments = segments[SegmentSize..];
        }
    }
}
