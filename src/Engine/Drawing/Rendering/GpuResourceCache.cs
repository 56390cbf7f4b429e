namespace Hexmarch.Engine.Rendering;

/// <summary>
/// A cache of GPU resources by their source object. An entry is uploaded when it is first drawn or has changed, and
/// evicted when it has not been drawn for a while.
/// </summary>
internal sealed class GpuResourceCache<TSource, TThing>(Func<TSource, TThing> make, Func<TSource, TThing, bool> isStale)
    where TSource : class
    where TThing : class, IDisposable
{
    private readonly Dictionary<TSource, Entry> _entries = [];
    private readonly List<TSource> _unused = [];

    private sealed class Entry(TThing thing)
    {
        public TThing Thing = thing;
        public bool IsUsed;
    }

    public TThing Get(TSource source)
    {
        if (!_entries.TryGetValue(source, out var entry))
        {
            _entries.Add(source, entry = new(make(source)));
        }
        else if (isStale(source, entry.Thing))
        {
            entry.Thing.Dispose();
            entry.Thing = make(source);
        }
        entry.IsUsed = true;
        return entry.Thing;
    }

    public void Evict(TSource source)
    {
        if (_entries.Remove(source, out var entry))
            entry.Thing.Dispose();
    }

    public void EvictAll()
    {
        foreach (var entry in _entries.Values)
            entry.Thing.Dispose();
        _entries.Clear();
    }

    /// <summary>Evicts what has not been drawn since the last call.</summary>
    public void Tidy()
    {
        foreach (var (source, entry) in _entries)
        {
            if (!entry.IsUsed)
                _unused.Add(source);
            entry.IsUsed = false;
        }

        foreach (var source in _unused)
            Evict(source);
        _unused.Clear();
    }

    /// <summary>Drops all entries after the OpenGL context was destroyed.</summary>
    public void Forget() => _entries.Clear();
}
