namespace Core.Defines;

/// <summary>
/// The rows of one type in table order, found by id or key at once. Of equal ids or keys the first row is the one.
/// </summary>
public sealed class DefineContainer<T>(T[] rows, Func<T, string> key)
    where T : DefineBase
{
    private readonly Dictionary<int, T> _idIndex = Index(rows, row => row.Id);
    private readonly Dictionary<string, T> _keyIndex = Index(rows, key);

    public T[] List { get; } = rows;

    public T? GetById(int id) => _idIndex.GetValueOrDefault(id);

    public T? GetByKey(string key) => _keyIndex.GetValueOrDefault(key);

    private static Dictionary<TWord, T> Index<TWord>(T[] rows, Func<T, TWord> word)
        where TWord : notnull
    {
        var index = new Dictionary<TWord, T>(rows.Length);
        foreach (var row in rows)
            index.TryAdd(word(row), row);
        return index;
    }
}
