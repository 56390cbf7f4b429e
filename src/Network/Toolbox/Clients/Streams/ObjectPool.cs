namespace Kiv.Halvex.Logic;

using System.Collections.Concurrent;

/// <summary>Object arrays of one to five items for reuse. They come back uncleared.</summary>
public static class ObjectPool
{
    /// <summary>Writers put arrays back, but few callers take any.</summary>
    private const int MostIdle = 64;

    private static readonly ConcurrentQueue<object?[]>[] Queues =
    [
        [],
        [],
        [],
        [],
        [],
    ];

    public static object?[] Get(int length) =>
        QueueOf(length)?.TryDequeue(out var idle) == true ? idle : new object?[length];

    public static void Put(object?[] array)
    {
        if (QueueOf(array.Length) is { Count: < MostIdle } queue)
            queue.Enqueue(array);
    }

    private static ConcurrentQueue<object?[]>? QueueOf(int length) => Queues.ElementAtOrDefault(length - 1);
}
