namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>The entity holds the placement that systems move; the scene object is its visible copy.</summary>
public partial class BaseElement
{
    /// <summary>Without an entity (in the pool, for example) this is the scene object's position.</summary>
    public virtual Vector3 GetPosition() =>
        TryGetPlacement(out var placement) ? placement.Position : SceneObject.Position;

    public virtual Quaternion GetRotation() =>
        TryGetPlacement(out var placement) ? placement.Rotation : SceneObject.Rotation;

    public virtual Vector3 GetRealPosition() => GetPosition();

    public virtual Quaternion GetRealRotation() => GetRotation();

    public virtual void UpdatePosition(Vector3 position) => SceneObject.Position = position;

    public virtual void UpdateRotation(Quaternion rotation) => SceneObject.Rotation = rotation;

    public void SetPosition(Vector3 position)
    {
        if (TryGetPlacement(out var placement))
            ObjectService.EntityWorld.Set(entity, placement with { Position = position });
    }

    public void SetRotation(Quaternion rotation)
    {
        if (TryGetPlacement(out var placement))
            ObjectService.EntityWorld.Set(entity, placement with { Rotation = rotation });
    }

    protected virtual void InitEntity()
    {
        var world = ObjectService.EntityWorld;
        if (entity == Entity.Null)
            entity = world.Create();
        world.Set(entity, new Placement(SceneObject.Position, 0, SceneObject.Rotation));
        world.Set(entity, new EntityData { id = (uint)index, index = index });
        OnInitEntity();
    }

    /// <summary>Override to add further records to the entity.</summary>
    protected virtual void OnInitEntity() { }

    protected virtual void OnDestroyEntity()
    {
        ObjectService.EntityWorld.Destroy(entity);
        entity = Entity.Null;
    }

    /// <summary>
    /// Writes the element's side, category and radius to its entity. They are known only after Init, once the match
    /// object is set.
    /// </summary>
    public void RefreshEntityData()
    {
        var data = new EntityData
        {
            id = (uint)index,
            index = index,
            category = GetDataType(),
            identity = GetIdentityData()?.GetIdentity() ?? 0,
            radius = GetRadius(),
        };
        ObjectService.EntityWorld.Set(entity, data);
    }

    protected virtual void InitInfo(ObjectInfo objectInfo, ObjectControl objectControl, SceneObject obj) { }

    protected void InitBase(BaseInfo baseInfo) => InitBase(baseInfo, entity);

    /// <summary>Gives the entity a collider and the scene object a rigid body, where the row asks for them.</summary>
    protected void InitBase(BaseInfo baseInfo, Entity body)
    {
        if (baseInfo.collider != ObjectCollider.Empty)
            ObjectService.EntityWorld.Set(body, new SolidRecord(baseInfo.ToShape()));
        if (!baseInfo.rigidbody)
            return;
        var rigidBody = SceneObject.GetOrAdd<RigidBody>();
        rigidBody.isKinematic = baseInfo.kinematic;
        rigidBody.usesGravity = baseInfo.gravity;
    }

    private bool TryGetPlacement(out Placement placement)
    {
        placement = default;
        return Stage.World is { } world && world.TryGet(entity, out placement);
    }
}
