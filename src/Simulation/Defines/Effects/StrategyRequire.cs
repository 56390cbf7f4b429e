namespace Core.Defines;

using Hexmarch;

public enum ConditionCompare : byte
{
    Eq,
    Gt,
    Lt,
    Gte,
    Lte,
    Neq,
}

public static class Conditions
{
    /// <summary>False for an unknown comparison code.</summary>
    public static bool Holds(this ConditionCompare compare, int value, int target) =>
        compare switch
        {
            ConditionCompare.Eq => value == target,
            ConditionCompare.Gt => value > target,
            ConditionCompare.Lt => value < target,
            ConditionCompare.Gte => value >= target,
            ConditionCompare.Lte => value <= target,
            ConditionCompare.Neq => value != target,
            _ => false,
        };
}

/// <summary>Compares a field of an object with a number.</summary>
public sealed record RequireItem(string Key, int Value, ConditionCompare Compare)
{
    /// <summary>A missing field counts as 0. A non-numeric field never passes.</summary>
    public bool Valid(CoreData data) =>
        TableValue.TryInt(data.GetField(Key) ?? 0, out var field) && Compare.Holds(field, Value);
}

/// <summary>The conditions that an object must meet.</summary>
public sealed class StrategyRequire
{
    /// <summary>The conditions by data type.</summary>
    public Dictionary<int, List<RequireItem>> List { get; } = [];

    public StrategyRequire() { }

    /// <summary>Reads a list of [target, field key, value, compare].</summary>
    public StrategyRequire(object? column)
    {
        foreach (var item in TableValue.List(column) ?? [])
        {
            var row = TableRow.From(item);
            var type = row.Text(0) switch
            {
                "build" => DefineType.BuildByte,
                "unit" => DefineType.UnitByte,
                "area" => DefineType.AreaByte,
                "account" => DefineType.AccountByte,
                _ => 0,
            };
            if (!List.TryGetValue(type, out var list))
                List[type] = list = [];
            list.Add(new(row.Text(1), row.Int(2), (ConditionCompare)row.Byte(3)));
        }
    }

    /// <summary>True if all conditions for the object's data type hold, or if there are none.</summary>
    public bool Valid(CoreData data) =>
        !List.TryGetValue(data.GetDataType(), out var items) || items.TrueForAll(item => item.Valid(data));
}
