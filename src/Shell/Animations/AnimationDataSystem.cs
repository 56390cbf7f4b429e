/*
 * Copies the current positions of two entities into the start and end of a translation, so an
 * animation between moving entities follows them. AnimationSystem.AddTo registers it just ahead of
 * AnimationSystem, which interpolates between these ends.
 */
namespace Kiv;

using Hexmarch.Engine.Entities;

/// <summary>
/// Moves the ends of a translation to the entities that it runs between. An end whose entity is gone stays.
/// </summary>
public sealed class AnimationDataSystem : EntitySystem
{
    private readonly Records<AnimationEntityData> _ends;
    private readonly Records<AnimationTranslationData> _translations;
    private readonly Records<Placement> _placements;
    private readonly Work _refresh;

    public AnimationDataSystem(EntityWorld world)
        : base(world)
    {
        _ends = world.RecordsOf<AnimationEntityData>();
        _translations = world.RecordsOf<AnimationTranslationData>();
        _placements = world.RecordsOf<Placement>();
        _refresh = Each(Refresh).With<AnimationEntityData>().With<AnimationTranslationData>();
    }

    public override void Update() => _refresh.Run();

    private void Refresh(Entity entity)
    {
        var ends = _ends[entity];
        // Taken by reference so that the writes below land in the stored record; a plain copy
        // would lose them. The ends are only read, so a copy does.
        ref var translation = ref _translations[entity];
        if (_placements.TryGet(ends.start, out var start))
            translation.start = start.Position;
        if (_placements.TryGet(ends.end, out var end))
            translation.end = end.Position;
    }
}
