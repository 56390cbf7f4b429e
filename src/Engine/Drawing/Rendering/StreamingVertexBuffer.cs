namespace Hexmarch.Engine.Rendering;

using System.Runtime.CompilerServices;
using Raylib_cs;

/// <summary>
/// Vertex data that is rewritten in every frame and uploaded to the GPU at once. Triple-buffered, so that the GPU may
/// still read an earlier frame.
/// </summary>
internal sealed unsafe class StreamingVertexBuffer<T>
    where T : unmanaged
{
    private readonly (uint Id, int Capacity)[] _buffers = new (uint, int)[3];
    private T[] _all = new T[1024];
    private int _turn;

    public int Count { get; private set; }
    public uint Id => _buffers[_turn].Id;

    public void Begin()
    {
        Count = 0;
        _turn = (_turn + 1) % _buffers.Length;
    }

    /// <summary>Room for so many more; <see cref="Take"/> says how many of them were written.</summary>
    public Span<T> Room(int count)
    {
        if (Count + count > _all.Length)
            Array.Resize(ref _all, Math.Max(_all.Length * 2, Count + count));
        return _all.AsSpan(Count);
    }

    public int Take(int count)
    {
        var first = Count;
        Count += count;
        return first;
    }

    public void Send()
    {
        var size = Unsafe.SizeOf<T>();
        ref var buffer = ref _buffers[_turn];
        if (buffer.Capacity < Count || buffer.Id == 0)
        {
            if (buffer.Id != 0)
                Rlgl.UnloadVertexBuffer(buffer.Id);
            buffer = (Rlgl.LoadVertexBuffer(null, _all.Length * size, true), _all.Length);
        }
        if (Count == 0)
            return;
        fixed (T* data = _all)
            Rlgl.UpdateVertexBuffer(buffer.Id, data, Count * size, 0);
    }

    /// <summary>Drops the buffers before the OpenGL context is destroyed.</summary>
    public void Forget() => Array.Clear(_buffers);
}
