namespace Kiv.Halvex.Network;

using System.Buffers.Binary;
using System.Collections.Concurrent;
using System.Text;

public enum ReadState
{
    None,
    Get,
    Read,
}

/// <summary>
/// One received message. Its body can be read once, and only until the handler returns: then the reader is reused.
/// Every read gives null when there is no body or it has been read.
/// </summary>
public sealed class MessageReader
{
    private static readonly ConcurrentQueue<MessageReader> Pool = [];

    private MemoryStream? _readStream;
    private bool _compressed,
        _isOpen;
    private int _cap;

    internal readonly MemoryStream buffer = new();

    public byte code;

    /// <summary>The link that the frame came on.</summary>
    public ProtocolConn? conn;

    public ReadState read { get; private set; }

    /// <summary>The frame came as a single datagram, outside the stream of its link.</summary>
    public bool IsDatagram { get; private set; }

    public static MessageReader Get()
    {
        var reader = Pool.TryDequeue(out var idle) ? idle : new();
        reader._isOpen = true;
        reader.buffer.SetLength(0);
        return reader;
    }

    /// <summary>Null for an empty datagram. One that is shorter than it announces has its code and no body.</summary>
    public static MessageReader? FromDatagram(ProtocolConn? sender, ReadOnlySpan<byte> datagram)
    {
        if (datagram.IsEmpty)
            return null;
        var reader = Get();
        reader.conn = sender;
        reader.code = (byte)(datagram[0] >> 1);
        reader.IsDatagram = true;

        var rest = datagram[FrameFormat.headLength..];
        var length = 0;
        var digits = 0;
        var isComplete = false;
        for (; !isComplete && digits < rest.Length; digits++)
            isComplete = FrameFormat.AddDigit(ref length, digits, rest[digits]);
        if (length > 0 && length <= rest.Length - digits)
        {
            reader.buffer.Write(rest.Slice(digits, length));
            reader.SetBody(compressed: false, length);
        }
        return reader;
    }

    public void Finish() => read = ReadState.Read;

    /// <summary>The body as a stream, for handlers that read it in several steps.</summary>
    public Stream? Reader()
    {
        if (read == ReadState.Read)
            return null;
        read = ReadState.Get;
        if (_compressed)
        {
            _compressed = false;
            _readStream = null;
            _readStream = FrameFormat.Decompress(new(buffer.GetBuffer(), 0, (int)buffer.Length), _cap);
        }
        return _readStream;
    }

    public string? ReadString() => Consume() is { } body ? Encoding.UTF8.GetString(body.Span) : null;

    public byte[]? ReadBytes() => Consume()?.ToArray();

    public object?[]? ReadObject() => Read<object?[]>();

    /// <summary>The body as one MessagePack record.</summary>
    public T? Read<T>()
        where T : class => Consume() is { IsEmpty: false } body ? Wire.Decode<T>(body) : null;

    /// <summary>The clock in a ping or a pong; null when the body is too short.</summary>
    public long? ReadClock() =>
        Consume() is { Length: >= sizeof(long) } body ? BinaryPrimitives.ReadInt64LittleEndian(body.Span) : null;

    public long RequireClock() => ReadClock() ?? throw new InvalidDataException("a pong without a clock");

    /// <summary>Ends the message, whether it was read or not, and lets its link receive the next one.</summary>
    public void Close()
    {
        if (!_isOpen)
            return;
        var link = IsDatagram ? null : conn;
        _isOpen = false;
        _compressed = false;
        _readStream = null;
        conn = null;
        read = ReadState.None;
        IsDatagram = false;
        if (buffer.Capacity <= FrameFormat.LargestPooled)
            Pool.Enqueue(this);
        link?.Release();
    }

    /// <summary>A longer body is refused; a packed one before it is unpacked.</summary>
    internal void Limit(int bytes)
    {
        if (buffer.Length > bytes)
            throw new InvalidDataException($"the body has more than {bytes} bytes");
        _cap = Math.Min(_cap, bytes);
    }

    /// <summary>The buffer now holds the body.</summary>
    internal void SetBody(bool compressed, int cap)
    {
        buffer.Position = 0;
        _readStream = buffer;
        _compressed = compressed;
        _cap = cap;
    }

    private ReadOnlyMemory<byte>? Consume()
    {
        if (Reader() is not MemoryStream body)
            return null;
        Finish();
        return body.GetBuffer().AsMemory((int)body.Position, (int)(body.Length - body.Position));
    }
}
