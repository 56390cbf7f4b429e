namespace Hexmarch.Engine.Rendering;

/// <summary>
/// A cache of GPU resources by their source object. An entry is uploaded when it is first drawn or has changed, and
/// evicted when it has not been drawn for a while.
/// </summary>
internal sealed class GpuResourceCache<TSource, TThing>(Func<TSource, TThing> make, Func<TSource, TThing, bool> isStale)
    where TSource : class
    where TThing : class, IDisposable
{
    private const int Patience = 600;

    private readonly Dictionary<TSource, Entry> _entries = [];
    private readonly List<TSource> _unused = [];
    private int _frame;

    private sealed class Entry(TThing thing)
    {
        public TThing Thing = thing;
        public int LastUse;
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
        entry.LastUse = _frame;
        return entry.Thing;
    }

    public void Evict(TSource source)
    {
        if (_entries.Remove(source, out var entry))
            entry.Thing.Dispose();
    }

    /// <summary>Once a frame.</summary>
    public void Tidy()
    {
        if (++_frame % Patience != 0)
            return;
        foreach (var (source, entry) in _entries)
        {
            if (_frame - entry.LastUse >= Patience)
                _unused.Add(source);
        }

        foreach (var source in _unused)
            Evict(source);
        _unused.Clear();
    }

    /// <summary>Drops all entries after the OpenGL context was destroyed.</summary>
    public void Forget() => _entries.Clear();
}
