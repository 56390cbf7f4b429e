namespace Hexmarch;

/// <summary>A stable sort: equal entries keep their order.</summary>
public static class StableSort
{
    public static void Sort<T>(List<T> list, Comparison<T> compare)
    {
        if (list.Count < 2)
            return;
        var items = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(list);
        if (items.Length <= 32)
        {
            Insert(items, compare);
            return;
        }
        var spare = System.Buffers.ArrayPool<T>.Shared.Rent(items.Length);
        Merge(items, spare, compare);
        System.Buffers.ArrayPool<T>.Shared.Return(spare, clearArray: true);
    }

    private static void Merge<T>(Span<T> items, Span<T> spare, Comparison<T> compare)
    {
        if (items.Length <= 32)
        {
            Insert(items, compare);
            return;
        }
        var middle = items.Length / 2;
        Merge(items[..middle], spare, compare);
        Merge(items[middle..], spare, compare);
        items[..middle].CopyTo(spare);
        int left = 0;
        int right = middle;
        int to = 0;
        while (left < middle && right < items.Length)
            items[to++] = compare(items[right], spare[left]) < 0 ? items[right++] : spare[left++];
        spare[left..middle].CopyTo(items[to..]);
    }

    private static void Insert<T>(Span<T> items, Comparison<T> compare)
    {
        for (var i = 1; i < items.Length; i++)
        {
            var item = items[i];
            var at = i;
            for (; at > 0 && compare(item, items[at - 1]) < 0; at--)
                items[at] = items[at - 1];
            items[at] = item;
        }
    }
}
