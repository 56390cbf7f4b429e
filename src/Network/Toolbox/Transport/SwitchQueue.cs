namespace Kiv.Halvex.Network;

// For applications of this library; the game's own services have queues in their proxies.

/// <summary>
/// A queue for one consumer, who takes over what was pushed with <see cref="Switch"/> and then reads without a lock.
/// </summary>
public sealed class SwitchQueue<T>(int capacity = 16)
{
    private readonly Lock _lock = new();
    private Queue<T> _consumeQueue = new(capacity);
    private Queue<T> _produceQueue = new(capacity);

    public void Push(T item)
    {
        lock (_lock)
            _produceQueue.Enqueue(item);
    }

    public T Pop() => _consumeQueue.Dequeue();

    public bool Empty() => _consumeQueue.Count == 0;

    public void Switch()
    {
        lock (_lock)
            Utility.Swap(ref _consumeQueue, ref _produceQueue);
    }

    public void Clear()
    {
        lock (_lock)
        {
            _consumeQueue.Clear();
            _produceQueue.Clear();
        }
    }
}
