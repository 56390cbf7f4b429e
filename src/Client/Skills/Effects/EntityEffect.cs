namespace Kiv;

using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>An effect that has an entity for as long as it exists, in the pool too.</summary>
public abstract class EntityEffect : Component, Effect
{
    private Entity _entity;

    public Entity GetEntity() => _entity;

    protected override void WhenCreated() => _entity = ObjectService.EntityWorld.Create();

    protected override void WhenDestroyed() => Stage.World?.Destroy(_entity);
}
