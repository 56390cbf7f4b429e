namespace Kiv.Halvex.Logic;

using System.Collections.Concurrent;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>
/// Collects values that travel as one array; the reader takes them in the same order. Whoever puts an object array in
/// gives it up: it may go back to the <see cref="ObjectPool"/>.
/// </summary>
public sealed class StreamWriter(byte capacity) : DataPacket
{
    private const byte SmallCapacity = 15,
        LargeCapacity = 50;

    private static readonly ConcurrentQueue<StreamWriter> SmallPool = [],
        LargePool = [];

    private readonly object?[] _values = new object?[capacity];
    private ConcurrentQueue<StreamWriter>? _pool;
    private int _extraHolders;

    public int Count { get; private set; }

    public static StreamWriter Get() => From(SmallPool, SmallCapacity);

    public static StreamWriter GetLarge() => From(LargePool, LargeCapacity);

    /// <summary>A full writer logs an error and drops the value.</summary>
    public void SendNext(object? value)
    {
        if (Count < _values.Length)
            _values[Count++] = value;
        else
            PlatformLog.Error($"StreamWriter max is {_values.Length}");
    }

    public void Serialize<T>(ref T value) => SendNext(value);

    public object?[] ToArray() => _values[..Count];

    public void Clear() => Count = 0;

    /// <summary>Lets the writer outlive one more <see cref="Close"/>.</summary>
    public void Alloc() => _extraHolders++;

    /// <param name="release">The object arrays among the values go back to their pool.</param>
    public void Close(bool release)
    {
        if (_extraHolders > 0)
        {
            _extraHolders--;
            return;
        }
        foreach (var value in _values.AsSpan(0, release ? Count : 0))
        {
            // Not "is object[]": an array of texts is one too, and could not hold what its next user puts in.
            if (value?.GetType() == typeof(object[]))
                ObjectPool.Put((object?[])value);
        }
        Clear();
        _pool?.Enqueue(this);
    }

    /// <summary>Writes the values and closes the writer.</summary>
    public void Packet(Stream stream)
    {
        Wire.Encode(stream, ToArray());
        Close(release: true);
    }

    private static StreamWriter From(ConcurrentQueue<StreamWriter> pool, byte capacity) =>
        pool.TryDequeue(out var idle) ? idle : new(capacity) { _pool = pool };
}
