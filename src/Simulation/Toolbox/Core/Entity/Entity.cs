/*
 * Keeps an entity's components and drives their lifecycle: adding one runs OnInit and, on an
 * active entity, OnEnable, while teardown runs OnDisable, if active, before OnDestroy. Destroy
 * tears all components down and then asks the Manager to remove the entity, which returns it to
 * the pool through OnDespawn. Removal directly through the world skips Destroy, so OnDespawn tears
 * down whatever components are left.
 */
namespace Core.Entity;

using global::Core.Utils;

/// <summary>A component of an entity. An entity has at most one of each type.</summary>
public interface IComponent
{
    Entity Entity { get; set; }
    void OnInit();
    void OnEnable();
    void OnDisable();
    void OnDestroy();
}

public abstract class ComponentBase : IComponent
{
    public Entity Entity { get; set; } = null!;

    public virtual void OnInit() { }

    public virtual void OnEnable() { }

    public virtual void OnDisable() { }

    public virtual void OnDestroy() { }
}

/// <summary>
/// A set of components, each found by the type under which it was added. Entities are pooled: keep the
/// <see cref="Id"/>, not a reference, beyond an entity's destruction.
/// </summary>
public sealed class Entity : IPoolable
{
    private static int _idCounter;
    private readonly OrderedDictionary<Type, IComponent> _components = [];

    /// <summary>Unique within the process. A reused entity gets a new one.</summary>
    public int Id { get; private set; } = Interlocked.Increment(ref _idCounter);
    public string Name { get; set; } = "";
    public string Tag { get; internal set; } = "";
    public bool Active { get; private set; } = true;
    public EntityWorld? Manager { get; internal set; }
    public object? UserData { get; set; }

    public T AddComponent<T>()
        where T : class, IComponent, new() => AddComponent(new T());

    /// <summary>
    /// The key is the static type T, not the runtime type: a component added through a base-type
    /// variable is found only under that base type.
    /// </summary>
    public T AddComponent<T>(T component)
        where T : class, IComponent
    {
        ArgumentNullException.ThrowIfNull(component);
        if (!_components.TryAdd(typeof(T), component))
            throw new InvalidOperationException($"Component '{typeof(T).Name}' already exists");
        component.Entity = this;
        component.OnInit();
        if (Active)
            component.OnEnable();
        return component;
    }

    public T? GetComponent<T>()
        where T : class, IComponent => _components.GetValueOrDefault(typeof(T)) as T;

    public bool TryGetComponent<T>([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out T? component)
        where T : class, IComponent => (component = GetComponent<T>()) is not null;

    public bool HasComponent<T>()
        where T : class, IComponent => _components.ContainsKey(typeof(T));

    public IReadOnlyList<IComponent> GetAllComponents() => _components.Values;

    public void RemoveComponent<T>()
        where T : class, IComponent
    {
        if (GetComponent<T>() is not { } component)
            return;
        if (Active)
            component.OnDisable();
        component.OnDestroy();
        // Removed last, so that the component's own callbacks can still find it through
        // GetComponent.
        _components.Remove(typeof(T));
    }

    public void SetActive(bool active)
    {
        if (Active == active)
            return;
        // Set before the callbacks, which therefore read the new state. They must not add or
        // remove components, as the enumeration would throw.
        Active = active;
        foreach (var component in _components.Values)
        {
            if (active)
                component.OnEnable();
            else
                component.OnDisable();
        }
    }

    public void Destroy()
    {
        if (Active)
        {
            foreach (var component in _components.Values)
                component.OnDisable();
        }

        foreach (var component in _components.Values)
            component.OnDestroy();
        // Emptied before RemoveEntity, so that OnDespawn does not run the component callbacks a
        // second time.
        _components.Clear();
        Manager?.RemoveEntity(this);
    }

    void IPoolable.OnSpawn()
    {
        // A newly built entity also passes here and so uses up two ids: if the initializer took 1,
        // it enters the world as 2.
        Id = Interlocked.Increment(ref _idCounter);
        Active = true;
    }

    void IPoolable.OnDespawn()
    {
        Name = "";
        Tag = "";
        UserData = null;
        Manager = null;
        // Manager and UserData are already null for these callbacks, unlike in Destroy.
        foreach (var component in _components.Values)
        {
            if (Active)
                component.OnDisable();
            component.OnDestroy();
        }
        _components.Clear();
        Active = false;
    }
}
