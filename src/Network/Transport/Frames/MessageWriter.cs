namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;

/// <summary>
/// One outgoing message. The sender fills it and hands it to a connection, which returns it to the pool.
/// </summary>
public sealed class MessageWriter
{
    private static readonly ConcurrentQueue<MessageWriter> Pool = [];

    private readonly MemoryStream _buffer = new();

    public byte code;
    public bool compress;

    /// <summary>Writes the body, once, on the thread that builds the frame. Null for a frame without a body.</summary>
    public Action<Stream>? handler;

    public static MessageWriter Get() => Pool.TryDequeue(out var idle) ? idle : new();

    public static MessageWriter Get(byte code, bool compress, DataPacket? body) =>
        Get(code, compress, body is null ? null : body.Packet);

    public static MessageWriter Get(byte code, bool compress, byte[]? body) =>
        Get(code, compress, body is null or [] ? null : Writing(body));

    /// <summary>
    /// Builds the frame. The bytes are valid until <see cref="Close"/>. False when the body is too long.
    /// </summary>
    public bool TryBuild(out byte[] frame, out int length)
    {
        // The body is written behind room for the longest header, and moved up once its length is known.
        _buffer.SetLength(FrameFormat.maxLengthBytes);
        _buffer.Position = FrameFormat.maxLengthBytes;
        if (handler is not null && compress)
            FrameFormat.Compress(_buffer, handler);
        else
            handler?.Invoke(_buffer);

        frame = _buffer.GetBuffer();
        length = 0;
        var bodyLength = (int)_buffer.Length - FrameFormat.maxLengthBytes;
        if (bodyLength > FrameFormat.LongestBody)
        {
            LogTools.Error("[ SOCKET ] max length fail");
            return false;
        }
        frame[0] = (byte)((code << 1) | (compress ? 1 : 0));
        var bodyStart =
            FrameFormat.headLength + FrameFormat.WriteLength(frame.AsSpan(FrameFormat.headLength), bodyLength);
        frame.AsSpan(FrameFormat.maxLengthBytes, bodyLength).CopyTo(frame.AsSpan(bodyStart));
        length = bodyStart + bodyLength;
        return true;
    }

    public void Close()
    {
        handler = null;
        if (_buffer.Capacity <= FrameFormat.LargestPooled)
            Pool.Enqueue(this);
    }

    private static MessageWriter Get(byte code, bool compress, Action<Stream>? handler)
    {
        var writer = Get();
        writer.code = code;
        writer.compress = compress;
        writer.handler = handler;
        return writer;
    }

    private static Action<Stream> Writing(byte[] body) => stream => stream.Write(body);
}
