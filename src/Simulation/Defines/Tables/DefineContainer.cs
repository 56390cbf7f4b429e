namespace Core.Defines;

/// <summary>
/// The rows of one type in table order, indexed by id and by key. The first of duplicate ids or keys wins.
/// </summary>
public sealed class DefineContainer<T>(T[] rows, Func<T, string> key)
    where T : DefineBase
{
    private readonly Dictionary<int, T> _idIndex = Index(rows, row => row.Id);
    private readonly Dictionary<string, T> _keyIndex = Index(rows, key);

    public T[] List { get; } = rows;

    public T? GetById(int id) => _idIndex.GetValueOrDefault(id);

    public T? GetByKey(string key) => _keyIndex.GetValueOrDefault(key);

    private static Dictionary<TKey, T> Index<TKey>(T[] rows, Func<T, TKey> keyOf)
        where TKey : notnull
    {
        var index = new Dictionary<TKey, T>(rows.Length);
        foreach (var row in rows)
            index.TryAdd(keyOf(row), row);
        return index;
    }
}
