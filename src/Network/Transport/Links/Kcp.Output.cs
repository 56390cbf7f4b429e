/*
 * Sends the outgoing half of a KCP conversation. Update calls Flush once an interval, and Flush
 * writes acknowledgements, window messages, then new and overdue data, all through Put. Put packs
 * segments into the shared _datagram and hands it to the output when the next one would exceed the
 * MTU; the end of Flush sends the rest. Transmit also narrows the congestion window after losses,
 * while the receiving half widens it.
 */
namespace Kiv.Halvex.Network;

using static System.Buffers.Binary.BinaryPrimitives;

public sealed partial class Kcp
{
    private const int FirstProbeWait = 7_000,
        LongestProbeWait = 120_000;
    /// <summary>
    /// Compared with all transmissions of a segment, timeouts and the first one included. Beyond it
    /// only the timeout sends the segment again.
    /// </summary>
    private const int MostFastResends = 5;

    private byte[] _datagram = new byte[1400];
    private int _filled;
    /// <summary>
    /// Null until the first Update, which therefore flushes at once.
    /// </summary>
    private uint? _nextFlush;
    private uint _nextProbe;
    private int _probeWait;
    private bool _tellWindow;

    /// <summary>Flushes once an interval. Between two flushes it costs one read of the clock.</summary>
    public void Update()
    {
        var now = clock();
        if (_nextFlush is { } due && Ahead(now, due) < 0)
            return;
        // Counted from now and not from the due time, so a long pause is followed by one flush
        // instead of a burst.
        _nextFlush = now + (uint)_interval;
        Flush();
    }

    /// <summary>Sends acknowledgements, what the windows allow of the queue, and whatever is due again.</summary>
    public void Flush()
    {
        var now = clock();
        foreach (var (number, timestamp) in _acks)
            Put(Command.Ack, number, timestamp);
        _acks.Clear();
        ProbeWindow(now);

        var window = Math.Min(SendWindow, _remoteWindow);
        if (!_ignoresCongestion)
            window = Math.Min(window, _congestionWindow);
        // The distance counts from the oldest unconfirmed number, including later ones already
        // confirmed: with 10 oldest, 14 next and a window of 5, one more segment may leave. A
        // window of 0 holds back new segments but not repeats.
        while (Ahead(_nextToSend, OldestUnacknowledged) < window && _sendQueue.TryDequeue(out var segment))
        {
            segment.Number = _nextToSend++;
            _unacknowledged.Add(segment);
        }
        Transmit(now, window);
        SendDatagram();
    }

    /// <summary>Flushes without regard to congestion, before the conversation ends.</summary>
    public void FlushAll()
    {
        _ignoresCongestion = true;
        Flush();
    }

    /// <summary>
    /// A receiver whose window was full says so when it has room again. That may get lost, so the sender asks.
    /// </summary>
    private void ProbeWindow(uint now)
    {
        if (_tellWindow)
            Put(Command.TellWindow, 0, 0);
        _tellWindow = false;
        if (_remoteWindow > 0)
        {
            _probeWait = 0;
            return;
        }
        if (_probeWait > 0 && Ahead(now, _nextProbe) < 0)
            return;
        if (_probeWait > 0)
            Put(Command.AskWindow, 0, 0);
        // The first flush that finds the window closed only starts the wait, at 7000. Each
        // question after that lengthens it by half, to 10500, 15750 and so on up to 120000.
        _probeWait = Math.Clamp(_probeWait + _probeWait / 2, FirstProbeWait, LongestProbeWait);
        _nextProbe = now + (uint)_probeWait;
    }

    private void Transmit(uint now, int window)
    {
        var anyTimedOut = false;
        var anySkipped = false;
        foreach (var segment in _unacknowledged)
        {
            if (segment.Transmissions == 0)
            {
                segment.Timeout = _timeout;
            }
            else if (Ahead(now, segment.ResendAt) >= 0)
            {
                // From 200, repeated timeouts give 300 and 450 without delay, otherwise at least
                // 400 and 800, until the cap below applies.
                var backOff = _noDelay ? segment.Timeout / 2 : Math.Max(segment.Timeout, _timeout);
                segment.Timeout = Math.Min(segment.Timeout + backOff, Math.Max(LongestBackOff, _timeout));
                anyTimedOut = true;
            }
            else if (_fastResend > 0 && segment.Skipped >= _fastResend && segment.Transmissions <= MostFastResends)
            {
                anySkipped = true;
            }
            else
            {
                continue;
            }

            segment.Transmissions++;
            segment.Skipped = 0;
            segment.ResendAt = now + (uint)segment.Timeout;
            // Each transmission carries the current time, which the other side echoes, so a round
            // trip is measured from the copy that was acknowledged.
            Put(Command.Push, segment.Number, now, segment);
        }

        if (anyTimedOut)
            NarrowCongestionWindow(threshold: window / 2, timedOut: true);
        else if (anySkipped)
            NarrowCongestionWindow(threshold: Ahead(_nextToSend, OldestUnacknowledged) / 2, timedOut: false);
    }

    private void NarrowCongestionWindow(int threshold, bool timedOut)
    {
        _threshold = Math.Max(threshold, 2);
        // A timeout starts again from one segment. Skips are milder: with 20 in flight and
        // _fastResend at 2, the threshold becomes 10 and the window 12.
        _congestionWindow = timedOut ? 1 : _threshold + _fastResend;
        _increment = _congestionWindow * SegmentLength;
    }

    private void Put(Command command, uint number, uint timestamp, Segment? segment = null)
    {
        var data = segment?.Data ?? [];
        // A segment cut for a larger MTU goes out in a datagram of its own; it still fits because
        // SetMtu never shrinks the buffer.
        if (_filled + HeaderLength + data.Length > _mtu)
            SendDatagram();
        var target = _datagram.AsSpan(_filled);
        WriteUInt32LittleEndian(target, conversation);
        target[4] = (byte)command;
        target[5] = segment?.Following ?? 0;
        WriteUInt16LittleEndian(target[6..], (ushort)Math.Max(0, _receiveWindow - _receiveQueue.Count));
        WriteUInt32LittleEndian(target[8..], timestamp);
        WriteUInt32LittleEndian(target[12..], number);
        // Every segment, whatever its command, confirms all numbers before this one, which makes
        // up for lost acknowledgements.
        WriteUInt32LittleEndian(target[16..], _nextToReceive);
        WriteInt32LittleEndian(target[20..], data.Length);
        data.CopyTo(target[HeaderLength..]);
        _filled += HeaderLength + data.Length;
    }

    private void SendDatagram()
    {
        // The output gets a view of the reused buffer and must be done with it on return, since
        // the next Put overwrites it.
        if (_filled > 0)
            output(_datagram.AsSpan(0, _filled));
        _filled = 0;
    }
}
