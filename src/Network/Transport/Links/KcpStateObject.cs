namespace Kiv.Halvex.Network;

using Kiv.Network;

/// <summary>
/// One KCP conversation seen as a stream of frames. Datagrams arrive on a socket thread and the pump updates it on the
/// main thread; one of them at a time delivers frames, and never under the lock.
/// </summary>
internal sealed class KcpStateObject
{
    private const int FirstBufferLength = 1056;
    private const int FastResend = 2;

    /// <summary>A match goes on so soon after a pulled cable is back.</summary>
    private const int LongestBackOff = 500;

    private readonly Lock _lock = new();
    private readonly NetworkStack _stack;
    private readonly Kcp _kcp;
    private readonly byte[] _head;
    private readonly Action _message;
    private byte[] _received = new byte[FirstBufferLength];
    private int _start,
        _end;
    private bool _isDelivering,
        _isInFrame,
        _isStopped;
    private (MemoryStream Buffer, int Missing, Action Finish)? _body;
    private ReadOnlyMemory<byte> _unsent;
    private Action? _sent;

    /// <summary>When the other side has last confirmed something, or was sent the first thing that it has yet to confirm.</summary>
    private long _confirmedAt;

    public KcpStateObject(uint conv, Action<ReadOnlySpan<byte>> output, byte[] head, Action message, NetworkStack stack)
    {
        _kcp = new(conv, output, () => unchecked((uint)stack.Now)) { LongestBackOff = LongestBackOff };
        _stack = stack;
        _head = head;
        _message = message;
        Tune(NetworkQuality.Good);
    }

    /// <summary>Since when the other side should have confirmed something; null when it has confirmed everything.</summary>
    public long? UnconfirmedSince
    {
        get
        {
            lock (_lock)
                return _kcp.WaitSnd > 0 ? _confirmedAt : null;
        }
    }

    public static uint GenerateConv() =>
        (uint)System.Security.Cryptography.RandomNumberGenerator.GetInt32(1, int.MaxValue);

    public void Tune(NetworkQuality quality)
    {
        var (interval, mtu, window) = quality switch
        {
            NetworkQuality.Excellent => (10, 1400, 512),
            NetworkQuality.Good => (20, 1200, 256),
            NetworkQuality.Fair => (30, 1000, 128),
            NetworkQuality.Poor => (50, 800, 64),
            NetworkQuality.Bad => (100, 600, 32),
            _ => default,
        };
        if (mtu == 0)
            return;
        lock (_lock)
        {
            _kcp.NoDelay(noDelay: true, interval, FastResend, ignoreCongestion: false);
            _kcp.SetMtu(mtu);
            _kcp.WndSize(window, window);
        }
    }

    /// <summary>False when the datagram is no part of this conversation.</summary>
    public bool Append(ReadOnlySpan<byte> datagram)
    {
        bool isValid;
        lock (_lock)
        {
            var oldest = _kcp.OldestUnacknowledged;
            isValid = _kcp.Input(datagram);
            if (_kcp.OldestUnacknowledged != oldest)
                _confirmedAt = _stack.Now;
            _kcp.Flush();
        }
        SendWhatFits();
        Deliver();
        return isValid;
    }

    public void Update()
    {
        lock (_lock)
            _kcp.Update();
        SendWhatFits();
    }

    /// <summary>
    /// Calls back when the whole frame is queued. While the send window is full, the frame waits for room.
    /// </summary>
    public void Send(ReadOnlyMemory<byte> frame, Action callback)
    {
        lock (_lock)
        {
            _unsent = frame;
            _sent = callback;
        }
        SendWhatFits();
    }

    public void Read(Span<byte> target)
    {
        lock (_lock)
        {
            // The length digits come in the same message as their header.
            if (_end - _start < target.Length)
                throw new InvalidDataException("a frame ends inside its length");
            Take(target.Length).CopyTo(target);
        }
    }

    public void Read(MemoryStream buffer, int length, Action finish)
    {
        lock (_lock)
            _body = (buffer, length, finish);
        Deliver();
    }

    public void Release()
    {
        lock (_lock)
        {
            _isInFrame = false;
            _body = null;
        }
        Deliver();
    }

    /// <summary>What still waits is sent once more: a goodbye would else stay behind when the line was busy.</summary>
    public void Stop()
    {
        lock (_lock)
        {
            if (_isStopped)
                return;
            _isStopped = true;
            _kcp.FlushAll();
        }
    }

    private void SendWhatFits()
    {
        Action? sent = null;
        lock (_lock)
        {
            if (_sent is null)
                return;
            // A frame that is too long for one message goes as several: the receiver joins them by the frame's length.
            while (!_unsent.IsEmpty && _kcp.WaitSnd < _kcp.SendWindow)
            {
                if (_kcp.WaitSnd == 0)
                    _confirmedAt = _stack.Now;
                var length = Math.Min(_unsent.Length, _kcp.LongestMessage);
                _kcp.Send(_unsent.Span[..length]);
                _unsent = _unsent[length..];
                _kcp.Flush();
            }
            if (_unsent.IsEmpty)
                (sent, _sent) = (_sent, null);
        }
        sent?.Invoke();
    }

    private void Deliver()
    {
        lock (_lock)
        {
            if (_isDelivering)
                return;
            _isDelivering = true;
        }
        while (NextCallback() is { } callback)
            callback();
    }

    private Action? NextCallback()
    {
        lock (_lock)
        {
            while (!_isStopped && (!_isInFrame || _body is not null) && (_start < _end || Pull()))
            {
                if (_body is not var (buffer, missing, finish))
                {
                    _isInFrame = true;
                    Take(_head.Length).CopyTo(_head);
                    return _message;
                }
                var length = Math.Min(missing, _end - _start);
                buffer.Write(Take(length));
                _body = length < missing ? (buffer, missing - length, finish) : null;
                if (_body is null)
                    return finish;
            }
            _isDelivering = false;
            return null;
        }
    }

    /// <summary>Refills the empty buffer with the next message that holds anything.</summary>
    private bool Pull()
    {
        while (_kcp.PeekSize() is >= 0 and var length)
        {
            if (_received.Length < length)
                _received = new byte[length];
            _kcp.Recv(_received);
            (_start, _end) = (0, length);
            if (length > 0)
                return true;
        }
        return false;
    }

    private ReadOnlySpan<byte> Take(int length)
    {
        _start += length;
        return _received.AsSpan(_start - length, length);
    }
}
