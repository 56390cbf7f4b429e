namespace Kiv.Pathfinding;

/// <summary>
/// Something that can wait in a <see cref="NodePriorityQueue{T}"/>, one at a time; it knows its place there.
/// </summary>
public abstract class QueuedNode
{
    internal double Priority;
    internal long Order;
    internal int Place = -1;
}

/// <summary>
/// A stable priority queue: the lowest priority leaves first, ties in insertion order, also after a priority changed.
/// That order decides between equally good paths, so it must be deterministic.
/// </summary>
public sealed class NodePriorityQueue<T>(int capacity = 64)
    where T : QueuedNode
{
    private T[] _heap = new T[Math.Max(capacity, 1)];
    private long _arrivals;

    public int Count { get; private set; }

    public static bool Contains(T node) => node.Place >= 0;

    public void Enqueue(T node, double priority)
    {
        if (Count == _heap.Length)
            Array.Resize(ref _heap, 2 * Count);
        node.Priority = priority;
        node.Order = _arrivals++;
        Rise(node, Count++);
    }

    public T Dequeue()
    {
        var first = _heap[0];
        var last = _heap[--Count];
        _heap[Count] = null!;
        if (Count > 0)
            Sink(last, 0);
        first.Place = -1;
        return first;
    }

    public void UpdatePriority(T node, double priority)
    {
        var rises = priority < node.Priority;
        node.Priority = priority;
        if (rises)
            Rise(node, node.Place);
        else
            Sink(node, node.Place);
    }

    public void Clear()
    {
        for (var i = 0; i < Count; i++)
            _heap[i].Place = -1;
        Array.Clear(_heap, 0, Count);
        Count = 0;
    }

    private static bool IsBefore(T a, T b) =>
        a.Priority < b.Priority || (a.Priority == b.Priority && a.Order < b.Order);

    private void Rise(T node, int place)
    {
        for (int above; place > 0 && IsBefore(node, _heap[above = (place - 1) / 2]); place = above)
            Put(_heap[above], place);
        Put(node, place);
    }

    private void Sink(T node, int place)
    {
        for (int below; (below = 2 * place + 1) < Count; place = below)
        {
            if (below + 1 < Count && IsBefore(_heap[below + 1], _heap[below]))
                below++;
            if (!IsBefore(_heap[below], node))
                break;
            Put(_heap[below], place);
        }
        Put(node, place);
    }

    private void Put(T node, int place)
    {
        _heap[place] = node;
        node.Place = place;
    }
}
