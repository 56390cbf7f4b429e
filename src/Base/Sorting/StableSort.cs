/*
 * Sorts in place by merging, with insertion sort for runs of up to 32 entries. The levels of
 * MergeSort share one rented buffer, which works because a level fills it only after both of its
 * halves are sorted.
 */
namespace Hexmarch;

/// <summary>A stable sort: equal entries keep their order.</summary>
public static class StableSort
{
    public static void Sort<T>(List<T> list, Comparison<T> compare)
    {
        if (list.Count < 2)
            return;
        // The span is the list's own storage, so compare must not add or remove entries.
        var items = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(list);
        if (items.Length <= 32)
        {
            InsertionSort(items, compare);
            return;
        }
        var buffer = System.Buffers.ArrayPool<T>.Shared.Rent(items.Length);
        MergeSort(items, buffer, compare);
        // Clearing keeps the pool from holding on to the sorted objects.
        System.Buffers.ArrayPool<T>.Shared.Return(buffer, clearArray: true);
    }

    private static void MergeSort<T>(Span<T> items, Span<T> buffer, Comparison<T> compare)
    {
        if (items.Length <= 32)
        {
            InsertionSort(items, compare);
            return;
        }
        var middle = items.Length / 2;
        MergeSort(items[..middle], buffer, compare);
        MergeSort(items[middle..], buffer, compare);
        items[..middle].CopyTo(buffer);
        int left = 0;
        int right = middle;
        int to = 0;
        // On a tie the left entry goes first, which makes the sort stable. Writing never overtakes
        // the unread right entries, since only the left half was moved out.
        while (left < middle && right < items.Length)
            items[to++] = compare(items[right], buffer[left]) < 0 ? items[right++] : buffer[left++];
        // Right entries that remain are already in place; only left ones need copying.
        buffer[left..middle].CopyTo(items[to..]);
    }

    private static void InsertionSort<T>(Span<T> items, Comparison<T> compare)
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
