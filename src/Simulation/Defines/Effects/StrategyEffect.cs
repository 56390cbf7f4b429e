namespace Core.Defines;

using Hexmarch;
using Kiv;

/// <summary>The directs, buffs and attribute bonuses that a source grants while it applies.</summary>
public sealed class StrategyEffect : AbilityEffect
{
    private readonly IAttrProvider? _provider;
    private bool _changed;

    public StrategyEffect(IAttrProvider? provider)
    {
        _provider = provider;
        Attrs = new ObjectAttr(provider);
    }

    /// <summary>
    /// Reads a list of [type, id, value]. An unreadable entry is skipped with a warning and does not fail the row.
    /// </summary>
    public StrategyEffect(object? column, IAttrProvider? provider)
        : this(provider)
    {
        var items = TableValue.List(column) ?? [];
        for (var i = 0; i < items.Length; i++)
        {
            if (TableValue.List(items[i]) is { Length: >= 3 } item)
                Add(i, TableValue.Text(item[0]), item[1], item[2]);
        }
    }

    public List<int> DirectIds { get; private set; } = [];
    public List<int> BuffIds { get; private set; } = [];
    public ObjectAttr Attrs { get; }

    /// <summary>
    /// Reads a list of [targets, effect]. A target is a data type and row ids; no ids means id 0, which is every row.
    /// The first effect for a row wins.
    /// </summary>
    public static TargetEffects<int> TargetEffect(object? column, IAttrProvider? provider)
    {
        var effects = new TargetEffects<int>();
        foreach (var entry in TableValue.List(column) ?? [])
        {
            var row = TableRow.From(entry);
            var effect = new StrategyEffect(row[1], provider);
            foreach (var pair in TableRow.From(row[0]).Columns)
            {
                var target = TableRow.From(pair);
                var group = effects.Of(target.Int(0));
                foreach (var id in target.IntList(1) is { Length: > 0 } ids ? ids : [0])
                    group.TryAdd(id, effect);
            }
        }
        return effects;
    }

    public void Merge(StrategyEffect? e)
    {
        if (e is null)
            return;
        DirectIds.AddRange(e.DirectIds);
        BuffIds.AddRange(e.BuffIds);
        Attrs.Merge(e.Attrs);
        _changed = true;
    }

    public AbilityEffect MergeTo(AbilityEffect? effect)
    {
        var target = (StrategyEffect?)effect ?? new StrategyEffect(_provider);
        target.Merge(this);
        return target;
    }

    public void Fix()
    {
        if (!_changed)
            return;
        _changed = false;
        Compute();
    }

    /// <summary>Removes duplicate ids, keeping the first of each.</summary>
    public void Compute()
    {
        if (DirectIds.Count > 1)
            DirectIds = [.. DirectIds.Distinct()];
        if (BuffIds.Count > 1)
            BuffIds = [.. BuffIds.Distinct()];
    }

    public int[]? GetIds(string define) =>
        define switch
        {
            "direct" => [.. DirectIds],
            "buff" => [.. BuffIds],
            _ => null,
        };

    public int[]? GetSlice(string define) => define == "attr" ? Attrs.ToArray() : null;

    private void Add(int position, string type, object? key, object? amount)
    {
        if (!TableValue.TryInt(key, out var id))
        {
            LogTools.Warn("[StrategyEffect] skip item[{0}] type={1} bad key=[{2}]", [position, type, key]);
            return;
        }
        if (!TableValue.TryInt(amount, out var value))
        {
            LogTools.Warn("[StrategyEffect] skip item[{0}] type={1} bad value=[{2}]", [position, type, amount]);
            return;
        }
        switch (type)
        {
            case "direct":
                DirectIds.Add(id);
                break;
            case "buff":
                BuffIds.Add(id);
                break;
            case "attr":
                Attrs.AddWithId(id, value);
                break;
        }
    }
}
