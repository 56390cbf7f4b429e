namespace Kiv;

using Hexmarch;
using Hexmarch.Engine.Entities;

/// <summary>
/// Steps every <see cref="AnimationData"/> and writes animated positions, rotations and scales into placements.
/// Whoever added the records reads the value back and removes them.
/// </summary>
public sealed class AnimationSystem : EntitySystem
{
    private readonly Records<AnimationData> _animations;
    private readonly Records<AnimationTranslationData> _translations;
    private readonly Records<AnimationRotationData> _rotations;
    private readonly Records<AnimationScaleData> _scales;
    private readonly Records<Placement> _placements;
    private readonly Work[] _jobs;

    public AnimationSystem(EntityWorld world)
        : base(world)
    {
        _animations = world.RecordsOf<AnimationData>();
        _translations = world.RecordsOf<AnimationTranslationData>();
        _rotations = world.RecordsOf<AnimationRotationData>();
        _scales = world.RecordsOf<AnimationScaleData>();
        _placements = world.RecordsOf<Placement>();
        _jobs =
        [
            Each(Step).With<AnimationData>(),
            Each(Translate).With<AnimationData>().With<AnimationTranslationData>().With<Placement>(),
            Each(Rotate).With<AnimationData>().With<AnimationRotationData>().With<Placement>(),
            Each(Scale).With<AnimationData>().With<AnimationScaleData>().With<Placement>(),
        ];
    }

    /// <summary>Adds both animation systems to a world that does not run them yet.</summary>
    public static void AddTo(EntityWorld world)
    {
        if (world.Runs<AnimationSystem>())
            return;
        world.Add(new AnimationDataSystem(world), EntityStep.Late);
        world.Add(new AnimationSystem(world), EntityStep.Late);
    }

    public override void Update()
    {
        foreach (var job in _jobs)
            job.Run();
    }

    private void Step(Entity entity)
    {
        ref var data = ref _animations[entity];
        if (data.end || data.stop)
            return;
        var delta = World.Clock.Delta;
        data._time += delta;
        if (data._time < data.delay)
            return;
        data.start = true;

        // The last value of a pass is written exactly, so this finds a pass that ended in an earlier frame.
        if (data.value == Target(data))
        {
            if (data.loopType == LoopType.none)
            {
                data.end = true;
                return;
            }
            if (data.loopType == LoopType.pingPong)
                data._invert = !data._invert;
            data._time = delta;
        }

        var origin = data._invert ? data.to : data.from;
        // A pass that has just restarted holds its origin until its delay is over.
        var elapsed = Math.Max(0, data._time - data.delay);
        data.value =
            elapsed >= data.time
                ? Target(data)
                : MathTools.Compute(data.easeType, origin, Target(data), elapsed / data.time);
    }

    private void Translate(Entity entity)
    {
        if (!IsRunning(entity, out var value))
            return;
        var (start, end) = _translations[entity];
        _placements[entity].Position = MathTools.Lerp(start, end, value);
    }

    private void Rotate(Entity entity)
    {
        if (!IsRunning(entity, out var value))
            return;
        var (start, end) = _rotations[entity];
        _placements[entity].Rotation = EulerAngles.ToRotation(MathTools.Lerp(start, end, value));
    }

    private void Scale(Entity entity)
    {
        if (!IsRunning(entity, out var value))
            return;
        var (start, end) = _scales[entity];
        _placements[entity].Scale = MathTools.Lerp(start.X, end.X, value);
    }

    private bool IsRunning(Entity entity, out float value)
    {
        ref var data = ref _animations[entity];
        value = data.value;
        return !data.end && !data.stop;
    }

    private static float Target(in AnimationData data) => data._invert ? data.from : data.to;
}
