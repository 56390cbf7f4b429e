namespace Kiv;

using System.Numerics;
using global::Core.Defines;
using Hexmarch.Engine.Entities;

/// <summary>An entity's relation to a caster.</summary>
public readonly record struct EntityType(
    bool self = false,
    bool partner = false,
    bool enemy = false,
    bool terrain = false,
    bool shield = false
);

/// <summary>Describes a cast on its engine's entity. The master is the caster.</summary>
public record struct SkillData(int skillId, float power, int time, Entity master, TargetRelation targetRelation);

/// <summary>The one target of a cast.</summary>
public record struct CastTargetData(Entity entity);

/// <summary>In a buffer: the targets of a cast.</summary>
public record struct CastTargetsData(Entity entity);

/// <summary>The records that an engine writes to its entity for the hit-test systems.</summary>
public partial class BaseEngine
{
    /// <summary>
    /// Requests the entities within the skill's range of a point. A cast at full power reaches twice as far.
    /// </summary>
    public void CastTarget(Vector3 position)
    {
        if (skill.range >= 1)
        {
            World.Set(
                entity,
                new CastColliderData(CastColliderData.Sphere, position, position, (power + 1) * skill.range)
            );
        }
    }

    public void CastTarget(Vector3 start, Vector3 end) =>
        World.Set(entity, new CastRayData(start, end, multiple: true, isScan: false));

    public void CastTarget(Entity target) => World.Set(entity, new CastTargetData(target));

    public void CastTarget(Life target) => CastTarget(target.GetEntity());

    public void CastTarget(Entity[]? targets)
    {
        if (targets is not { Length: > 0 })
            return;
        var buffer = new Buffer<CastTargetsData>();
        foreach (var target in targets)
            buffer.Items.Add(new(target));
        World.Set(entity, buffer);
    }

    public EntityType CheckEntity(Entity other)
    {
        if (other == Caster.GetEntity() || World.Has<EntityData>(other))
            return SideOf(other);
        if (World.Has<TerrainData>(other))
            return new(terrain: true);
        return World.TryGet(other, out ShieldData shield) ? SideOf(shield.master) with { shield = true } : default;
    }

    private EntityType SideOf(Entity other)
    {
        if (other == Caster.GetEntity())
            return new(self: true);
        if (!World.TryGet(other, out EntityData data))
            return default;
        World.TryGet(Caster.GetEntity(), out EntityData own);
        return new(partner: own.IsPartner(data), enemy: own.IsEnemy(data));
    }
}
