namespace Kiv;

using Hexmarch.Engine.Entities;

/// <summary>Links an entity to its element.</summary>
public struct EntityData
{
    /// <summary>Unique among the live elements.</summary>
    public uint id;

    /// <summary>The element's slot in <see cref="ElementService"/>.</summary>
    public int index;
    public int category;
    public int identity;

    /// <summary>The entity that owns this one.</summary>
    public Entity master;
    public float radius;

    public readonly bool IsPartner(EntityData target) => identity == target.identity;

    public readonly bool IsEnemy(EntityData target) => identity != target.identity;
}
