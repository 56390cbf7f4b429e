namespace Kiv.Halvex.Network;

using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;

/// <summary>
/// Requests that wait for an answer. Whoever takes an entry first, the answer or the timeout, is the only one to get
/// it.
/// </summary>
internal sealed class Deadlines<T>
{
    private readonly ConcurrentDictionary<int, (long Deadline, T Value)> _waiting = [];
    private int _lastId;

    /// <summary>The first id is 1.</summary>
    public int Add(T value, long deadline)
    {
        var id = Interlocked.Increment(ref _lastId);
        _waiting[id] = (deadline, value);
        return id;
    }

    public bool TryPeek(int id, [MaybeNullWhen(false)] out T value)
    {
        var found = _waiting.TryGetValue(id, out var entry);
        value = entry.Value;
        return found;
    }

    public bool TryTake(int id, [MaybeNullWhen(false)] out T value)
    {
        var found = _waiting.TryRemove(id, out var entry);
        value = entry.Value;
        return found;
    }

    public void Expire(long now, Action<T> expired)
    {
        if (_waiting.IsEmpty)
            return;
        foreach (var (id, entry) in _waiting)
        {
            if (entry.Deadline < now && TryTake(id, out var value))
                expired(value);
        }
    }

    public void Clear() => _waiting.Clear();
}
