namespace Core;

using global::Core.Defines;
using Hexmarch;

/// <summary>
/// Holds the definition tables, which all matches share. They are loaded once at start-up and are then read-only, so
/// any thread may read them.
/// </summary>
public sealed partial class DefineModule : ModuleBase, IDefineModule
{
    /// <summary>Keyed by the exact row type.</summary>
    private readonly Dictionary<Type, object> _containers = [];
    private readonly Dictionary<Type, Delegate> _keyGenerators = [];

    public override string Key => "Define";
    public override int Priority => 20;

    /// <summary>Row ids by data type (a code of <see cref="DefineType"/>) and key.</summary>
    public Dictionary<byte, Dictionary<string, int>> TargetIdMap { get; } = [];

    /// <summary>Row keys by data type and id.</summary>
    public Dictionary<byte, Dictionary<int, string>> TargetKeyMap { get; } = [];

    public override void OnInit()
    {
        SetKeyGenerator<RelationGroupDefine>(row => $"{row.Key}-{row.Type}");
        DirectDefine.ResolveKeyToId = ResolveKeyToId;
    }

    /// <summary>Loads one table file. The game's own tables are ignored: the game's module loads them.</summary>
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
                BuildDefine.CompleteOldTable(GetAll<BuildDefine>());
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
                    // Bind before reading: a row may look up rows of earlier tables.
                    var row = Make<T>();
                    row.FromData(data);
                    return row;
                }
            )
        );

    /// <summary>Registers rows built by a factory.</summary>
    public void Register<T>(object?[]? dataArray, Func<object?[], T> factory)
        where T : DefineBase => Store(Rows(dataArray, data => Make(factory(data))));

    /// <summary>Sets the look-up key of a row type whose own keys are not unique.</summary>
    public void SetKeyGenerator<T>(Func<T, string> generator)
        where T : DefineBase => _keyGenerators[typeof(T)] = generator;

    public T Make<T>()
        where T : DefineBase, new() => Make(new T());

    /// <summary>Binds a row that is not part of a table.</summary>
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
        SetAttrs(null);
    }

    private DefineContainer<T>? Container<T>()
        where T : DefineBase => _containers.GetValueOrDefault(typeof(T)) as DefineContainer<T>;

    private void RegisterTarget<T>(object?[]? dataArray, byte dataType)
        where T : DefineBase, new()
    {
        Register<T>(dataArray);
        BuildTargetMap<T>(dataType);
    }

    /// <summary>Map files refer to rows by key, matches by id. Here the last of duplicate rows wins.</summary>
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

    /// <summary>Reads all rows before anything is stored, so an invalid row leaves the module unchanged.</summary>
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
