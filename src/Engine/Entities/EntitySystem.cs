namespace Hexmarch.Engine.Entities;

/// <summary>
/// A rule that works on all entities with certain records, once a frame. It states its work in the constructor:
/// <code>
/// public sealed class FallSystem : EntitySystem
/// {
///     private readonly Records&lt;Placement&gt; _placements;
///     private readonly Work _fall;
///
///     public FallSystem(EntityWorld world) : base(world)
///     {
///         _placements = world.RecordsOf&lt;Placement&gt;();
///         _fall = Each(Fall).With&lt;Falling&gt;().With&lt;Placement&gt;().Without&lt;Held&gt;();
///     }
///
///     public override void Update() => _fall.Run();
///
///     private void Fall(Entity entity) => _placements[entity].Position.Y -= World.Clock.Delta;
/// }
/// </code>
/// </summary>
public abstract class EntitySystem(EntityWorld world)
{
    protected EntityWorld World => world;

    public abstract void Update();

    /// <summary>
    /// Work on single entities. It runs on several threads and so writes only records of the entity it is given.
    /// </summary>
    protected Work Each(Action<Entity> step) => new(world, step);
}

/// <summary>One step for every entity that has all of some records and none of others.</summary>
public sealed class Work(EntityWorld world, Action<Entity> step)
{
    private readonly List<Records> _with = [];
    private readonly List<Records> _without = [];
    private Records? _walked;

    public Work With<T>()
        where T : struct
    {
        _with.Add(world.RecordsOf<T>());
        return this;
    }

    public Work Without<T>()
        where T : struct
    {
        _without.Add(world.RecordsOf<T>());
        return this;
    }

    /// <summary>Does it all, on the workers too, and returns when it is done.</summary>
    public void Run()
    {
        _walked = _with[0];
        foreach (var records in _with)
        {
            if (records.Count < _walked.Count)
                _walked = records;
        }

        Workers.Run(this, _walked.Count);
    }

    internal void StepAt(int place)
    {
        var entity = _walked!.OwnerAt(place);
        foreach (var records in _with)
        {
            if (records != _walked && !records.Has(entity))
                return;
        }

        foreach (var records in _without)
        {
            if (records.Has(entity))
                return;
        }

        step(entity);
    }
}
