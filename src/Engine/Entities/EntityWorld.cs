namespace Hexmarch.Engine.Entities;

/// <summary>
/// The entity-component world: entities with plain records that systems process in parallel. The main thread reads and
/// changes them at any time between systems; a system's work on other threads changes which records there are only
/// through <see cref="Commands"/>. Entities are not drawn: scene objects copy their placement from them.
/// </summary>
public sealed class EntityWorld(GameClock clock)
{
    private readonly List<int> _versions = [0];
    private readonly Stack<int> _free = new();
    private readonly List<Records?> _records = [];
    private readonly List<EntitySystem>[] _groups =
    [
        .. Enum.GetValues<EntityStep>().Select(_ => new List<EntitySystem>()),
    ];

    /// <summary>The frame's time, the same for all systems.</summary>
    public GameClock Clock => clock;

    /// <summary>Changes that take effect after the simulation systems have run.</summary>
    public Commands AtEnd { get; } = new();

    /// <summary>Changes that take effect at the start of the next frame.</summary>
    public Commands NextFrame { get; } = new();

    /// <summary>How many entities exist.</summary>
    public int Count => _versions.Count - 1 - _free.Count;

    public Entity Create()
    {
        Workers.ThrowIfRunning();
        if (!_free.TryPop(out var index))
        {
            index = _versions.Count;
            _versions.Add(0);
        }
        return new(index, ++_versions[index]);
    }

    public bool Exists(Entity entity) =>
        entity != Entity.Null && entity.Index < _versions.Count && _versions[entity.Index] == entity.Version;

    public void Destroy(Entity entity)
    {
        if (!Exists(entity))
            return;
        Workers.ThrowIfRunning();
        foreach (var records in _records)
            records?.Remove(entity);
        _versions[entity.Index]++;
        _free.Push(entity.Index);
    }

    /// <summary>Adds the record or replaces the one that the entity has; an entity that is gone takes none.</summary>
    public void Set<T>(Entity entity, in T record)
        where T : struct
    {
        if (Exists(entity))
            RecordsOf<T>().Set(entity, record);
    }

    public T Get<T>(Entity entity)
        where T : struct => RecordsOf<T>()[entity];

    public bool TryGet<T>(Entity entity, out T record)
        where T : struct => RecordsOf<T>().TryGet(entity, out record);

    public bool Has<T>(Entity entity)
        where T : struct => RecordsOf<T>().Has(entity);

    public bool Remove<T>(Entity entity)
        where T : struct => RecordsOf<T>().Remove(entity);

    /// <summary>For systems that look up many records of one kind.</summary>
    public Records<T> RecordsOf<T>()
        where T : struct
    {
        while (_records.Count <= RecordNumber<T>.Value)
            _records.Add(null);
        return (Records<T>)(_records[RecordNumber<T>.Value] ??= new Records<T>());
    }

    /// <summary>Runs the system every frame, after those that the group has already.</summary>
    public T Add<T>(T system, EntityStep step = EntityStep.Simulation)
        where T : EntitySystem
    {
        _groups[(int)step].Add(system);
        return system;
    }

    /// <summary>Whether a system of this class has been added.</summary>
    public bool Runs<T>()
        where T : EntitySystem => Array.Exists(_groups, static group => group.Exists(static system => system is T));

    public void BeginFrame() => NextFrame.PlayInto(this);

    public void Simulate()
    {
        Run(EntityStep.Physics);
        Run(EntityStep.Simulation);
        Run(EntityStep.Late);
        AtEnd.PlayInto(this);
    }

    public void Present() => Run(EntityStep.Presentation);

    private void Run(EntityStep step)
    {
        var systems = _groups[(int)step];
        for (var i = 0; i < systems.Count; i++)
        {
            try
            {
                systems[i].Update();
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"the entity system {systems[i].GetType().Name} failed");
            }
        }
    }
}

/// <summary>When a system runs within the frame.</summary>
public enum EntityStep
{
    Physics,
    Simulation,
    Late,
    Presentation,
}

/// <summary>Numbers the kinds of records, so that a world finds them without a search.</summary>
internal static class RecordNumber
{
    private static int _count;

    public static int Next() => Interlocked.Increment(ref _count) - 1;
}

internal static class RecordNumber<T>
{
    public static readonly int Value = RecordNumber.Next();
}
