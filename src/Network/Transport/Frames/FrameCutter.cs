namespace Kiv.Halvex.Network;

/// <summary>Pulls frames from one link, one at a time, and hands each to the link's owner.</summary>
internal sealed class FrameCutter
{
    private readonly ProtocolConn _conn;
    private readonly Action _finish;
    private byte[] _head = new byte[FrameFormat.headLength];
    private byte[] _digit = new byte[1];
    private MessageReader? _message;

    public FrameCutter(ProtocolConn conn)
    {
        _conn = conn;
        _finish = OnBody;
    }

    /// <summary>The longest body that is accepted.</summary>
    public required Func<int> Cap { get; init; }

    /// <summary>Whether frames of a code have a length and a body.</summary>
    public required Func<byte, bool> HasBody { get; init; }

    public required Action<MessageReader> Deliver { get; init; }

    /// <summary>The stream cannot be cut any further, or the handler threw: the owner drops the link.</summary>
    public required Action<Exception> Fail { get; init; }

    /// <summary>Told the size of each frame that has a body, without its length digits.</summary>
    public Action<long>? Received { get; init; }

    public void Attach() => _conn.Accept(ref _head, OnHeader);

    private void OnHeader()
    {
        var message = MessageReader.Get();
        message.conn = _conn;
        message.code = (byte)(_head[0] >> 1);
        _message = message;
        try
        {
            if (!HasBody(message.code))
            {
                message.Finish();
                Complete();
                return;
            }
            var length = ReadLength();
            Received?.Invoke(length + FrameFormat.headLength);
            if (length > 0)
            {
                _conn.Read(message.buffer, length, _finish);
                return;
            }
            LogTools.Error("[ SOCKET ] frame {0} announces an empty body and is dropped", [message.code]);
            message.Close();
        }
        catch (Exception error)
        {
            Fail(error);
        }
    }

    private int ReadLength()
    {
        var length = 0;
        var isComplete = false;
        for (var position = 0; !isComplete; position++)
        {
            _conn.Read(ref _digit, 1);
            isComplete = FrameFormat.AddDigit(ref length, position, _digit[0]);
        }
        var longest = Cap();
        return length <= longest
            ? length
            : throw new InvalidDataException($"a body of {length} bytes is longer than {longest}");
    }

    private void OnBody()
    {
        _message!.SetBody(compressed: (_head[0] & 1) != 0, Cap());
        Complete();
    }

    private void Complete()
    {
        var message = _message!;
        try
        {
            Deliver(message);
        }
        catch (Exception error)
        {
            Fail(error);
        }
        message.Close();
    }
}
