namespace Game.ClientServer;

using System.Buffers.Binary;
using System.IO.Compression;
using System.Text;

/// <summary>Reads a zip archive by its local headers alone. It needs no central directory and checks no CRC.</summary>
public static class ManagedZip
{
    private const uint Signature = 0x04034B50;
    private const int HeaderSize = 30;
    private const int Stored = 0;
    private const int Deflate = 8;
    private const int LargestEntry = 64 << 20;

    /// <summary>The entries by name. Throws <see cref="InvalidDataException"/> for a damaged archive.</summary>
    public static Dictionary<string, byte[]> Read(byte[] zipBytes)
    {
        var entries = new Dictionary<string, byte[]>();
        ReadOnlySpan<byte> rest = zipBytes;
        while (BinaryPrimitives.TryReadUInt32LittleEndian(rest, out var signature) && signature == Signature)
        {
            var header = Take(ref rest, HeaderSize);
            var method = BinaryPrimitives.ReadUInt16LittleEndian(header[8..]);
            var packedSize = BinaryPrimitives.ReadUInt32LittleEndian(header[18..]);
            var size = BinaryPrimitives.ReadUInt32LittleEndian(header[22..]);
            var name = Encoding.UTF8.GetString(Take(ref rest, BinaryPrimitives.ReadUInt16LittleEndian(header[26..])));
            Take(ref rest, BinaryPrimitives.ReadUInt16LittleEndian(header[28..]));
            var packed = Take(ref rest, packedSize);
            var bytes = method switch
            {
                Stored => Take(ref packed, size).ToArray(),
                Deflate => Inflate(packed, size),
                _ => throw new NotSupportedException($"Unsupported zip method: {method}"),
            };
            if (name != "" && !name.EndsWith('/'))
                entries[name] = bytes;
        }
        return entries;
    }

    private static byte[] Inflate(ReadOnlySpan<byte> packed, uint size)
    {
        if (size > LargestEntry)
            throw new InvalidDataException("a zip entry is larger than any map");
        using var inflater = new DeflateStream(new MemoryStream(packed.ToArray()), CompressionMode.Decompress);
        var bytes = new byte[size];
        var count = inflater.ReadAtLeast(bytes, bytes.Length, throwOnEndOfStream: false);
        if (count < size || inflater.ReadByte() >= 0)
            throw new InvalidDataException("a zip entry has another size than it declares");
        return bytes;
    }

    private static ReadOnlySpan<byte> Take(ref ReadOnlySpan<byte> rest, uint count)
    {
        if (count > rest.Length)
            throw new InvalidDataException("the zip archive is cut off");
        var taken = rest[..(int)count];
        rest = rest[(int)count..];
        return taken;
    }
}
