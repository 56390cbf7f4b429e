/*
 * Lets an entity with no element behind it be handled as a scene object. Size and type come from
 * its UnknowData and the pose from its Placement, read anew on each call, so after Replace the
 * same wrapper reads and writes the other entity. Index, id, name and key are fixed values and
 * cannot tell two wrappers apart; GetEntity can.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch.Engine.Entities;

/// <summary>Marks the entity of a scene object that is not an element.</summary>
public record struct UnknowData(float height, float radius, int type);

/// <summary>Wraps a bare entity with an <see cref="UnknowData"/>, as <see cref="FindPart"/> reports it.</summary>
public class BaseObject(Entity entity) : CoreObject
{
    private Entity _entity = entity;

    private UnknowData Data => ObjectService.EntityWorld.Get<UnknowData>(_entity);

    public void Replace(Entity other) => _entity = other;

    public bool IsAuto() => false;

    public bool IsExist() => true;

    public int GetIndex() => 0;

    public object? GetId() => 0;

    public Entity GetEntity() => _entity;

    public string GetName() => "";

    public string GetKey() => "";

    public int GetBaseType() => Data.type;

    public float GetRadius() => Data.radius;

    public float GetHeight() => Data.height;

    public virtual Vector3 GetPosition() => ObjectService.EntityWorld.Get<Placement>(_entity).Position;

    public virtual Quaternion GetRotation() => ObjectService.EntityWorld.Get<Placement>(_entity).Rotation;

    /// <summary>
    /// A Placement is written whole, so the rotation is read back first; otherwise moving the
    /// object would lose it.
    /// </summary>
    public void SetPosition(Vector3 position) =>
        ObjectService.EntityWorld.Set(_entity, new Placement(position, 0, GetRotation()));

    public void SetRotation(Quaternion rotation) =>
        ObjectService.EntityWorld.Set(_entity, new Placement(GetPosition(), 0, rotation));

    public void UpdatePosition(Vector3 position) => SetPosition(position);

    public void UpdateRotation(Quaternion rotation) => SetRotation(rotation);
}
