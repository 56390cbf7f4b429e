namespace Hexmarch.Servers;

using System.IO.Compression;
using System.Text;
using Snappier;

/// <summary>
/// One message of either socket protocol. The servers have their own code for frames and MessagePack, so that it and
/// the client's check each other. Only the enumerations of message codes are shared.
/// </summary>
public readonly record struct Frame(int Code, byte[] Body, bool IsCompressed = false)
{
    /// <summary>The longest body that is taken, before and after decompression.</summary>
    public const int Cap = 1 << 20;

    private const int MostDigits = 4;
    private const int CompressFrom = 1024;
    private const int LargestBlock = 65536;

    public Frame(int code, string text)
        : this(code, Encoding.UTF8.GetBytes(text)) { }

    public string Text => Encoding.UTF8.GetString(Body);

    /// <summary>Reads one frame; null at the end of the stream.</summary>
    /// <param name="hasBody">Whether the sender's frames of a code have a length and a body.</param>
    public static async ValueTask<Frame?> Read(Stream input, Func<int, bool> hasBody, int longestBody = Cap)
    {
        var one = new byte[1];
        if (await input.ReadAsync(one) == 0)
            return null;
        var header = one[0];
        if (!hasBody(header / 2))
            return new(header / 2, []);

        var length = 0;
        for (var digit = 0; digit < MostDigits; digit++)
        {
            await input.ReadExactlyAsync(one);
            length += (one[0] % 128) << (7 * digit);
            if (one[0] < 128)
                break;
        }
        if (length > longestBody || (input.CanSeek && length > input.Length - input.Position))
            throw new InvalidDataException($"a frame announces {length} bytes");
        var body = new byte[length];
        await input.ReadExactlyAsync(body);
        return new(header / 2, body, IsCompressed: header % 2 == 1);
    }

    /// <summary>Apart from reading, so that a damaged or huge body costs its frame and not the link.</summary>
    public Frame Expanded(int longest = Cap)
    {
        if (!IsCompressed && Body.Length > longest)
            throw new InvalidDataException($"a body has {Body.Length} bytes");
        return IsCompressed ? new(Code, Expand(Body, longest)) : this;
    }

    public byte[] ToBytes()
    {
        var compressed = Body.Length >= CompressFrom;
        var body = compressed ? Compress(Body) : Body;
        List<byte> head = [(byte)(Code * 2 + (compressed ? 1 : 0))];
        for (var rest = body.Length; rest > 0; rest /= 128)
            head.Add((byte)(rest < 128 ? rest : rest % 128 + 128));
        return [.. head, .. body];
    }

    private static byte[] Compress(byte[] plain)
    {
        using var packed = new MemoryStream();
        using (var compressor = new SnappyStream(packed, CompressionMode.Compress, leaveOpen: true))
            compressor.Write(plain);
        return packed.ToArray();
    }

    private static byte[] Expand(byte[] packed, int longest)
    {
        try
        {
            CheckBlocks(packed, longest);
            using var decompressor = new SnappyStream(new MemoryStream(packed), CompressionMode.Decompress);
            using var plain = new MemoryStream();
            decompressor.CopyTo(plain);
            return plain.ToArray();
        }
        catch (Exception error)
            when (error is ArgumentException or IndexOutOfRangeException or InvalidOperationException)
        {
            throw new InvalidDataException("a compressed body is damaged", error);
        }
    }

    /// <summary>The decompressor would allocate whatever size a block claims.</summary>
    private static void CheckBlocks(ReadOnlySpan<byte> stream, int longest)
    {
        for (var total = 0; !stream.IsEmpty; )
        {
            var chunk = stream.Slice(4, stream[1] + 256 * stream[2] + 65536 * stream[3]);
            var size = stream[0] == 0 ? Snappy.GetUncompressedLength(chunk[4..]) : chunk.Length;
            total += size;
            if (size is < 0 or > LargestBlock + 4 || total > longest)
                throw new InvalidDataException("a compressed body is too long");
            stream = stream[(4 + chunk.Length)..];
        }
    }
}
