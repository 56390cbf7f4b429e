namespace Hexmarch;

using System.Buffers.Binary;
using K4os.Compression.LZ4;
using MessagePack;

/// <summary>
/// The storage format of MessagePack documents in maps and records: short ones uncompressed, longer ones as an LZ4
/// block after a fixed header (extension 99 with a four-byte length, then the uncompressed size as a 32-bit integer).
/// </summary>
public static class PackedBytes
{
    private const int MinCompressedLength = 64;
    private const int HeaderLength = 11;
    private const sbyte Compressed = 99;

    /// <summary>Far above any real document; it keeps a damaged size field from exhausting memory.</summary>
    private const int MaxSize = 512 << 20;

    /// <summary>A value as a packed document.</summary>
    public static byte[] Write<T>(T value) => Pack(MessagePackSerializer.Serialize(value));

    public static T Read<T>(byte[] packed) => MessagePackSerializer.Deserialize<T>(Unpack(packed));

    public static byte[] Pack(ReadOnlySpan<byte> document)
    {
        if (document.Length < MinCompressedLength)
            return document.ToArray();
        var packed = new byte[HeaderLength + LZ4Codec.MaximumOutputSize(document.Length)];
        var length = LZ4Codec.Encode(document, packed.AsSpan(HeaderLength));
        packed[0] = MessagePackCode.Ext32;
        BinaryPrimitives.WriteInt32BigEndian(packed.AsSpan(1), length + 5);
        packed[5] = unchecked((byte)Compressed);
        packed[6] = MessagePackCode.Int32;
        BinaryPrimitives.WriteInt32BigEndian(packed.AsSpan(7), document.Length);
        return packed.AsSpan(0, HeaderLength + length).ToArray();
    }

    /// <summary>
    /// Throws <see cref="InvalidDataException"/> for damaged bytes and for a document above the size limit.
    /// </summary>
    public static byte[] Unpack(byte[] packed, int largest = MaxSize)
    {
        try
        {
            var reader = new MessagePackReader(packed);
            if (packed.Length == 0 || reader.NextMessagePackType != MessagePackType.Extension)
                return packed;
            var header = reader.ReadExtensionFormatHeader();
            if (header.TypeCode != Compressed)
                return packed;
            var size = reader.ReadInt32();
            var block = packed.AsSpan((int)reader.Consumed);
            // An LZ4 block grows at most 255 times.
            if (size < 0 || size > largest || size > (long)block.Length * 255 + 64)
                throw new InvalidDataException("the packed size is impossible");
            var document = new byte[size];
            if (LZ4Codec.Decode(block, document) != size)
                throw new InvalidDataException("the packed block is damaged");
            return document;
        }
        catch (Exception e) when (e is MessagePackSerializationException or EndOfStreamException or OverflowException)
        {
            throw new InvalidDataException("the packed document is damaged", e);
        }
    }
}
