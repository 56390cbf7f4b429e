namespace Kiv.Halvex.Scripts;

using System.Runtime.InteropServices;
using Hexmarch.Engine.Entities;
using Kiv.Halvex.Logic;

/// <summary>Moves the linked entities that another client drives, as a <see cref="TransformView"/> moves its object.</summary>
public sealed class TransformSystem : EntitySystem
{
    private readonly Records<Placement> _placements;
    private readonly Work[] _jobs;
    private SmoothingTimes _times;

    public TransformSystem(EntityWorld world)
        : base(world)
    {
        _placements = world.RecordsOf<Placement>();
        _jobs =
        [
            EachFollower(SyncPosition)
                .With<SyncPositionParam>()
                .With<SyncPositionData>()
                .With<Buffer<PositionBuffer>>(),
            EachFollower(SyncRotation).With<SyncRotationParam>().With<SyncRotationData>(),
            EachFollower(SyncScale).With<SyncScaleParam>().With<SyncScaleData>(),
        ];
    }

    public override void Update()
    {
        if (!ConnectManager.CenterClient.IsConnected)
            return;
        _times = SmoothingTimes.Now(World.Clock.Delta);
        foreach (var job in _jobs)
            job.Run();
    }

    private Work EachFollower(Action<Entity> step) =>
        Each(step).With<SyncNetworkIdentity>().With<Placement>().Without<AgentExcuter>();

    private void SyncPosition(Entity entity)
    {
        ref var placement = ref _placements[entity];
        var stored = CollectionsMarshal.AsSpan(World.Get<Buffer<PositionBuffer>>(entity).Items);
        var data = World.Get<SyncPositionData>(entity);
        placement.Position = World.Get<SyncPositionParam>(entity).Update(data, stored, placement.Position, _times);
    }

    private void SyncRotation(Entity entity)
    {
        ref var placement = ref _placements[entity];
        var data = World.Get<SyncRotationData>(entity);
        placement.Rotation = World.Get<SyncRotationParam>(entity).Update(data, placement.Rotation, _times.Delta);
    }

    private void SyncScale(Entity entity)
    {
        ref var placement = ref _placements[entity];
        var data = World.Get<SyncScaleData>(entity);
        placement.Scale = World.Get<SyncScaleParam>(entity).Update(data, placement.Scale, _times.Delta);
    }
}
