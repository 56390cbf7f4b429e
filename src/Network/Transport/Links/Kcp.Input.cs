/*
 * Takes in received datagrams for one KCP conversation. Input walks through the segments packed
 * into a datagram: data goes to Receive, which notes an acknowledgement for the next flush and
 * sorts the segment into the receive queue, while acknowledgements remove segments from
 * _unacknowledged and supply round-trip samples. After the last segment it counts skipped segments
 * and widens the congestion window, two values that the sending half reads when it flushes.
 * Nothing here locks, so the owner must not let Input overlap with flushing, sending or reading.
 */
namespace Kiv.Halvex.Network;

using static System.Buffers.Binary.BinaryPrimitives;

public sealed partial class Kcp
{
    /// <summary>Milliseconds. In a match each side hears the other several times a second.</summary>
    private const int LongSilence = 500;

    private uint? _heardAt;

    /// <summary>When the last long silence was over.</summary>
    private uint _heardAgainAt;

    /// <summary>Takes one received datagram. False when it is damaged or belongs to another conversation.</summary>
    public bool Input(ReadOnlySpan<byte> datagram)
    {
        var now = clock();
        // Heard at 1000 and then at 1600, the gap of 600 exceeds 500 and _heardAgainAt becomes
        // 1600. Acknowledge then takes no round-trip sample from a segment sent at 1200.
        if (_heardAt is not { } before || Ahead(now, before) > LongSilence)
            _heardAgainAt = now;
        _heardAt = now;
        var oldestBefore = OldestUnacknowledged;
        uint? newestAck = null;
        do
        {
            // An empty datagram fails here too, because the loop body runs before the check for
            // more data. Segments in front of a damaged one stay applied.
            if (datagram.Length < HeaderLength || ReadUInt32LittleEndian(datagram) != conversation)
                return false;
            var command = (Command)datagram[4];
            var following = datagram[5];
            var timestamp = ReadUInt32LittleEndian(datagram[8..]);
            var number = ReadUInt32LittleEndian(datagram[12..]);
            var length = ReadUInt32LittleEndian(datagram[20..]);
            // The unsigned length and the signed remainder are compared as long, so a length above
            // int.MaxValue is refused and the casts to int below cannot overflow.
            if (!Enum.IsDefined(command) || length > datagram.Length - HeaderLength)
                return false;
            _remoteWindow = ReadUInt16LittleEndian(datagram[6..]);
            AcknowledgeBefore(ReadUInt32LittleEndian(datagram[16..]));

            if (command == Command.Push)
                Receive(number, timestamp, following, datagram.Slice(HeaderLength, (int)length));
            if (command == Command.Ack)
            {
                Acknowledge(number, timestamp);
                if (Ahead(number, newestAck ?? number) >= 0)
                    newestAck = number;
            }
            _tellWindow |= command == Command.AskWindow;
            datagram = datagram[(HeaderLength + (int)length)..];
        } while (!datagram.IsEmpty);

        // Counted once for the whole datagram: if it acknowledges 5 and 7 while 4 and 6 still
        // wait, each of those gains one skip, not one for each acknowledgement.
        if (newestAck is { } newest)
            CountSkips(newest);
        if (Ahead(OldestUnacknowledged, oldestBefore) > 0)
            WidenCongestionWindow();
        return true;
    }

    private void Receive(uint number, uint timestamp, byte following, ReadOnlySpan<byte> data)
    {
        // With 10 expected next and a window of 128, number 137 is accepted and 138 is dropped
        // unacknowledged, so its sender tries again. A negative distance means the segment was
        // already moved to the receive queue.
        var ahead = Ahead(number, _nextToReceive);
        if (ahead >= _receiveWindow)
            return;
        // Also for a segment that is here already: its first acknowledgement may have been lost.
        _acks.Add((number, timestamp));
        if (ahead >= 0 && !_outOfOrder.ContainsKey(number))
            _outOfOrder[number] = new(data.ToArray(), following);
        MoveInOrder();
    }

    private void AcknowledgeBefore(uint number)
    {
        // Flush appends in number order and removals keep it, so counting from the front finds
        // everything confirmed. The given number is the next one the other side expects and is
        // itself not confirmed.
        var count = 0;
        while (count < _unacknowledged.Count && Ahead(number, _unacknowledged[count].Number) > 0)
            count++;
        _unacknowledged.RemoveRange(0, count);
    }

    private void Acknowledge(uint number, uint sentAt)
    {
        // What was sent while the other computer stood still is acknowledged late, and that says nothing about the line.
        if (Ahead(sentAt, _heardAgainAt) >= 0 && Ahead(clock(), sentAt) is >= 0 and <= LongestTimeout and var roundTrip)
            MeasureRoundTrip(roundTrip);
        var index = _unacknowledged.FindIndex(segment => segment.Number == number);
        if (index >= 0)
            _unacknowledged.RemoveAt(index);
    }

    private void CountSkips(uint acknowledged)
    {
        if (Ahead(acknowledged, _nextToSend) >= 0)
            return;
        foreach (var segment in _unacknowledged)
        {
            if (Ahead(acknowledged, segment.Number) > 0)
                segment.Skipped++;
        }
    }

    private void MeasureRoundTrip(int roundTrip)
    {
        if (_smoothedRtt == 0)
        {
            _smoothedRtt = roundTrip;
            _rttVariance = roundTrip / 2;
        }
        else
        {
            // The variance must use the old average, so it comes first. From 80 and 40, a sample
            // of 120 gives a variance of 40 and an average of 85.
            _rttVariance = (3 * _rttVariance + Math.Abs(roundTrip - _smoothedRtt)) / 4;
            _smoothedRtt = Math.Max(1, (7 * _smoothedRtt + roundTrip) / 8);
        }
        _timeout = Math.Clamp(_smoothedRtt + Math.Max(_interval, 4 * _rttVariance), _shortestTimeout, LongestTimeout);
    }

    /// <summary>
    /// By a segment for each acknowledgement up to the threshold, and by about one a round trip from there.
    /// </summary>
    private void WidenCongestionWindow()
    {
        if (_congestionWindow >= _remoteWindow)
            return;
        if (_congestionWindow < _threshold)
        {
            _congestionWindow++;
            _increment += SegmentLength;
            return;
        }
        // _increment is the window in bytes. With 1376 data bytes a segment and a window of 4 at
        // 5504, one step adds 344 + 86 and gives 5934, still short of the 6880 that a fifth
        // segment needs.
        _increment = Math.Max(_increment, SegmentLength);
        _increment += SegmentLength * SegmentLength / _increment + SegmentLength / 16;
        if ((_congestionWindow + 1) * SegmentLength <= _increment)
            _congestionWindow = Math.Min((_increment + SegmentLength - 1) / SegmentLength, _remoteWindow);
    }
}
