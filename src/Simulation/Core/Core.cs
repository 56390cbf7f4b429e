namespace Core;

using Hexmarch;

/// <summary>
/// One simulation: a match, a replay, a hosted room or the definition tables. Its owner constructs it, shares the
/// modules of other cores, registers its own, calls <see cref="Initialize"/> once, <see cref="Update"/> every engine
/// frame and <see cref="Destroy"/> at the end, all on one thread.
/// </summary>
public class Core
{
    private static Core? _default;

    public Core(string name = "")
    {
        Name = name;
        Modules = new(this);
    }

    /// <summary>A process-wide core, created on first use.</summary>
    public static Core Default
    {
        get => _default ??= new();
        set => _default = value;
    }

    public string Name { get; }
    public ModuleContainer Modules { get; }
    public SystemManager Systems { get; } = new();
    public bool Initialized { get; private set; }
    public bool Running { get; private set; }

    /// <summary>The time of the frame being played, in milliseconds. 0 in a core without frames.</summary>
    public int RunTime { get; private set; }

    /// <summary>
    /// The random generator of the frame being played; there is none before the first frame or in a core without
    /// frames.
    /// </summary>
    public SeededRandom RunRandom { get; private set; } = null!;

    /// <summary>Free for the owner's use.</summary>
    public object? UserData { get; set; }

    public virtual void SetRunTime(int time) => RunTime = time;

    public virtual void SetRunRandom(SeededRandom random) => RunRandom = random;

    /// <summary>Called before the modules start. Subclasses register further modules here.</summary>
    protected virtual void OnInit() { }

    /// <summary>Called before the systems and modules are destroyed.</summary>
    protected virtual void OnDestroy() { }

    public T RegisterModule<T>(T module)
        where T : class, IModule => Modules.Register(module);

    public void RegisterSharedModule<T>(T module)
        where T : class, IModule => Modules.RegisterShared(module);

    public T? GetModule<T>()
        where T : class => Modules.Get<T>();

    public void UnregisterModule(IModule? module) => Modules.Unregister(module);

    public T RegisterSystem<T>(T system)
        where T : class, ISystem => Systems.Register(system);

    public T? GetSystem<T>()
        where T : class => Systems.Get<T>();

    public void Initialize()
    {
        if (Initialized)
            return;
        OnInit();
        Modules.Initialize();
        Systems.Initialize();
        Initialized = true;
        Running = true;
    }

    public void Update(float deltaTime)
    {
        if (!Running)
            return;
        Modules.Update(deltaTime);
        Systems.Update(deltaTime);
    }

    public void FixedUpdate(float fixedDeltaTime)
    {
        if (Running)
            Systems.FixedUpdate(fixedDeltaTime);
    }

    public void LateUpdate(float deltaTime)
    {
        if (Running)
            Systems.LateUpdate(deltaTime);
    }

    public void Pause() => Running = false;

    public void Resume() => Running |= Initialized;

    public void Destroy()
    {
        Running = false;
        OnDestroy();
        Systems.Destroy();
        Modules.Destroy();
        Initialized = false;
        if (_default == this)
            _default = null;
        CoreManager.Unregister(this);
    }
}
