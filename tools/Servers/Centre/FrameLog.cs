namespace Hexmarch.Servers;

using Kiv.Halvex.Network;

/// <summary>The frames of a room's match, from index 0 and without a gap.</summary>
public sealed class FrameLog
{
    /// <summary>The missing frame sends all of them to all members at once, and everybody else's match waits. A match makes five a second.</summary>
    private const int MostEarlyFrames = 256;

    /// <summary>An answer stays far below what a client takes in one message.</summary>
    private const int BytesOfAnAnswer = 256 << 10;

    private readonly List<byte[]> _frames = [];
    private readonly Dictionary<long, byte[]> _early = [];

    public int Count => _frames.Count;
    public long Bytes { get; private set; }

    /// <summary>Since when later frames have been waiting for a missing one.</summary>
    public DateTimeOffset? GapSince { get; private set; }

    /// <summary>A known index is dropped: a new master repeats some.</summary>
    public void Add(long index, byte[] data, DateTimeOffset now)
    {
        if (data.Length > RoomLimits.Frame || Bytes + data.Length > RoomLimits.Match)
            throw new InvalidDataException($"a frame of {data.Length} bytes is too large");
        if (index >= Count && _early.Count < MostEarlyFrames || index == Count)
            Bytes += _early.TryAdd(index, data) ? data.Length + RoomLimits.AroundAFrame : 0;
        while (_early.Remove(Count, out var next))
            _frames.Add(next);
        GapSince = _early.Count == 0 ? null : GapSince ?? now;
    }

    /// <summary>Frames behind a gap belong to a match that their sender will now play differently.</summary>
    public void ForgetEarly()
    {
        _early.Clear();
        GapSince = null;
    }

    public void Clear()
    {
        _frames.Clear();
        Bytes = 0;
        ForgetEarly();
    }

    public object?[] Record(int index) => [index, _frames[index]];

    /// <summary>The answers to a request, at least one. A count of 0 asks for all.</summary>
    public IEnumerable<RoomNote> Answers(long from, long count)
    {
        var next = (int)Math.Clamp(from, 0, Count);
        var end = count > 0 ? next + (int)Math.Min(count, Count - next) : Count;
        do
        {
            var start = next;
            List<object?[]> records = [];
            for (var bytes = 0; next < end && bytes < BytesOfAnAnswer; next++)
            {
                records.Add(Record(next));
                bytes += _frames[next].Length + RoomLimits.AroundAFrame;
            }
            yield return new(RoomAct.Frames, Data: Pack.Write([start, next - 1, records]));
        } while (next < end);
    }
}
