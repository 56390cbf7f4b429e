namespace Kiv.Pathfinding;

/// <summary>
/// An entry of a <see cref="NodePriorityQueue{T}"/>. It stores its heap index, so it can be in one queue at a time.
/// </summary>
public abstract class QueuedNode
{
    internal double Priority;
    internal long Order;
    internal int HeapIndex = -1;
}

/// <summary>
/// A stable priority queue: the lowest priority leaves first, ties in insertion order, also after a priority changed.
/// That order decides between equally good paths, so it must be deterministic.
/// </summary>
public sealed class NodePriorityQueue<T>(int capacity = 64)
    where T : QueuedNode
{
    private T[] _heap = new T[Math.Max(capacity, 1)];
    private long _nextOrder;

    public int Count { get; private set; }

    public static bool Contains(T node) => node.HeapIndex >= 0;

    public void Enqueue(T node, double priority)
    {
        if (Count == _heap.Length)
            Array.Resize(ref _heap, 2 * Count);
        node.Priority = priority;
        node.Order = _nextOrder++;
        SiftUp(node, Count++);
    }

    public T Dequeue()
    {
        var first = _heap[0];
        var last = _heap[--Count];
        _heap[Count] = null!;
        if (Count > 0)
            SiftDown(last, 0);
        first.HeapIndex = -1;
        return first;
    }

    public void UpdatePriority(T node, double priority)
    {
        var rises = priority < node.Priority;
        node.Priority = priority;
        if (rises)
            SiftUp(node, node.HeapIndex);
        else
            SiftDown(node, node.HeapIndex);
    }

    public void Clear()
    {
        for (var i = 0; i < Count; i++)
            _heap[i].HeapIndex = -1;
        Array.Clear(_heap, 0, Count);
        Count = 0;
    }

    private static bool IsBefore(T a, T b) =>
        a.Priority < b.Priority || (a.Priority == b.Priority && a.Order < b.Order);

    private void SiftUp(T node, int index)
    {
        while (index > 0)
        {
            var parent = (index - 1) / 2;
            if (!IsBefore(node, _heap[parent]))
                break;
            Put(_heap[parent], index);
            index = parent;
        }
        Put(node, index);
    }

    private void SiftDown(T node, int index)
    {
        while (2 * index + 1 < Count)
        {
            var child = 2 * index + 1;
            if (child + 1 < Count && IsBefore(_heap[child + 1], _heap[child]))
                child++;
            if (!IsBefore(_heap[child], node))
                break;
            Put(_heap[child], index);
            index = child;
        }
        Put(node, index);
    }

    private void Put(T node, int index)
    {
        _heap[index] = node;
        node.HeapIndex = index;
    }
}
