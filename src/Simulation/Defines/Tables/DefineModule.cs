namespace Core;

using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Holds the definition tables. They are loaded once, before anything plays, and then only read, also from other
/// threads; every match shares them.
/// </summary>
public sealed partial class DefineModule : ModuleBase, IDefineModule
{
    /// <summary>By the exact type of their rows.</summary>
    private readonly Dictionary<Type, object> _containers = [];
    private readonly Dictionary<Type, Delegate> _keyGenerators = [];

    public override string Key => "Define";
    public override int Priority => 20;

    /// <summary>For each kind of object, a code of <see cref="DefineType"/>, the ids of its rows by key.</summary>
    public Dictionary<byte, Dictionary<string, int>> TargetIdMap { get; } = [];

    /// <summary>For each kind of object the keys of its rows by id.</summary>
    public Dictionary<byte, Dictionary<int, string>> TargetKeyMap { get; } = [];

    public override void OnInit()
    {
        SetKeyGenerator<RelationGroupDefine>(row => $"{row.Key}-{row.Type}");
        DirectDefine.ResolveKeyToId = ResolveKeyToId;
    }

    /// <summary>
    /// Reads one table file. Tables of the game's own rows mean nothing here: the game's module reads them.
    /// </summary>
    public void LoadResource(string name, byte[]? data)
    {
        var file = new TableFile("DefineLoad", name, data);
        switch (name.Replace(".bytes", ""))
        {
            case "attr":
                SetAttrs(file.Rows());
                break;
            case "buff":
                Register<BuffDefine>(file.Rows());
                break;
            case "direct":
                Register<DirectDefine>(file.Rows());
                break;
            case "attrGroup":
                Register<AttrGroupDefine>(file.Rows());
                break;
            case "skill":
                Register<SkillDefine>(file.Rows());
                break;
            case "relationGroup":
                Register<RelationGroupDefine>(file.Rows());
                break;
            case "area":
                RegisterTarget<AreaDefine>(file.Rows(), DefineType.AreaByte);
                break;
            case "item":
                RegisterTarget<ItemDefine>(file.Rows(), DefineType.ItemByte);
                break;
            case "node":
                RegisterTarget<NodeDefine>(file.Rows(), DefineType.NodeByte);
                break;
            case "build":
                RegisterTarget<BuildDefine>(file.Rows(), DefineType.BuildByte);
                break;
            case "unit":
                RegisterTarget<UnitDefine>(file.Rows(), DefineType.UnitByte);
                break;
        }
    }

    public void Register<T>(object?[]? dataArray)
        where T : DefineBase, new() =>
        Store(
            Rows(
                dataArray,
                data =>
                {
                    // Bound first: a row may look into tables that were read before it.
                    var row = Make<T>();
                    row.FromData(data);
                    return row;
                }
            )
        );

    /// <summary>For rows that somebody else builds, such as one type of several in the same table.</summary>
    public void Register<T>(object?[]? dataArray, Func<object?[], T> factory)
        where T : DefineBase => Store(Rows(dataArray, data => Make(factory(data))));

    /// <summary>The key by which rows of this type are found, where their own does not tell them apart.</summary>
    public void SetKeyGenerator<T>(Func<T, string> generator)
        where T : DefineBase => _keyGenerators[typeof(T)] = generator;

    public T Make<T>()
        where T : DefineBase, new() => Make(new T());

    /// <summary>Binds a row that stands in no table.</summary>
    public T Make<T>(T define)
        where T : DefineBase
    {
        define.Module = this;
        define.AttrProvider = this;
        return define;
    }

    public T? Get<T>(int id)
        where T : DefineBase => Container<T>()?.GetById(id);

    public T? Get<T>(string key)
        where T : DefineBase => Container<T>()?.GetByKey(key);

    public IReadOnlyList<T> GetAll<T>()
        where T : DefineBase => Container<T>()?.List ?? [];

    public bool Has<T>(int id)
        where T : DefineBase => Get<T>(id) is not null;

    public bool Has<T>(string key)
        where T : DefineBase => Get<T>(key) is not null;

    /// <summary>The id of a building, troop, item, node or area by its key; 0 when there is none.</summary>
    public int ResolveKeyToId(byte dataType, string key) =>
        TargetIdMap.TryGetValue(dataType, out var ids) ? ids.GetValueOrDefault(key) : 0;

    public void Clear()
    {
        _containers.Clear();
        ClearAttrs();
    }

    private DefineContainer<T>? Container<T>()
        where T : DefineBase => _containers.GetValueOrDefault(typeof(T)) as DefineContainer<T>;

    private void RegisterTarget<T>(object?[]? dataArray, byte dataType)
        where T : DefineBase, new()
    {
        Register<T>(dataArray);
        BuildTargetMap<T>(dataType);
    }

    /// <summary>Maps name things by key, matches by id. Here the last of equal rows counts.</summary>
    private void BuildTargetMap<T>(byte dataType)
        where T : DefineBase
    {
        Dictionary<string, int> ids = [];
        Dictionary<int, string> keys = [];
        foreach (var row in GetAll<T>().Where(row => row.Key.Length > 0))
        {
            ids[row.Key] = row.Id;
            keys[row.Id] = row.Key;
        }
        TargetIdMap[dataType] = ids;
        TargetKeyMap[dataType] = keys;
    }

    private void Store<T>(T[] rows)
        where T : DefineBase =>
        _containers[typeof(T)] = new DefineContainer<T>(
            rows,
            (Func<T, string>?)_keyGenerators.GetValueOrDefault(typeof(T)) ?? (row => row.Key)
        );

    /// <summary>All rows or none: one that cannot be read fails the table and leaves the module as it was.</summary>
    private static T[] Rows<T>(object?[]? dataArray, Func<object?[], T> make)
    {
        var rows = new List<T>(dataArray?.Length ?? 0);
        for (var i = 0; i < dataArray?.Length; i++)
        {
            if (dataArray[i] is null)
                continue;
            try
            {
                rows.Add(make(TableValue.List(dataArray[i])!));
            }
            catch (FormatException e)
            {
                throw new FormatException($"{typeof(T).Name}, row {i}: {e.Message}", e);
            }
        }
        return [.. rows];
    }
}
