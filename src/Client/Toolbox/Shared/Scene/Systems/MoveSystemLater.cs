namespace Kiv;

using Hexmarch.Engine.Entities;

/// <summary>
/// Ends freezes and automatic holds, and lets obstacles hold or release the elements that their last shape test
/// touched. The game's world does not run it; add it to the presentation step of a world that needs it.
/// </summary>
public sealed class MoveSystemLater : EntitySystem
{
    private readonly Records<ActionFrozenData> _freezes;
    private readonly Records<ActionHoldData> _holds;
    private readonly Records<MoveHoldData> _obstacles;
    private readonly Records<Buffer<CastHitsData>> _hits;
    private readonly Records<EntityData> _elements;
    private readonly Work[] _jobs;

    public MoveSystemLater(EntityWorld world)
        : base(world)
    {
        _freezes = world.RecordsOf<ActionFrozenData>();
        _holds = world.RecordsOf<ActionHoldData>();
        _obstacles = world.RecordsOf<MoveHoldData>();
        _hits = world.RecordsOf<Buffer<CastHitsData>>();
        _elements = world.RecordsOf<EntityData>();
        _jobs =
        [
            Each(FrozenJob).With<ActionFrozenData>(),
            Each(HoldJob).With<ActionHoldData>(),
            Each(MoveHoldHitJob).With<MoveHoldData>().With<Buffer<CastHitsData>>().Without<CastColliderData>(),
        ];
    }

    public override void Update()
    {
        foreach (var job in _jobs)
            job.Run();
    }

    private void FrozenJob(Entity entity)
    {
        if (_freezes[entity].lastTime <= World.Clock.ExactTime)
            World.NextFrame.Remove<ActionFrozenData>(entity);
    }

    private void HoldJob(Entity entity)
    {
        if (_holds[entity].auto)
            World.NextFrame.Remove<ActionHoldData>(entity);
    }

    private void MoveHoldHitJob(Entity obstacle)
    {
        foreach (var hit in _hits[obstacle].Items)
        {
            if (!_elements.Has(hit.entity))
                continue;
            // Releases are played after holds: an element that a closed and an open obstacle touch ends up free.
            if (_obstacles[obstacle].close)
                World.NextFrame.Set(hit.entity, new ActionHoldData(auto: false));
            else
                World.NextFrame.Remove<ActionHoldData>(hit.entity, key: 1);
        }
        World.NextFrame.Remove<Buffer<CastHitsData>>(obstacle);
    }
}
