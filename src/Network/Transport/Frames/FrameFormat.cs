namespace Kiv.Halvex.Network;

using System.Buffers.Binary;
using System.IO.Compression;
using Snappier;

/// <summary>
/// A frame is a header byte (code times two, plus one when compressed), the body's length in base 128 with the lowest
/// digit first, and the body. A frame without a body is the header alone; the code tells the receiver which kind it is.
/// </summary>
public static class FrameFormat
{
    public const int headLength = 1;
    public const int maxLengthBytes = 5;

    /// <summary>What four length digits can announce.</summary>
    public const int LongestBody = (1 << 28) - 1;

    /// <summary>The most that a client takes from its server in one frame, before and after decompression.</summary>
    public const int ClientCap = 16 << 20;

    /// <summary>The same for the listening side, which any device on the local network can reach.</summary>
    public const int ListenerCap = 1 << 20;

    /// <summary>
    /// The same for a device that shares no room with this one. The longest that it has to say is the announcement of a room, and for
    /// megabytes a battle would stop for the garbage collector again and again.
    /// </summary>
    public const int StrangerCap = 80 << 10;

    /// <summary>A pooled buffer that has grown beyond this is not kept.</summary>
    internal const int LargestPooled = 128 << 10;

    private const int SnappyHeader = 4,
        SnappyChecksum = 4,
        LargestSnappyBlock = 65536;
    private const byte CompressedChunk = 0,
        PlainChunk = 1;

    /// <summary>The code of a service's message on the centre and the local network.</summary>
    public static byte ServiceCode(byte service, byte type) => (byte)((service << 4) | (type & 15));

    /// <summary>Returns the number of digits; 0 for an empty body.</summary>
    public static int WriteLength(Span<byte> digits, int length)
    {
        var count = 0;
        for (; length > 0; length >>= 7)
            digits[count++] = (byte)(length < 128 ? length : (length & 0x7F) | 0x80);
        return count;
    }

    /// <summary>Adds one digit to a length; true when it was the last one.</summary>
    internal static bool AddDigit(ref int length, int position, byte digit)
    {
        length |= (digit & 0x7F) << (7 * position);
        return digit < 0x80 || position == maxLengthBytes - headLength - 1;
    }

    internal static void Compress(Stream target, Action<Stream> writeBody)
    {
        using var compressor = new SnappyStream(target, CompressionMode.Compress, leaveOpen: true);
        writeBody(compressor);
    }

    internal static MemoryStream Decompress(ArraySegment<byte> packed, int cap)
    {
        var plain = new MemoryStream(ExpandedLength(packed, cap));
        using var source = new MemoryStream(packed.Array!, packed.Offset, packed.Count);
        using var decompressor = new SnappyStream(source, CompressionMode.Decompress);
        try
        {
            decompressor.CopyTo(plain);
        }
        catch (Exception error)
            when (error is InvalidOperationException or ArgumentException or IndexOutOfRangeException)
        {
            throw new InvalidDataException("a compressed block is damaged", error);
        }
        plain.Position = 0;
        return plain;
    }

    // The decompressor allocates whatever a block announces, so the announcements are added up before it sees them.
    private static int ExpandedLength(ReadOnlySpan<byte> packed, int cap)
    {
        var total = 0;
        while (!packed.IsEmpty)
        {
            var length =
                packed.Length < SnappyHeader
                    ? int.MaxValue
                    : (int)(BinaryPrimitives.ReadUInt32LittleEndian(packed) >> 8);
            if (length > packed.Length - SnappyHeader)
                throw new InvalidDataException("a compressed chunk is cut off");
            if (packed[0] is CompressedChunk or PlainChunk)
                total += BlockLength(packed[0], packed.Slice(SnappyHeader, length));
            if (total > cap)
                throw new InvalidDataException($"the body expands to more than {cap} bytes");
            packed = packed[(SnappyHeader + length)..];
        }
        return total;
    }

    private static int BlockLength(byte kind, ReadOnlySpan<byte> chunk)
    {
        if (chunk.Length <= SnappyChecksum)
            throw new InvalidDataException("a compressed chunk is empty");
        var block = chunk[SnappyChecksum..];
        var length = kind == PlainChunk ? block.Length : Snappy.GetUncompressedLength(block);
        if (length is <= 0 or > LargestSnappyBlock)
            throw new InvalidDataException($"a compressed block announces {length} bytes");
        return length;
    }
}
