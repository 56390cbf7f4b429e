namespace Core.Utils;

/// <summary>A pooled object that is notified when it leaves the pool and when it returns.</summary>
public interface IPoolable
{
    void OnSpawn();
    void OnDespawn();
}

/// <summary>A stack of reusable objects: the last one returned is the first one handed out.</summary>
public sealed class ObjectPool<T>
    where T : class
{
    private readonly Stack<T> _pool;

    /// <summary>The most idle objects to keep; 0 means no limit.</summary>
    private readonly int _maxSize;

    private readonly Func<T> _createFunc;
    private readonly Action<T>? _onSpawn;
    private readonly Action<T>? _onDespawn;

    public ObjectPool(
        int initialSize = 0,
        int maxSize = 0,
        Func<T>? createFunc = null,
        Action<T>? onSpawn = null,
        Action<T>? onDespawn = null
    )
    {
        _pool = new(initialSize > 0 ? initialSize : 8);
        _maxSize = maxSize;
        _createFunc = createFunc ?? Activator.CreateInstance<T>;
        _onSpawn = onSpawn;
        _onDespawn = onDespawn;
        for (var i = 0; i < initialSize; i++)
            _pool.Push(CreateInstance());
    }

    /// <summary>The number of idle objects.</summary>
    public int Count => _pool.Count;
    private bool IsFull => _maxSize > 0 && Count >= _maxSize;

    public T CreateInstance() => _createFunc();

    public T Spawn()
    {
        var item = _pool.TryPop(out var idle) ? idle : CreateInstance();
        _onSpawn?.Invoke(item);
        (item as IPoolable)?.OnSpawn();
        return item;
    }

    public void Despawn(T? item)
    {
        if (item is null || IsFull)
            return;
        (item as IPoolable)?.OnDespawn();
        _onDespawn?.Invoke(item);
        _pool.Push(item);
    }

    public void Prewarm(int count)
    {
        for (var i = 0; i < count && !IsFull; i++)
            _pool.Push(CreateInstance());
    }

    public void Clear() => _pool.Clear();
}

/// <summary>One pool for each type.</summary>
public sealed class PoolManager
{
    private readonly Dictionary<Type, object> _pools = [];

    /// <summary>The sizes apply only when the pool is created.</summary>
    public ObjectPool<T> GetPool<T>(int initialSize = 0, int maxSize = 0)
        where T : class
    {
        if (!_pools.TryGetValue(typeof(T), out var pool))
            _pools[typeof(T)] = pool = new ObjectPool<T>(initialSize, maxSize);
        return (ObjectPool<T>)pool;
    }

    public T Spawn<T>()
        where T : class => GetPool<T>().Spawn();

    public void Despawn<T>(T? item)
        where T : class => GetPool<T>().Despawn(item);

    public void Clear() => _pools.Clear();
}
