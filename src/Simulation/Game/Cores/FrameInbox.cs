namespace Game;

/// <summary>
/// The frames that a client has received and not yet handed over to be played. They may arrive out of order or twice;
/// they leave strictly by number. While it is shut they wait: the match has not begun here, or an older part of it is
/// being played again.
/// </summary>
internal sealed class FrameInbox
{
    /// <summary>
    /// A client that is farther behind asks for all frames again, and drops those that are far ahead.
    /// </summary>
    private const int Farthest = 10_000,
        AskAgainAfter = 25;

    private readonly Lock _lock = new();
    private readonly Dictionary<int, object?[]> _frames = [];
    private int _next;
    private int _asked = -1;
    private int _sinceAsked;
    private bool _open;

    public bool IsOpen
    {
        get
        {
            lock (_lock)
                return _open;
        }
        set
        {
            lock (_lock)
                _open = value;
        }
    }

    /// <summary>The frame that leaves next.</summary>
    public int Next
    {
        get
        {
            lock (_lock)
                return _next;
        }
    }

    /// <summary>From now on this frame is the next; nothing of what was there stays.</summary>
    public void Restart(int next)
    {
        lock (_lock)
        {
            _frames.Clear();
            _next = next;
            _asked = -1;
        }
    }

    /// <summary>Gives the number from which frames are missing, when it is time to ask for them.</summary>
    public int? Put(int frame, object?[] data)
    {
        lock (_lock)
        {
            if (frame < _next)
                return null;
            if (frame - _next <= Farthest)
                _frames.TryAdd(frame, data);
            if (_frames.ContainsKey(_next))
                return null;
            // Once for a gap, since every answer brings all frames behind it; and again in case that got lost.
            if (_asked == _next && ++_sinceAsked < AskAgainAfter)
                return null;
            _asked = _next;
            _sinceAsked = 0;
            return _next;
        }
    }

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
    /// Everything that may leave, in one go: with several callers the order holds. The receiver must only store it.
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
