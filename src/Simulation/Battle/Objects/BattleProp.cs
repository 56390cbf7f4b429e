/*
 * Keeps the lasting health record of a fighter, filled from a data row by the constructor and
 * changed field by field through UpdateField. During a fight FightingObject works on a copy in the
 * attribute store, and its ChangeHealth writes Health here directly. A negative ShieldHealth is
 * raised to 0 on both the constructor's and UpdateField's path.
 */
namespace Core.Basics;

using global::Core.Defines;
using Hexmarch;

/// <summary>The health (the number of troops) and the shield of a building or a troop group.</summary>
public class BattleProp
{
    public int Health;
    public int AllHealth;
    public int MaxHealth;
    public List<int> Healths = [];
    public int ShieldHealth;
    public int AllShieldHealth;
    public List<int>? Attrs;

    /// <summary>Allied troops garrisoned in the building, by account.</summary>
    public DynamicList GroupHealth = new();

    public BattleProp() { }

    /// <summary>
    /// Entries are read by position, and null data counts as an empty row.
    /// </summary>
    public BattleProp(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        Health = row.Optional(0, TableValue.Int);
        // Both start from the same entry, but UpdateField changes only AllHealth, so the two can
        // drift apart.
        AllHealth = MaxHealth = row.Optional(1, TableValue.Int);
        Healths = row.Optional(5, PropValue.Numbers);
        ShieldHealth = Math.Max(0, row.Optional(6, TableValue.Int));
        AllShieldHealth = Math.Max(0, row.Optional(7, TableValue.Int));
        // Without an array in this entry, GroupHealth keeps its empty list.
        if (row.Optional(8, value => value as object?[]) is { } shares)
            GroupHealth = new(ExtendItem.ParseArray(shares));
    }

    /// <summary>Applies one field change. Returns whether the field changed, and its old value.</summary>
    public bool UpdateField(string key, object? value, out object? old)
    {
        old = null;
        // An unknown key gives false and a null old value. For Healths, a value of an unsupported
        // type passes the current list again.
        return key switch
        {
            DefineType.Health => PropValue.Set(ref Health, TableValue.Int(value), out old),
            DefineType.AllHealth => PropValue.Set(ref AllHealth, TableValue.Int(value), out old),
            DefineType.ShieldHealth => PropValue.Set(ref ShieldHealth, ClampShield(TableValue.Int(value)), out old),
            DefineType.AllShieldHealth => PropValue.Set(ref AllShieldHealth, TableValue.Int(value), out old),
            DefineType.Healths => PropValue.Replace(
                ref Healths,
                value switch
                {
                    null or byte[] => PropValue.Numbers(value),
                    List<int> numbers => numbers,
                    _ => Healths,
                },
                out old
            ),
            _ => false,
        };
    }

    /// <summary>
    /// An update to -5 stores 0 and logs a warning, whereas the constructor clamps silently.
    /// </summary>
    private static int ClampShield(int value)
    {
        if (value >= 0)
            return value;
        PlatformLog.Warning($"[Shield] 写入负护盾 {value} → 钳为 0(检查谁把 shield attr 算成了负值)");
        return 0;
    }
}
