namespace Kiv;

using Hexmarch.Engine;

/// <summary>
/// The world side of a game scene. It starts the scene's plug-ins and their services, updates them late in every frame
/// and ends them with the scene, always in the order of their registration.
/// </summary>
public class BaseGameSpace : Component
{
    /// <summary>The root of the scene's interface.</summary>
    public BaseUISpace? UiSpace;

    private readonly List<GamePlugin> _plugins = [];
    private readonly List<GameService> _services = [];

    public IReadOnlyList<GamePlugin> gamePlugins => _plugins;
    public IReadOnlyList<GameService> gameServices => _services;

    /// <summary>Called by the scene's interface while it starts.</summary>
    public void Init() => OnInit();

    protected virtual void OnInit() { }

    protected virtual void OnUpdate() { }

    protected virtual void OnLateUpdate() { }

    protected void RegisterPlugin(GamePlugin plugin)
    {
        if (_plugins.Contains(plugin))
            return;
        plugin.OnInit(this);
        foreach (var service in plugin.GetRequireService())
            RegisterService(service);
        _plugins.Add(plugin);
    }

    protected void RegisterService(GameService service)
    {
        if (_services.Contains(service))
            return;
        service.OnInit();
        _services.Add(service);
    }

    protected override void EachFrame() => OnUpdate();

    protected override void EachLateFrame()
    {
        foreach (var plugin in _plugins)
            plugin.OnUpdate();
        foreach (var service in _services)
            service.OnUpdate();
        OnLateUpdate();
    }

    protected override void WhenDestroyed()
    {
        foreach (var plugin in _plugins)
            plugin.OnDestroy();
        foreach (var service in _services)
            service.OnDestroy();
    }
}
