namespace Core.Defines;

using Hexmarch;

/// <summary>A numbered value.</summary>
public sealed class ExtendItem
{
    public int No;
    public object? Value;

    public ExtendItem() { }

    public ExtendItem(int no, object? value)
    {
        No = no;
        Value = value;
    }

    /// <summary>Reads [number, value]. Missing columns keep their defaults.</summary>
    public ExtendItem(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        No = row.Optional(0, TableValue.Int);
        Value = row.Optional(1, value => value);
    }

    public object?[] ToArray() => [No, Value];

    public static ExtendItem[] ParseArray(object?[]? data) =>
        TableValue.List(data, item => new ExtendItem(TableValue.List(item)));

    public static object?[] ToArrayData(IEnumerable<ExtendItem>? items) =>
        [.. (items ?? []).Select(item => item.ToArray())];
}

/// <summary>
/// An ordered list of numbered values, such as each side's share of a building's health. Slots may be empty.
/// </summary>
public sealed class DynamicList
{
    private readonly List<ExtendItem?> _items;

    public DynamicList() => _items = [];

    public DynamicList(IEnumerable<ExtendItem> items) => _items = [.. items];

    public int Length => _items.Count;

    /// <summary>The value at a position, or 0. Writing past the end pads the list with empty slots.</summary>
    public object? this[int position]
    {
        get => position >= 0 && position < Length && _items[position] is { } item ? item.Value : 0;
        set
        {
            while (position >= Length)
                _items.Add(null);
            (_items[position] ??= new(position, null)).Value = value;
        }
    }

    public IEnumerable<ExtendItem> Items => _items.OfType<ExtendItem>();

    public ExtendItem? First => _items.Find(item => item is not null);

    public void Append(ExtendItem item) => _items.Add(item);

    /// <summary>The first entry with this number.</summary>
    public ExtendItem? Get(int no) => _items.Find(item => item?.No == no);

    public object? GetValue(int no) => Get(no) is { } item ? item.Value : 0;

    public void Delete(int no)
    {
        if (Get(no) is { } item)
            _items.Remove(item);
    }

    /// <summary>The sum of all values, which must be integers.</summary>
    public int Total()
    {
        var total = 0;
        foreach (var item in _items)
        {
            if (item is not null)
                total = unchecked(total + (int)item.Value!);
        }

        return total;
    }

    public void Clear() => _items.Clear();

    /// <summary>Stores the entry objects themselves as the values of the first slots.</summary>
    public void Reset(ExtendItem[] items)
    {
        for (var i = 0; i < items.Length; i++)
            this[i] = items[i];
    }
}
