namespace Hexmarch.Tests;

using System.Buffers.Binary;
using System.Runtime.InteropServices;
using Hexmarch.Engine;

public sealed class FencePatchTests
{
    /// <summary>The loader turns a library's offsets into addresses only where it may write them.</summary>
    [Fact]
    public void ADriverWithReadOnlyTablesIsLeftAlone()
    {
        using var folder = new DataFolder();
        var driver = folder.At("libgallium-other.so");
        var library = File.ReadAllBytes(Path.Combine(RuntimeEnvironment.GetRuntimeDirectory(), "libSystem.Native.so"));
        MakeTablesReadOnly(library);
        File.WriteAllBytes(driver, library);
        NativeLibrary.Load(driver);
        // Reading an offset as an address would end the process.
        FencePatch.Apply();
    }

    /// <summary>In the list of segments, where a 64-bit ELF file has the table's flags.</summary>
    private static void MakeTablesReadOnly(Span<byte> library)
    {
        const int SegmentsOffset = 32;
        const int SegmentCount = 56;
        const int SegmentSize = 56;
        const int DynamicSegment = 2;
        const int ReadOnly = 4;
        var segments = library[(int)BinaryPrimitives.ReadInt64LittleEndian(library[SegmentsOffset..])..];
        for (var left = BinaryPrimitives.ReadInt16LittleEndian(library[SegmentCount..]); left > 0; left--)
        {
            if (BinaryPrimitives.ReadInt32LittleEndian(segments) == DynamicSegment)
                BinaryPrimitives.WriteInt32LittleEndian(segments[sizeof(int)..], ReadOnly);
            segments = segments[SegmentSize..];
        }
    }
}
