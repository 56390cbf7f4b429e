namespace Hexmarch.Engine.Painting;

using System.Buffers.Binary;

/// <summary>
/// Leaves of a PNG only what its pixels need. The decoder unpacks and keeps everything else too, and a stranger can pack
/// gigabytes of text into a small file.
/// </summary>
internal static class PictureFile
{
    private const int PngStart = 8;

    /// <summary>Length, name and checksum.</summary>
    private const int AroundChunk = 12;

    /// <summary>Null for a Windows icon, which may hold a PNG many times.</summary>
    public static byte[]? Plain(byte[] file) =>
        file switch
        {
            [0x89, (byte)'P', (byte)'N', (byte)'G', ..] => WithoutExtras(file),
            [0, 0, 1 or 2, 0, ..] => null,
            _ => file,
        };

    private static byte[] WithoutExtras(byte[] png)
    {
        var kept = new MemoryStream(png.Length);
        kept.Write(png, 0, Math.Min(PngStart, png.Length));
        for (var at = PngStart; at + AroundChunk <= png.Length; )
        {
            var length = AroundChunk + (long)BinaryPrimitives.ReadUInt32BigEndian(png.AsSpan(at));
            // The last chunk of a damaged file may be cut off.
            var chunk = png.AsSpan(at, (int)Math.Min(length, png.Length - at));
            if (HoldsPixels(chunk.Slice(4, 4)))
                kept.Write(chunk);
            at += chunk.Length;
        }
        return kept.ToArray();
    }

    private static bool HoldsPixels(ReadOnlySpan<byte> name) =>
        name.SequenceEqual("IHDR"u8)
        || name.SequenceEqual("PLTE"u8)
        || name.SequenceEqual("tRNS"u8)
        || name.SequenceEqual("IDAT"u8)
        || name.SequenceEqual("IEND"u8);
}
