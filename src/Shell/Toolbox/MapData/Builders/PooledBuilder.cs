namespace Kiv.MapData;

using System.Collections.Concurrent;

/// <summary>
/// A builder from a pool. A call that gives or sends its result ends it: do not touch it afterwards. Any thread may take
/// one, and one thread uses it.
/// </summary>
public abstract class PooledBuilder<TSelf>
    where TSelf : PooledBuilder<TSelf>, new()
{
    private static readonly ConcurrentQueue<TSelf> Pool = [];

    private int _extraUses;

    protected TSelf Self => (TSelf)this;

    public static TSelf Get() => Pool.TryDequeue(out var idle) ? idle : new();

    public static void Release(TSelf builder)
    {
        if (builder._extraUses > 0)
        {
            builder._extraUses--;
            return;
        }
        builder.Clear();
        Pool.Enqueue(builder);
    }

    /// <summary>Lets the builder outlive one more ending call.</summary>
    public TSelf Alloc()
    {
        _extraUses++;
        return Self;
    }

    protected abstract void Clear();

    protected T End<T>(T result)
    {
        Release(Self);
        return result;
    }
}

/// <summary>A builder of work for one map, which an executor sends.</summary>
public abstract class MapRuleBuilder<TSelf> : PooledBuilder<TSelf>
    where TSelf : MapRuleBuilder<TSelf>, new()
{
    private StandardExecutor? _executor;

    public string? MapNoId { get; private set; }

    /// <summary>The acting object.</summary>
    protected DefineData? Source { get; private set; }
    protected StandardExecutor Executor =>
        _executor ?? throw new InvalidOperationException($"the {typeof(TSelf).Name} has no executor");

    public static TSelf Get(StandardExecutor executor) => Get().BindExecutor(executor);

    /// <summary>Also takes the executor's current map.</summary>
    public TSelf BindExecutor(StandardExecutor executor)
    {
        _executor = executor;
        return BindMapNoId(executor.CurrentMapNoId);
    }

    public TSelf BindMapNoId(string? mapNoId)
    {
        MapNoId = mapNoId;
        return Self;
    }

    public TSelf From(DefineData? data)
    {
        Source = data;
        return Self;
    }

    protected EventBuilder NewEvent() => _executor?.EventBuilder() ?? EventBuilder.Get();

    protected override void Clear()
    {
        _executor = null;
        MapNoId = null;
        Source = null;
    }
}
