namespace Core.Defines;

using Hexmarch;

/// <summary>An amount of the resource that a relation group names.</summary>
public sealed class ConsumeItem
{
    public int RelationGroupId;

    /// <summary>The relation group's key; empty until it is resolved.</summary>
    public string Key = "";
    public int Value;
}

/// <summary>A list of costs.</summary>
public sealed class StrategyConsume
{
    /// <summary>The costs by data type.</summary>
    public Dictionary<int, List<ConsumeItem>> List { get; } = [];

    /// <summary>Reads a list of [target, relation group id, value].</summary>
    public StrategyConsume(object? column, IDefineModule? define = null)
    {
        foreach (var item in TableValue.List(column) ?? [])
        {
            var row = TableRow.From(item);
            var type = row.Text(0) == "build" ? DefineType.BuildByte : 0;
            if (!List.TryGetValue(type, out var list))
                List[type] = list = [];
            list.Add(new() { RelationGroupId = row.Int(1), Value = row.Int(2) });
        }
        Resolve(define);
    }

    /// <summary>Looks up the missing keys, for tables that were loaded before the relation groups.</summary>
    public void Resolve(IDefineModule? define)
    {
        foreach (var item in List.Values.SelectMany(list => list))
        {
            if (item.Key.Length == 0)
                item.Key = define?.Get<RelationGroupDefine>(item.RelationGroupId)?.Key ?? "";
        }
    }
}

/// <summary>The custom numbers of a row, by id.</summary>
public sealed class StrategyCustom
{
    private readonly Dictionary<int, int> _values = [];

    public StrategyCustom() { }

    /// <summary>Reads a list of [anything, id, value].</summary>
    public StrategyCustom(object? column)
    {
        foreach (var item in TableValue.List(column) ?? [])
        {
            var row = TableRow.From(item);
            Set(row.Int(1), row.Int(2));
        }
    }

    public int Get(int id) => _values.GetValueOrDefault(id);

    public void Set(int id, int value) => _values[id] = value;
}
