namespace Kiv.Halvex.Network;

/// <summary>
/// KCP, the published protocol for reliable, ordered messages over datagrams. This is one end of one conversation, in
/// message mode. It has no socket, no clock and no lock: the owner supplies all three.
/// </summary>
/// <param name="clock">Milliseconds; may wrap around.</param>
public sealed partial class Kcp(uint conversation, Action<ReadOnlySpan<byte>> output, Func<uint> clock)
{
    public const int HeaderLength = 24;

    /// <summary>A message must fit into the smallest receive window.</summary>
    public const int MostFragments = 127;

    private const int SmallestReceiveWindow = 128;
    private const int LongestTimeout = 60_000;

    private readonly Queue<Segment> _sendQueue = [];
    private readonly List<Segment> _unacknowledged = [];
    private readonly Dictionary<uint, Segment> _outOfOrder = [];
    private readonly Queue<Segment> _receiveQueue = [];
    private readonly List<(uint Number, uint Timestamp)> _acks = [];
    private uint _nextToSend,
        _nextToReceive;
    private int _mtu = 1400,
        _interval = 100;
    private int _receiveWindow = SmallestReceiveWindow,
        _remoteWindow = SmallestReceiveWindow;
    private int _congestionWindow = 1,
        _threshold = 2,
        _increment;
    private int _smoothedRtt,
        _rttVariance,
        _timeout = 200,
        _shortestTimeout = 100;
    private int _fastResend;
    private bool _noDelay,
        _ignoresCongestion;

    private enum Command : byte
    {
        Push = 81,
        Ack = 82,
        AskWindow = 83,
        TellWindow = 84,
    }

    public int SendWindow { get; private set; } = 32;

    /// <summary>Milliseconds after which a segment is sent again, however often it was lost.</summary>
    public int LongestBackOff { get; init; } = LongestTimeout;

    /// <summary>Segments that are queued or not yet acknowledged.</summary>
    public int WaitSnd => _sendQueue.Count + _unacknowledged.Count;

    public int LongestMessage => MostFragments * SegmentLength;

    private int SegmentLength => _mtu - HeaderLength;

    /// <summary>The number of the first segment that the other side has not confirmed.</summary>
    public uint OldestUnacknowledged => _unacknowledged.Count > 0 ? _unacknowledged[0].Number : _nextToSend;

    public void SetMtu(int mtu)
    {
        _mtu = mtu;
        // Segments that were cut for a larger MTU may still be on their way.
        if (_datagram.Length < mtu)
            _datagram = new byte[mtu];
    }

    public void WndSize(int send, int receive)
    {
        SendWindow = send;
        _receiveWindow = Math.Max(receive, SmallestReceiveWindow);
    }

    /// <param name="fastResend">A segment is sent again after so many later ones were acknowledged; 0 for
    /// never.</param>
    public void NoDelay(bool noDelay, int interval, int fastResend, bool ignoreCongestion)
    {
        _noDelay = noDelay;
        _shortestTimeout = noDelay ? 30 : 100;
        _interval = Math.Clamp(interval, 10, 5000);
        _fastResend = fastResend;
        _ignoresCongestion = ignoreCongestion;
    }

    /// <summary>Queues a message of at most <see cref="LongestMessage"/> bytes.</summary>
    public void Send(ReadOnlySpan<byte> message)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(message.Length, LongestMessage);
        for (var following = (message.Length - 1) / SegmentLength; following >= 0; following--)
        {
            var length = Math.Min(message.Length, SegmentLength);
            _sendQueue.Enqueue(new(message[..length].ToArray(), (byte)following));
            message = message[length..];
        }
    }

    /// <summary>The length of the next complete message; -1 when there is none.</summary>
    public int PeekSize()
    {
        var length = 0;
        foreach (var segment in _receiveQueue)
        {
            length += segment.Data.Length;
            if (segment.Following == 0)
                return length;
        }
        return -1;
    }

    /// <summary>Takes the message that <see cref="PeekSize"/> has measured.</summary>
    public void Recv(Span<byte> target)
    {
        var wasFull = _receiveQueue.Count >= _receiveWindow;
        Segment segment;
        do
        {
            segment = _receiveQueue.Dequeue();
            segment.Data.CopyTo(target);
            target = target[segment.Data.Length..];
        } while (segment.Following > 0);
        MoveInOrder();
        _tellWindow |= wasFull && _receiveQueue.Count < _receiveWindow;
    }

    private void MoveInOrder()
    {
        while (_receiveQueue.Count < _receiveWindow && _outOfOrder.Remove(_nextToReceive, out var segment))
        {
            _receiveQueue.Enqueue(segment);
            _nextToReceive++;
        }
    }

    /// <summary>How far a time or a sequence number is ahead of another, across wrap-around.</summary>
    private static int Ahead(uint later, uint earlier) => unchecked((int)(later - earlier));

    private sealed class Segment(byte[] data, byte following)
    {
        public readonly byte[] Data = data;

        /// <summary>Fragments of the same message that come after this one.</summary>
        public readonly byte Following = following;
        public uint Number,
            ResendAt;
        public int Timeout,
            Transmissions,
            Skipped;
    }
}
