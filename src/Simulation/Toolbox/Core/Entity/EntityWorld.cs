/*
 * Keeps the live entities in creation order, an index of them by tag, and a pool that supplies and
 * takes back the instances. CreateEntity and RemoveEntity keep all three in step, both using
 * SetEntityTag for the index. Entity.Destroy ends in RemoveEntity, so Clear takes the same path.
 */
namespace Core.Entity;

using global::Core.Utils;

/// <summary>Creates entities and finds them by id, tag and component, in a deterministic order.</summary>
public sealed class EntityWorld
{
    private readonly OrderedDictionary<int, Entity> _entities = [];
    private readonly Dictionary<string, List<Entity>> _taggedEntities = [];
    private readonly ObjectPool<Entity> _entityPool = new();

    public int Count => _entities.Count;

    public Entity CreateEntity(string name = "", string tag = "")
    {
        var entity = _entityPool.Spawn();
        entity.Name = name;
        entity.Manager = this;
        _entities.Add(entity.Id, entity);
        SetEntityTag(entity, tag);
        return entity;
    }

    public Entity? GetEntity(int id) => _entities.GetValueOrDefault(id);

    /// <summary>
    /// Returns the index's own list, not a copy: retagging or removing one of its entities during
    /// an enumeration makes that throw.
    /// </summary>
    public IReadOnlyList<Entity> GetEntitiesByTag(string tag) => _taggedEntities.GetValueOrDefault(tag) ?? [];

    public Entity? GetEntityByTag(string tag) => GetEntitiesByTag(tag).FirstOrDefault();

    public IReadOnlyList<Entity> GetAllEntities() => _entities.Values;

    public void SetEntityTag(Entity? entity, string newTag)
    {
        if (entity is null || entity.Tag == newTag)
            return;
        if (_taggedEntities.TryGetValue(entity.Tag, out var former) && former.Remove(entity) && former.Count == 0)
            _taggedEntities.Remove(entity.Tag);
        entity.Tag = newTag;
        // The empty tag means untagged and is not indexed, so looking it up gives an empty list.
        if (newTag.Length == 0)
            return;
        if (!_taggedEntities.TryGetValue(newTag, out var tagged))
            _taggedEntities[newTag] = tagged = [];
        tagged.Add(entity);
    }

    public void RemoveEntity(int id) => RemoveEntity(GetEntity(id));

    /// <summary>Ignores an entity that is already removed, which would otherwise be in the pool twice.</summary>
    public void RemoveEntity(Entity? entity)
    {
        if (entity is null || GetEntity(entity.Id) != entity)
            return;
        _entities.Remove(entity.Id);
        // Must precede Despawn, which blanks Tag: the list that holds the entity could then no
        // longer be found.
        SetEntityTag(entity, "");
        _entityPool.Despawn(entity);
    }

    public void Clear()
    {
        // Copied first, because each Destroy removes its entity from the collection.
        foreach (var entity in _entities.Values.ToArray())
            entity.Destroy();
    }

    public List<Entity> GetEntitiesWithComponent<T>()
        where T : class, IComponent => [.. _entities.Values.Where(entity => entity.HasComponent<T>())];

    /// <summary>
    /// Walks the live collection, so the action must not create or remove entities.
    /// GetEntitiesWithComponent returns a separate list for that.
    /// </summary>
    public void ForEachWithComponent<T>(Action<Entity, T> action)
        where T : class, IComponent
    {
        foreach (var entity in _entities.Values)
        {
            if (entity.TryGetComponent<T>(out var component))
                action(entity, component);
        }
    }
}
