/*
 * Keeps one process-wide list of cores in registration order, with an index by name beside it, and
 * passes frame, pause and destroy calls on to the listed cores. A core enters through Register,
 * which Create also uses, and leaves when its own Destroy calls Unregister; the destroy methods
 * here only start that path. The collections have no lock, so calls belong on one thread.
 */
namespace Core;

/// <summary>
/// An optional registry that drives several cores together. Most owners drive their own core. Every destroyed core is
/// reported here, registered or not.
/// </summary>
public static class CoreManager
{
    private static readonly Dictionary<string, Core> _cores = [];
    private static readonly List<Core> _coreList = [];

    public static event Action<Core>? OnCoreCreated;
    public static event Action<Core>? OnCoreDestroyed;

    public static Core? Main { get; set; }
    public static int Count => _coreList.Count;

    public static Core Create(string name)
    {
        var core = new Core(name);
        Register(core);
        return core;
    }

    /// <summary>
    /// Main is assigned only after Create returns, so OnCoreCreated handlers still see the previous
    /// main core.
    /// </summary>
    public static Core CreateMain(string name) => Main = Create(name);

    /// <summary>The first core registered under a name keeps it.</summary>
    public static void Register(Core core)
    {
        ArgumentNullException.ThrowIfNull(core);
        // A core registered twice keeps one list entry and so one update per frame, though the
        // event is raised again.
        if (!_coreList.Contains(core))
            _coreList.Add(core);
        // A nameless core gets no index entry and is reached through the list or Main.
        if (core.Name.Length > 0)
            _cores.TryAdd(core.Name, core);
        OnCoreCreated?.Invoke(core);
    }

    public static void Unregister(Core? core)
    {
        if (core is null)
            return;
        _coreList.Remove(core);
        _cores.Remove(core.Name);
        if (Main == core)
            Main = null;
        // Raised last, when the core has already left the list and Main.
        OnCoreDestroyed?.Invoke(core);
    }

    public static Core? Get(string name) => _cores.GetValueOrDefault(name);

    public static Core? GetAt(int index) => index >= 0 && index < Count ? _coreList[index] : null;

    public static bool Has(string name) => _cores.ContainsKey(name);

    /// <summary>
    /// A live view: cores registered later appear in it.
    /// </summary>
    public static IReadOnlyList<Core> GetAll() => _coreList.AsReadOnly();

    /// <summary>
    /// List.ForEach throws when the action changes the list, so the action must not register or
    /// destroy cores.
    /// </summary>
    public static void ForEach(Action<Core> action) => _coreList.ForEach(action);

    public static void InitializeAll() => ForEach(core => core.Initialize());

    // An index loop: a core that is registered during the pass is updated in the same pass.
    public static void UpdateAll(float deltaTime)
    {
        for (var i = 0; i < Count; i++)
            _coreList[i].Update(deltaTime);
    }

    public static void FixedUpdateAll(float fixedDeltaTime)
    {
        for (var i = 0; i < Count; i++)
            _coreList[i].FixedUpdate(fixedDeltaTime);
    }

    public static void LateUpdateAll(float deltaTime)
    {
        for (var i = 0; i < Count; i++)
            _coreList[i].LateUpdate(deltaTime);
    }

    public static void PauseAll() => ForEach(core => core.Pause());

    public static void ResumeAll() => ForEach(core => core.Resume());

    public static void Destroy(Core? core) => core?.Destroy();

    public static void Destroy(string name) => Get(name)?.Destroy();

    public static void DestroyAll()
    {
        // Works on a copy because each Destroy removes its core from the list. Cores registered as
        // A, B, C are destroyed as C, B, A.
        foreach (var core in _coreList.AsEnumerable().Reverse().ToArray())
            core.Destroy();
        _coreList.Clear();
        _cores.Clear();
        Main = null;
    }

    public static void Reset()
    {
        // Comes before the events are emptied, so subscribers still hear of these destructions.
        DestroyAll();
        OnCoreCreated = null;
        OnCoreDestroyed = null;
    }
}
