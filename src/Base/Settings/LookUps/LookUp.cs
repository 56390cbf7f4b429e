namespace Hexmarch;

/// <summary>A table made once from a settings record. Of entries with one key the last one counts.</summary>
public sealed class LookUp<TKey, TValue>(IEnumerable<(TKey Key, TValue Value)> entries)
    where TKey : notnull
{
    private readonly Dictionary<TKey, TValue> _table = Fill(entries);

    public bool TryGet(TKey key, out TValue value) => _table.TryGetValue(key, out value!);

    public TValue Get(TKey key, TValue otherwise) => _table.GetValueOrDefault(key, otherwise);

    private static Dictionary<TKey, TValue> Fill(IEnumerable<(TKey Key, TValue Value)> entries)
    {
        var table = new Dictionary<TKey, TValue>();
        foreach (var (key, value) in entries)
            table[key] = value;
        return table;
    }
}
