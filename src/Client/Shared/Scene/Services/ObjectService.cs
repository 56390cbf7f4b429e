namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;

/// <summary>
/// Creates scene objects from templates and returns them to the pool. The template of a category and a name is
/// "Category/name"; its instances are named "Category-name", which is also their pool key. Every Make method returns
/// null when there is no template.
/// </summary>
public sealed partial class ObjectService : GameService
{
    private const string Empty = "Empty";

    private static EntityWorld? _worldWithSystems;

    /// <summary>Avoids a key allocation and a bundle look-up for every shot.</summary>
    private readonly Dictionary<
        (string Prefix, string Type, string Name),
        (string Key, SceneObject Template)
    > _templates = [];

    /// <summary>The parent of everything that is made without one.</summary>
    public SceneObject? container;
    public string prefix = "";

    public static ObjectService single { get; private set; } = new();

    public static bool IsInWorld => Stage.World is not null;

    /// <summary>The entity world, running the systems that fly, move and animate things.</summary>
    public static EntityWorld EntityWorld
    {
        get
        {
            var world =
                Stage.World ?? throw new InvalidOperationException("there is no entity world: the stage has not begun");
            if (world != _worldWithSystems)
                AddSystems(world);
            return world;
        }
    }

    // Null once the container is destroyed, so a scene that sets none does not get an earlier scene's.
    private SceneObject? Container => container.Exists() ? container : null;

    public void OnInit() => single = new();

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    public ObjectService SetContainer(SceneObject? obj)
    {
        container = obj;
        return this;
    }

    /// <summary>
    /// A pooled object, which is active, or else a copy of the template. Both have the template's placement.
    /// </summary>
    public SceneObject? GetObj(string type, string name)
    {
        if (!_templates.TryGetValue((prefix, type, name), out var known))
        {
            if (Resource.LoadAsset<SceneObject>($"{prefix}{type}/{name}") is not { } template)
                return null;
            known = (PoolKey(type, name), template);
            _templates.Add((prefix, type, name), known);
        }

        if (CacheService.single.GetCache(known.Key) is not { } pooled)
            return ModelTools.Create(known.Template, null, known.Key);
        ModelTools.CopyTrasform(pooled, known.Template);
        pooled.LocalScale = known.Template.LocalScale;
        return pooled;
    }

    public SceneObject? MakeSkin(string skinName, SceneObject? target) => MakeOn("Skins", skinName, target);

    public SceneObject? MakeEffect(string effectName, SceneObject? target) => MakeOn("Effects", effectName, target);

    public T? MakePlugin<T>(string pluginName, SceneObject? target)
        where T : class => MakeOn("Plugins", pluginName, target)?.Get<T>();

    public SceneObject? MakeEffect(string effectName, Vector3 position, Quaternion rotation)
    {
        var effect = GetObj("Effects", effectName);
        if (effect is not null)
            Place(effect, position, rotation);
        return effect;
    }

    public SceneObject? MakeControl(string name) => MakeInContainer("Controls", name);

    public SceneObject? MakeElement(string name) => MakeInContainer("Elements", name);

    public SceneObject? MakeLogic(string name) => MakeInContainer("Logics", name);

    public SceneObject? MakeCover(string name) => MakeInContainer("Covers", name);

    public SceneObject? MakeEngine(string name) => MakeInContainer("Engines", name);

    /// <summary>The caller gives it a parent.</summary>
    public T? MakeBase<T>(string baseName)
        where T : class => GetObj("Base", baseName)?.Get<T>();

    public T MakeEmpty<T>(string name)
        where T : Component => (T)MakeEmpty(typeof(T), name);

    public T MakeEmpty<T>(string name, Vector3 position, Quaternion rotation)
        where T : Component => (T)MakeEmpty(typeof(T), name, position, rotation);

    public Component MakeEmpty(Type type, string name) => MakeEmpty(type, name, Vector3.Zero, Quaternion.Identity);

    /// <summary>
    /// An object with one component. It is pooled by its name alone: always use a name with the same class.
    /// </summary>
    public Component MakeEmpty(Type type, string name, Vector3 position, Quaternion rotation)
    {
        var key = PoolKey(Empty, name);
        var obj = CacheService.single.GetCache(key) ?? ModelTools.Create(key);
        Place(obj, position, rotation);
        return EngineTools.GetComponentRequire(type, obj);
    }

    /// <summary>Always a new copy, never one from the pool.</summary>
    public T MakeObj<T>(SceneObject template, Vector3 position, Quaternion rotation)
        where T : Component =>
        EngineTools.GetComponentRequire<T>(ModelTools.Create(template, Container, position, rotation));

    /// <summary>Deactivates the object and keeps it for the next request of its name.</summary>
    public void DestroyObj(SceneObject? obj)
    {
        if (!obj.Exists())
            return;
        obj.Active = false;
        obj.SetParent(null, keepWorld: true);
        CacheObj(obj);
    }

    /// <summary>Pools the object as it is, where it is.</summary>
    public void CacheObj(SceneObject obj) => CacheService.single.SetCache(obj.Name, obj);

    private SceneObject? MakeOn(string type, string name, SceneObject? target)
    {
        if (GetObj(type, name) is not { } obj)
            return null;
        obj.SetParent(target ?? Container);
        ModelTools.InitTrasform(obj);
        return obj;
    }

    private SceneObject? MakeInContainer(string type, string name)
    {
        var obj = GetObj(type, name);
        obj?.SetParent(Container);
        return obj;
    }

    private void Place(SceneObject obj, Vector3 position, Quaternion rotation)
    {
        obj.SetParent(Container);
        obj.Position = position;
        obj.Rotation = rotation;
    }

    private static string PoolKey(string type, string name) => $"{type}-{name}";

    private static void AddSystems(EntityWorld world)
    {
        _worldWithSystems = world;
        world.Add(new CastTrailSystem(world));
        world.Add(new MoveSystem(world));
        AnimationSystem.AddTo(world);
    }
}
