/*
 * Runs one job for each of four trail types at every update. A job covers the entities that have
 * its trail together with a Placement and a NextTranslation, and calls Fly on each. Fly advances
 * the trail's own time, asks the trail for two positions and writes them to the other two records.
 */
namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// Flies the entities of projectiles along their trails. It only moves them; the skill engine ends a flight.
/// </summary>
public sealed class CastTrailSystem : EntitySystem
{
    private readonly Records<Placement> _placements;
    private readonly Records<NextTranslation> _next;
    private readonly Work[] _jobs;

    public CastTrailSystem(EntityWorld world)
        : base(world)
    {
        _placements = world.RecordsOf<Placement>();
        _next = world.RecordsOf<NextTranslation>();
        _jobs =
        [
            Job<CastShootTrailData>(),
            Job<CastTargetTrailData>(),
            Job<CastThrowTrailData>(),
            Job<CastAutoTrailData>(),
        ];
    }

    public override void Update()
    {
        foreach (var job in _jobs)
            job.Run();
    }

    /// <summary>
    /// The record store is looked up once, when the job is built, and the lambda keeps it for every
    /// later run.
    /// </summary>
    private Work Job<T>()
        where T : struct, ITrail
    {
        var trails = World.RecordsOf<T>();
        return Each(entity => Fly(entity, ref trails[entity])).With<T>().With<Placement>().With<NextTranslation>();
    }

    /// <summary>
    /// The trail comes by reference because its time must accumulate in the stored record; with a
    /// copy the projectile would stay near its start. With a time of 0.5, a delta of 0.02 and a
    /// nextTime of 0.1, it is placed at 0.52 and faces its position at 0.62.
    /// </summary>
    private void Fly<T>(Entity entity, ref T trail)
        where T : struct, ITrail
    {
        trail.time += World.Clock.Delta;
        var position = trail.At(trail.time);
        var ahead = trail.At(trail.time + trail.nextTime);
        ref var placement = ref _placements[entity];
        placement.Position = position;
        placement.Rotation = Vectors.LookRotation(ahead - position);
        _next[entity].Value = ahead;
    }
}
