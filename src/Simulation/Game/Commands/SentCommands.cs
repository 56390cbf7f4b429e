namespace Game;

/// <summary>
/// The local player's commands, by number. A broken connection can swallow one without a word, so it is sent again until
/// a frame brings it back; <see cref="CommandGate"/> makes sure that it is played once.
/// </summary>
internal sealed class SentCommands
{
    private const float ResendSeconds = 3;
    private const int KeptAnswers = 64;

    private readonly Lock _lock = new();
    private readonly List<Entry> _open = [];
    private readonly Queue<Entry> _answered = [];
    private int _last;

    public int OpenCount
    {
        get
        {
            lock (_lock)
                return _open.Count;
        }
    }

    public object?[] Add(object?[] data)
    {
        lock (_lock)
        {
            object?[] sent = [++_last, data];
            _open.Add(new(_last, sent));
            return sent;
        }
    }

    /// <summary>A frame has been played, also one of a catch-up.</summary>
    public void OnFrame(string player, object?[] commands)
    {
        lock (_lock)
        {
            foreach (var command in commands)
            {
                if (PlayerAction.FromFrame(command as object?[]) is not { } action || action.clientId != player)
                    continue;
                _last = Math.Max(_last, action.index);
                if (_open.FindIndex(entry => entry.Number == action.index) is >= 0 and var index)
                {
                    _answered.Enqueue(_open[index]);
                    _open.RemoveAt(index);
                }
                if (_answered.Count > KeptAnswers)
                    _answered.Dequeue();
            }
        }
    }

    /// <summary>The match is played again from the room's frames, which may lack the latest ones of this peer.</summary>
    public void Restart()
    {
        lock (_lock)
        {
            // The player gave them before those that are open.
            _open.InsertRange(0, _answered);
            _answered.Clear();
            foreach (var entry in _open)
                entry.Age = 0;
        }
    }

    public void Update(float seconds, Action<object?[]> send)
    {
        List<object?[]>? due = null;
        lock (_lock)
        {
            foreach (var entry in _open)
            {
                entry.Age += seconds;
                if (entry.Age < ResendSeconds)
                    continue;
                entry.Age = 0;
                (due ??= []).Add(entry.Sent);
            }
        }
        due?.ForEach(send);
    }

    private sealed class Entry(int number, object?[] sent)
    {
        public int Number => number;
        public object?[] Sent => sent;
        public float Age { get; set; }
    }
}
