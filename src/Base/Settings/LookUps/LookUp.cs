namespace Hexmarch;

/// <summary>A dictionary built once from a settings record. For duplicate keys the last entry wins.</summary>
public sealed class LookUp<TKey, TValue>(IEnumerable<(TKey Key, TValue Value)> entries)
    where TKey : notnull
{
    private readonly Dictionary<TKey, TValue> _table = Fill(entries);

    public TValue Get(TKey key, TValue fallback) => _table.GetValueOrDefault(key, fallback);

    private static Dictionary<TKey, TValue> Fill(IEnumerable<(TKey Key, TValue Value)> entries)
    {
        var table = new Dictionary<TKey, TValue>();
        foreach (var (key, value) in entries)
            table[key] = value;
        return table;
    }
}
