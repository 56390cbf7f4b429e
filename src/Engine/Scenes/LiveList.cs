namespace Hexmarch.Engine;

using System.Collections;

/// <summary>
/// A list that may change while it is iterated: removed entries are left out, no other is skipped, and the iteration
/// ends even if the list keeps growing. Iterating allocates nothing.
/// </summary>
public sealed class LiveList<T> : IReadOnlyList<T>
    where T : class
{
    private readonly List<T> _items = [];

    public int Count => _items.Count;
    public T this[int index] => _items[index];

    public int IndexOf(T item) => _items.IndexOf(item);

    internal void Add(T item) => _items.Add(item);

    internal bool Remove(T item) => _items.Remove(item);

    internal void Insert(int index, T item) => _items.Insert(index, item);

    public Walk GetEnumerator() => new(_items);

    IEnumerator<T> IEnumerable<T>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public struct Walk(List<T> items) : IEnumerator<T>
    {
        private int _next;
        private int _left = items.Count;

        public T Current { get; private set; } = null!;
        readonly object IEnumerator.Current => Current;

        public bool MoveNext()
        {
            if (Current is not null)
            {
                if (_next < items.Count && ReferenceEquals(items[_next], Current))
                    _next++;
                // Earlier entries were removed. If this one was too, its index already holds the next.
                else if (items.IndexOf(Current, 0, Math.Min(_next, items.Count)) is >= 0 and var now)
                    _next = now + 1;
            }
            if (_next >= items.Count || _left-- <= 0)
                return false;
            Current = items[_next];
            return true;
        }

        public void Reset()
        {
            _next = 0;
            _left = items.Count;
            Current = null!;
        }

        public readonly void Dispose() { }
    }
}
