/*
 * Keeps at most one registered view per class, as child scene objects of the current root, and
 * resolves their templates by name. Show first reactivates a live view; only otherwise does it
 * build one through CreateView, which also registers the templates that the new document
 * references. So a view can be shown by class alone once a template of that name has been
 * registered. The static methods work on the current instance: without one, lookups give null and
 * Show logs an error.
 */
namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;

// The live views, one for each class, and the templates that their documents name with <Uses>.
public sealed partial class ViewRoot
{
    private static readonly string[] _viewNamespaces = ["project.game.view", "project.core.view"];

    private readonly Dictionary<string, DocumentTemplate> _templateMap = [];
    /// <summary>
    /// An entry may outlive its object, so reads go through LiveView or check Exists.
    /// </summary>
    private readonly Dictionary<Type, SceneObject> _views = [];

    /// <summary>The live view of this class. Never creates or activates one.</summary>
    public static T? Get<T>()
        where T : Component => LiveView<T>()?.Get<T>();

    public static bool IsActive<T>()
        where T : Component => LiveView<T>() is { Active: true };

    /// <summary>
    /// Activates the live view of this class, or creates it from the registered template of its name.
    /// </summary>
    public static T? Show<T>(int sortOrder = 0)
        where T : Component => Show<T>(_instance?._templateMap.GetValueOrDefault(typeof(T).Name), sortOrder);

    /// <summary>
    /// For a view that is already live, the template and sortOrder are ignored, so a null template
    /// is an error only when the view must be built.
    /// </summary>
    public static T? Show<T>(DocumentTemplate? template, int sortOrder = 0)
        where T : Component
    {
        if (_instance is null)
        {
            PlatformLog.Error("ViewRoot: 场景中没有 ViewRoot 实例");
            return null;
        }
        if (LiveView<T>() is { } live)
        {
            live.Active = true;
            return live.Get<T>();
        }
        if (template is null)
        {
            var name = typeof(T).Name;
            PlatformLog.Error($"ViewRoot: 未找到模板 {name}: add <Uses template=\"{name}\" /> to the page's document");
            return null;
        }
        return _instance.CreateView(typeof(T), template, sortOrder).Get<T>();
    }

    /// <summary>Destroys the view; the next show builds it anew.</summary>
    public static void Hide<T>()
        where T : Component
    {
        LiveView<T>()?.Destroy();
        _instance?._views.Remove(typeof(T));
    }

    /// <summary>
    /// A view that is live but inactive counts as not shown: it is reactivated, not destroyed.
    /// </summary>
    public static void Toggle<T>(int sortOrder = 0)
        where T : Component
    {
        if (IsActive<T>())
            Hide<T>();
        else
            Show<T>(sortOrder);
    }

    public static void HideAll()
    {
        if (_instance is null)
            return;
        // The query is lazy, so ToList must run before Clear or there would be nothing left to
        // destroy.
        var views = _instance._views.Values.Where(view => view.Exists()).ToList();
        _instance._views.Clear();
        views.ForEach(view => view.Destroy());
    }

    /// <summary>A template that the document of a live view names with <c>Uses</c>.</summary>
    public static DocumentTemplate? GetTemplate(string name)
    {
        if (_instance is null)
            return null;
        if (!_instance._templateMap.ContainsKey(name))
            _instance.ScanAllViewTemplates();
        return _instance._templateMap.GetValueOrDefault(name);
    }

    private static SceneObject? LiveView<T>()
    {
        var view = _instance?._views.GetValueOrDefault(typeof(T));
        return view.Exists() ? view : null;
    }

    private void CreateViewByAsset(DocumentTemplate template, int sortOrder)
    {
        if (FindViewType(template.Name) is { } type)
        {
            CreateView(type, template, sortOrder);
            return;
        }
        PlatformLog.Error(
            $"ViewRoot: 未找到类型 {template.Name}，请检查命名空间 project.game.view / project.core.view"
        );
    }

    private SceneObject CreateView(Type type, DocumentTemplate template, int sortOrder)
    {
        var view = new SceneObject(parent: SceneObject);
        view.Name = $"View_{type.Name}_{view.Number}";
        // Registered before the component is added, so that its creation hook can already clone or
        // show the templates that this document names.
        ScanTemplate(template);

        var document = view.Add<Document>();
        document.Order = sortOrder;
        document.Panel = panelSettings;
        document.Template = template;
        ApplyStyleSheets(document);

        // The view's creation hook runs inside Add, and needs its document.
        _views[type] = view;
        view.Add(type);
        return view;
    }

    private void ApplyStyleSheets(Document document)
    {
        if (document.Root is not { } root)
            return;
        // The panel's sheet goes on the root shared by the panel's documents, the theme only on
        // this view's own root.
        if (panelStyleSheet is not null)
            document.Panel!.Panel.Root.AddStyleSheet(panelStyleSheet);
        if (themeStyleSheet is not null)
        {
            root.AddClass("themed");
            root.AddStyleSheet(themeStyleSheet);
        }
    }

    private void ScanAllViewTemplates()
    {
        foreach (var view in _views.Values)
        {
            if (view.Exists() && view.Get<Document>()?.Template is { } template)
                ScanTemplate(template);
        }
    }

    /// <summary>
    /// Takes direct references only; those of a referenced template follow when a view is created
    /// from it. The first template registered under a name stays.
    /// </summary>
    private void ScanTemplate(DocumentTemplate template)
    {
        foreach (var reference in template.References)
            _templateMap.TryAdd(reference.Name, reference);
    }

    /// <summary>
    /// Namespace order decides before assembly order: for "Shop", project.game.view.Shop in any
    /// loaded assembly wins over project.core.view.Shop. A type that does not derive from Component
    /// is passed over.
    /// </summary>
    private static Type? FindViewType(string typeName)
    {
        var assemblies = AppDomain.CurrentDomain.GetAssemblies();
        return _viewNamespaces
            .SelectMany(space => assemblies.Select(assembly => assembly.GetType($"{space}.{typeName}")))
            .FirstOrDefault(type => type is not null && type.IsSubclassOf(typeof(Component)));
    }
}
