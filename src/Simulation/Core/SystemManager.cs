/*
 * Collects a core's systems under unique keys and calls their hooks in ascending priority. Before
 * Initialize, Register only stores a system; Initialize then sorts them and starts each one, and a
 * system registered later is sorted in and started at once. The three frame passes share one loop
 * that skips disabled systems, and Destroy tears down in reverse order and leaves the manager
 * empty.
 */
namespace Core;

using Hexmarch;

/// <summary>Runs by priority after a core's modules, and can be disabled.</summary>
public interface ISystem
{
    string Key { get; }
    /// <summary>
    /// The lower number runs first. It is read only while sorting, so a changed value has no effect
    /// until the next sort.
    /// </summary>
    int Priority { get; }
    /// <summary>
    /// Gates the three frame hooks only; OnInit and OnDestroy run for a disabled system too.
    /// </summary>
    bool Enabled { get; set; }

    void OnInit();
    void OnUpdate(float deltaTime);
    void OnFixedUpdate(float fixedDeltaTime);
    void OnLateUpdate(float deltaTime);
    void OnDestroy();
}

public abstract class SystemBase : ISystem
{
    /// <summary>
    /// Two systems of one class collide under this default, so the class must override it to be
    /// registered twice.
    /// </summary>
    public virtual string Key => GetType().Name;
    public virtual int Priority => 0;
    public bool Enabled { get; set; } = true;

    public virtual void OnInit() { }

    public virtual void OnUpdate(float deltaTime) { }

    public virtual void OnFixedUpdate(float fixedDeltaTime) { }

    public virtual void OnLateUpdate(float deltaTime) { }

    public virtual void OnDestroy() { }
}

public sealed class SystemManager
{
    private readonly OrderedDictionary<string, ISystem> _systems = [];
    private readonly List<ISystem> _sortedSystems = [];
    private bool _initialized;

    public T Register<T>(T system)
        where T : class, ISystem
    {
        ArgumentNullException.ThrowIfNull(system);
        // Checked before the list is touched, so a rejected duplicate leaves the manager
        // unchanged.
        if (!_systems.TryAdd(system.Key, system))
            throw new InvalidOperationException($"System '{system.Key}' already registered");
        _sortedSystems.Add(system);
        if (!_initialized)
            return system;
        Sort();
        system.OnInit();
        return system;
    }

    public void Unregister(string key)
    {
        if (!_systems.Remove(key, out var system))
            return;
        // The key is already gone here, so a nested Unregister of the same key returns at once and
        // OnDestroy does not run twice.
        system.OnDestroy();
        _sortedSystems.Remove(system);
    }

    public ISystem? Get(string key) => _systems.GetValueOrDefault(key);

    /// <summary>
    /// Matches base classes and interfaces too; among several matches the earliest registered wins.
    /// </summary>
    public T? Get<T>()
        where T : class => _systems.Values.OfType<T>().FirstOrDefault();

    /// <summary>
    /// The live list: in registration order before the start, by priority after it.
    /// </summary>
    public IReadOnlyList<ISystem> GetAll() => _sortedSystems;

    public void SetEnabled(string key, bool enabled)
    {
        if (Get(key) is { } system)
            system.Enabled = enabled;
    }

    public void Initialize()
    {
        if (_initialized)
            return;
        // Set before the hooks run: a system registered from another's OnInit is then started by
        // Register itself, and the copied array below keeps it from being started a second time.
        _initialized = true;
        Sort();
        foreach (var system in _sortedSystems.ToArray())
            system.OnInit();
    }

    public void Update(float deltaTime) => EachEnabled(static (system, time) => system.OnUpdate(time), deltaTime);

    public void FixedUpdate(float fixedDeltaTime) =>
        EachEnabled(static (system, time) => system.OnFixedUpdate(time), fixedDeltaTime);

    public void LateUpdate(float deltaTime) =>
        EachEnabled(static (system, time) => system.OnLateUpdate(time), deltaTime);

    public void Destroy()
    {
        for (var i = _sortedSystems.Count - 1; i >= 0; i--)
            _sortedSystems[i].OnDestroy();
        _sortedSystems.Clear();
        _systems.Clear();
        // Allows a new set of systems to be registered and initialized afterwards.
        _initialized = false;
    }

    private void Sort() => StableSort.Sort(_sortedSystems, (a, b) => a.Priority.CompareTo(b.Priority));

    private void EachEnabled(Action<ISystem, float> hook, float time)
    {
        // An index loop, since a foreach would throw when a hook registers or removes a system.
        // Enabled is read just before each call, so a system can switch off a later one within the
        // same pass.
        for (var i = 0; i < _sortedSystems.Count; i++)
        {
            if (_sortedSystems[i].Enabled)
                hook(_sortedSystems[i], time);
        }
    }
}
