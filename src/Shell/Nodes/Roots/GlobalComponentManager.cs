namespace Kiv;

/// <summary>Owns the one page of the run and the page components that outlive scenes.</summary>
public sealed class GlobalComponentManager : GameManager
{
    public static readonly GlobalComponentManager single = new();

    private readonly OrderedDictionary<string, GlobalNodeComponent> _globalComponents = [];
    private BasePage? _globalPage;

    public BasePage GetOrCreatePage() => _globalPage ??= new();

    public BasePage? GetPage() => _globalPage;

    /// <summary>The first registration of a key wins.</summary>
    public void Register(GlobalNodeComponent component) => _globalComponents.TryAdd(component.GetKey(), component);

    public T? Find<T>()
        where T : class, GlobalNodeComponent => _globalComponents.Values.OfType<T>().FirstOrDefault();

    /// <summary>Attaches the registered component of this class to the page. Without one, the caller makes and registers it.</summary>
    public T? GetOrCreate<T>(BasePage page)
        where T : class, GlobalNodeComponent
    {
        if (Find<T>() is not { } component)
            return null;
        component.OnPage(page);
        page.RegisterGlobalComponent(component, component.GetState());
        return component;
    }

    public void OnInit() { }

    public Task OnUpdate() => Task.CompletedTask;

    public void OnDestroy()
    {
        foreach (var component in _globalComponents.Values)
            component.OnDestroy();
        _globalComponents.Clear();
        _globalPage = null;
    }
}
