namespace Kiv;

using Game;
using Game.Defines;
using Hexmarch.Engine;

/// <summary>One thing that can be placed on a map.</summary>
public sealed record CreateObject(int Id, string Type, string Key);

/// <summary>
/// Gives the boards of the editor and the castle their elements as scene objects, and runs the small core whose roads
/// <see cref="RoadService"/> asks for while there is no match.
/// </summary>
public sealed class CreateService : GameService, EditorElements
{
    public static readonly CreateService single = new();

    private readonly Dictionary<int, CreateObject> _elementById = [];
    private readonly Dictionary<string, CreateObject> _elementByKey = [];
    private readonly Dictionary<(CreateObject Element, string Category), SceneObject> _tmpDic = [];
    private global::Core.Core? _core;
    private EditorElements? _elementsBefore;

    /// <summary>Holds the elements. Boards copy them, so it should be inactive.</summary>
    public SceneObject? body { get; set; }

    public void OnInit()
    {
        Clear();
        foreach (var row in GameCoreManager.single.GetElementList())
            RegisterElement(row.Id, row.Type, row.Key);
        if (_core is not null)
            return;

        _elementsBefore = EditorElements.Present;
        EditorElements.Present = this;
        _core = new("Create");
        var module = _core.RegisterModule(new CreateModule());
        _core.Initialize();
        RoadService.single.SetModule(module.RoadModule);
    }

    public void OnUpdate() => _core?.Update(Stage.Clock.Delta);

    public void OnDestroy()
    {
        if (_core is null)
            return;
        RoadService.single.SetModule(null);
        EditorElements.Present = _elementsBefore;
        _core.Destroy();
        _core = null;
        body = null;
        Clear();
    }

    /// <summary>It answers to its key alone, and with its type before it: "grass" and "Landforms-grass".</summary>
    public void RegisterElement(int id, string type, string key)
    {
        var element = new CreateObject(id, type, key);
        _elementById[id] = element;
        _elementByKey[key] = element;
        _elementByKey[$"{type}-{key}"] = element;
    }

    public int GetElementId(string key) => _elementByKey.GetValueOrDefault(key)?.Id ?? 0;

    public SceneObject? GetElement(int id, string category) =>
        GetElementInternal(_elementById.GetValueOrDefault(id), category);

    public SceneObject? GetElement(string key, string category) =>
        GetElementInternal(_elementByKey.GetValueOrDefault(key), category);

    public void Clear() => _tmpDic.Clear();

    private SceneObject? GetElementInternal(CreateObject? element, string category)
    {
        if (element is null)
            return null;
        if (_tmpDic.TryGetValue((element, category), out var known))
            return known;

        var made =
            category.Length == 0
                ? ObjectService.single.GetObj($"Create/{element.Type}", element.Key)
                : ObjectService.single.GetObj($"Create/{element.Type}/{element.Key}", category);
        if (made is null)
            return null;
        // The catalogue knows decorations by this name, and the board compares blocks by it.
        made.Name = element.Key;
        if (made.Get<TerrainMesh>() is { } piece)
            piece.elementId = element.Id;
        body ??= new("elements") { Active = false };
        made.SetParent(body);
        ModelTools.InitTrasform(made);
        return _tmpDic[(element, category)] = made;
    }
}
