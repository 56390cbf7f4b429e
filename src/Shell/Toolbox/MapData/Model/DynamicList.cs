namespace Kiv.MapData.Strategy;

using System.Globalization;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>Whole numbers as MessagePack bytes.</summary>
public static class DynamicIntArray
{
    public static int[] Parse(byte[] data) => new Items(Wire.Require<object?[]>(data)).Ints();

    public static byte[] Format(int[] array) => Wire.Encode(array);
}

/// <summary>
/// The values of an extend. The indexer and the typed readers go by position, the rest by an entry's number.
/// </summary>
public sealed class DynamicList(IEnumerable<ExtendItem>? items = null)
{
    private readonly List<ExtendItem?> _slots = [.. items ?? []];

    /// <summary>0 where there is no entry. Storing past the end adds empty slots on the way.</summary>
    public object? this[int index]
    {
        get => _slots.ElementAtOrDefault(index) is { } item ? item.Value : 0;
        set
        {
            _slots.AddRange(new ExtendItem?[Math.Max(0, index + 1 - _slots.Count)]);
            (_slots[index] ??= new(index, null)).Value = value;
        }
    }

    public void Clear() => _slots.Clear();

    public void Append(ExtendItem item) => _slots.Add(item);

    public void Delete(int no)
    {
        if (Get(no) is { } item)
            _slots.Remove(item);
    }

    /// <summary>Stores the entries themselves as the values of the first slots.</summary>
    public void Reset(ExtendItem?[] entries)
    {
        foreach (var (index, entry) in entries.Index())
            this[index] = entry;
    }

    public ExtendItem? Get(int no) => _slots.Find(item => item?.No == no);

    public object? GetValue(int no) => Get(no) is { } item ? item.Value : 0;

    public int Total() => Enumerable.Range(0, _slots.Count).Sum(Int);

    public bool Bool(int index) =>
        PlainAt(index) switch
        {
            bool flag => flag,
            string text => text == "1",
            _ => Int(index) > 0,
        };

    public int Int(int index) =>
        PlainAt(index) is "" ? 0 : Convert.ToInt32(PlainAt(index), CultureInfo.InvariantCulture);

    public string String(int index) => Items.TextOf(PlainAt(index));

    private object? PlainAt(int index) => this[index] is ExtendItem entry ? entry.Value : this[index];
}
