namespace Game;

/// <summary>
/// A client's buffer of received frames. They may arrive out of order or twice, and leave in frame order. While the
/// inbox is closed (before the match starts, and during a catch-up) no frame leaves.
/// </summary>
/// <param name="next">The first frame to play.</param>
internal sealed class FrameInbox(int next)
{
    /// <summary>Frames further ahead than this are dropped; the request for missing frames fetches them again.</summary>
    private const int MaxFramesAhead = 10_000;

    /// <summary>The number of received frames after which an unanswered request is repeated.</summary>
    private const int AskAgainAfter = 25;

    private readonly Lock _lock = new();
    private readonly Dictionary<int, object?[]> _frames = [];
    private int _next = next;
    private int _asked = -1;
    private int _sinceAsked;
    private volatile bool _open;

    public bool IsOpen => _open;

    /// <summary>The number of the next frame to play.</summary>
    public int Next
    {
        get
        {
            lock (_lock)
                return _next;
        }
    }

    /// <summary>The next frame has arrived and not left yet.</summary>
    public bool HasNext
    {
        get
        {
            lock (_lock)
                return _frames.ContainsKey(_next);
        }
    }

    /// <summary>Buffers a frame. Returns the first missing frame number if a request for it is due.</summary>
    public int? Put(int frame, object?[] data)
    {
        lock (_lock)
        {
            if (frame < _next)
                return null;
            if (frame - _next <= MaxFramesAhead)
                _frames.TryAdd(frame, data);
            if (_frames.ContainsKey(_next))
                return null;
            // One request covers a gap, since the answer has all later frames too. It is repeated in case it was lost.
            if (_asked == _next && ++_sinceAsked < AskAgainAfter)
                return null;
            _asked = _next;
            _sinceAsked = 0;
            return _next;
        }
    }

    public void Open() => _open = true;

    public bool TryTake(out int frame, out object?[] data)
    {
        lock (_lock)
        {
            frame = _next;
            data = [];
            if (!_open || !_frames.Remove(_next, out var found))
                return false;
            data = found;
            _next++;
            return true;
        }
    }

    /// <summary>
    /// Hands over all playable frames under one lock, so concurrent callers keep the order. The receiver must only
    /// queue them.
    /// </summary>
    public void TakeAll(Action<int, object?[]> store)
    {
        lock (_lock)
        {
            while (TryTake(out var frame, out var data))
                store(frame, data);
        }
    }
}
