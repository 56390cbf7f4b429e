namespace Core;

using Hexmarch;

/// <summary>
/// The modules of a core: it creates what they depend on, starts them in dependency order, updates them every engine
/// frame and tears them down in reverse. A shared module belongs to another core and is only looked up here.
/// </summary>
public sealed class ModuleContainer(Core core)
{
    private readonly OrderedDictionary<string, IModule> _modules = [];
    private readonly Dictionary<Type, IModule> _modulesByType = [];
    private readonly HashSet<Type> _registeringTypes = [];
    private List<IModule> _sortedModules = [];
    private bool _initialized;
    private bool _dependenciesResolved;

    public Core Core => core;
    public bool AutoInject { get; set; } = true;
    public bool AutoRegisterDependencies { get; set; } = true;

    public T Register<T>(T module)
        where T : class, IModule
    {
        ArgumentNullException.ThrowIfNull(module);
        if (AutoRegisterDependencies)
            CreateMissingDependencies(module.GetType());
        if (_modules.ContainsKey(module.Key))
            return module;

        module.Core = core;
        module.Owner = core;
        _sortedModules.Add(module);
        Index(module);
        module.OnRegister();
        _dependenciesResolved = false;
        return module;
    }

    /// <summary>
    /// Makes a module of another core available here, together with the modules it references. Share before you
    /// register: a missing dependency is created as a new instance.
    /// </summary>
    public void RegisterShared<T>(T module)
        where T : class, IModule
    {
        ArgumentNullException.ThrowIfNull(module);
        if (_modules.ContainsKey(module.Key))
            return;

        module.Core = core;
        foreach (var referenced in ModuleDependencyResolver.ReferencedBy(module))
            RegisterShared(referenced);
        Index(module);
    }

    public T? Get<T>()
        where T : class =>
        _modulesByType.GetValueOrDefault(typeof(T)) as T ?? _modules.Values.OfType<T>().FirstOrDefault();

    public IModule? Get(Type type) =>
        _modulesByType.GetValueOrDefault(type) ?? _modules.Values.FirstOrDefault(type.IsInstanceOfType);

    public IModule? Get(string key) => _modules.GetValueOrDefault(key);

    public bool Has<T>()
        where T : class => Get<T>() is not null;

    public bool Has(string key) => _modules.ContainsKey(key);

    /// <summary>
    /// The modules that this core owns: in registration order before the start, in start order after it.
    /// </summary>
    public IReadOnlyList<IModule> GetAll() => _sortedModules;

    /// <summary>For diagnostics: the class names of each module's dependencies.</summary>
    public Dictionary<string, List<string>> GetDependencyGraph() =>
        _sortedModules.ToDictionary(
            module => module.Key,
            module => ModuleDependencyResolver.GetDependencies(module.GetType()).ConvertAll(type => type.Name)
        );

    public void Unregister(IModule? module)
    {
        if (module is null)
            return;
        if (_sortedModules.Contains(module))
            module.OnDestroy();
        _modules.Remove(module.Key);
        _sortedModules.Remove(module);
        _modulesByType.Remove(module.GetType());
        foreach (var type in BaseModules(module))
        {
            if (_modulesByType.GetValueOrDefault(type) == module)
                _modulesByType.Remove(type);
        }
    }

    public void Initialize()
    {
        if (_initialized)
            return;
        if (!_dependenciesResolved)
            Resolve();
        for (var i = 0; i < _sortedModules.Count; i++)
            _sortedModules[i].OnInit();
        _initialized = true;
    }

    // An index loop: a module that is registered during the pass is updated, but never started.
    public void Update(float deltaTime)
    {
        for (var i = 0; i < _sortedModules.Count; i++)
            _sortedModules[i].OnUpdate(deltaTime);
    }

    public void Destroy()
    {
        for (var i = _sortedModules.Count - 1; i >= 0; i--)
            _sortedModules[i].OnDestroy();
        ReturnShared();
        _sortedModules.Clear();
        _modules.Clear();
        _modulesByType.Clear();
        _initialized = false;
        _dependenciesResolved = false;
    }

    /// <summary>The definition tables live on: through them this core, and what its scene holds, would stay in memory.</summary>
    private void ReturnShared()
    {
        foreach (var module in _modules.Values)
        {
            if (module.Core == core && module.Owner is { } owner)
                module.Core = owner;
        }
    }

    private void Index(IModule module)
    {
        _modules.Add(module.Key, module);
        _modulesByType[module.GetType()] = module;
        foreach (var type in BaseModules(module))
            _modulesByType.TryAdd(type, module);
    }

    private static IEnumerable<Type> BaseModules(IModule module)
    {
        for (var type = module.GetType().BaseType; type is not null && type != typeof(ModuleBase); type = type.BaseType)
        {
            if (typeof(IModule).IsAssignableFrom(type))
                yield return type;
        }
    }

    private void CreateMissingDependencies(Type module)
    {
        if (!_registeringTypes.Add(module))
            return;
        try
        {
            foreach (var type in ModuleDependencyResolver.GetDependencies(module))
                CreateIfMissing(type);
        }
        finally
        {
            _registeringTypes.Remove(module);
        }
    }

    private void CreateIfMissing(Type type)
    {
        if (Get(type) is not null || _registeringTypes.Contains(type))
            return;
        try
        {
            CreateMissingDependencies(type);
            if (Get(type) is null)
                Register((IModule)Activator.CreateInstance(type)!);
        }
        catch (Exception e)
        {
            PlatformLog.Error($"[ModuleContainer] Failed to auto-register dependency '{type.Name}': {e.Message}");
        }
    }

    private void Resolve()
    {
        try
        {
            _sortedModules = ModuleDependencyResolver.TopologicalSort(_sortedModules);
        }
        catch (InvalidOperationException e)
        {
            PlatformLog.Error($"[ModuleContainer] {e.Message}");
            StableSort.Sort(_sortedModules, ModuleDependencyResolver.ByPriority);
        }
        if (AutoInject)
            _sortedModules.ForEach(Inject);
        _dependenciesResolved = true;
    }

    private void Inject(IModule module)
    {
        try
        {
            ModuleDependencyResolver.InjectDependencies(module, Get);
        }
        catch (Exception e)
        {
            PlatformLog.Error($"[ModuleContainer] Failed to inject dependencies for '{module.Key}': {e.Message}");
        }
    }
}
