/*
 * Sorts in place; equal entries may change places, but the same input and comparison give the same
 * result. The public Sort sets a depth budget, and the private one partitions until a range is
 * short enough for SortShort or the budget is spent and HeapSort takes over. Changing a threshold,
 * a swap or the order of comparisons can move equal entries.
 */
namespace Hexmarch;

using System.Numerics;
using System.Runtime.InteropServices;

/// <summary>
/// An introsort whose order of equal entries maps and replays rely on: quicksort, with heapsort for the worst case and
/// insertion sort for short runs. It is written out here to stay deterministic, because the platform may change its
/// own.
/// </summary>
public static class SettledSort
{
    private const int ShortRun = 16;

    public static void Sort<T>(List<T> list, Comparison<T> compare) => Sort(CollectionsMarshal.AsSpan(list), compare);

    public static void Sort<T>(Span<T> items, Comparison<T> compare)
    {
        // The budget is twice the bit length of the count: for 1000 entries Log2 is 9, so 2 * (9 +
        // 1) = 20 levels of partitioning.
        if (items.Length > 1)
            Sort(items, 2 * (BitOperations.Log2((uint)items.Length) + 1), compare);
    }

    private static void Sort<T>(Span<T> items, int depth, Comparison<T> compare)
    {
        var length = items.Length;
        while (length > 1)
        {
            if (length <= ShortRun)
            {
                SortShort(items[..length], compare);
                return;
            }
            if (depth-- == 0)
            {
                HeapSort(items[..length], compare);
                return;
            }

            var pivot = Partition(items[..length], compare);
            // The pivot is in its final place, so neither side includes it. The right side is
            // sorted by recursion, the left by the next turn of the loop, both with the same
            // remaining depth.
            Sort(items[(pivot + 1)..length], depth, compare);
            length = pivot;
        }
    }

    private static void SortShort<T>(Span<T> items, Comparison<T> compare)
    {
        if (items.Length == 2)
        {
            SwapIfGreater(items, compare, 0, 1);
            return;
        }
        if (items.Length == 3)
        {
            SwapIfGreater(items, compare, 0, 1);
            SwapIfGreater(items, compare, 0, 2);
            SwapIfGreater(items, compare, 1, 2);
            return;
        }
        for (var i = 0; i < items.Length - 1; i++)
        {
            var item = items[i + 1];
            var at = i;
            // The strict comparison stops at an equal entry, so this loop keeps equal entries in
            // order.
            for (; at >= 0 && compare(item, items[at]) < 0; at--)
                items[at + 1] = items[at];
            items[at + 1] = item;
        }
    }

    /// <summary>Median-of-three pivot, parked at the end while the range is partitioned.</summary>
    private static int Partition<T>(Span<T> items, Comparison<T> compare)
    {
        var last = items.Length - 1;
        var middle = last >> 1;
        // These three swaps also leave an entry not greater than the pivot at 0 and one not less
        // at the end, which bounds the scans below.
        SwapIfGreater(items, compare, 0, middle);
        SwapIfGreater(items, compare, 0, last);
        SwapIfGreater(items, compare, middle, last);

        var pivot = items[middle];
        Swap(items, middle, last - 1);
        int left = 0;
        int right = last - 1;
        while (left < right)
        {
            // Both scans stop at entries equal to the pivot. The parked pivot stops the left scan
            // at last - 1, and entry 0 stops the right one, so neither needs an index check.
            while (compare(items[++left], pivot) < 0) { }
            while (compare(pivot, items[--right]) < 0) { }
            if (left >= right)
                break;
            Swap(items, left, right);
        }
        // Entries before left are not greater than the pivot and the one at left is not less, so
        // this swap puts the pivot between the two sides.
        if (left != last - 1)
            Swap(items, left, last - 1);
        return left;
    }

    private static void HeapSort<T>(Span<T> items, Comparison<T> compare)
    {
        var n = items.Length;
        // Heap positions count from 1: node i lies at items[i - 1], its children are 2i and 2i +
        // 1. Nodes above n / 2 have no children, so building starts there.
        for (var i = n >> 1; i >= 1; i--)
            SiftDown(items, i, n, compare);
        for (var i = n; i > 1; i--)
        {
            Swap(items, 0, i - 1);
            SiftDown(items, 1, i - 1, compare);
        }
    }

    private static void SiftDown<T>(Span<T> items, int i, int n, Comparison<T> compare)
    {
        var item = items[i - 1];
        while (i <= n >> 1)
        {
            var child = 2 * i;
            // Picks the greater child; the first test skips a missing right one. On a tie the left
            // child stays.
            if (child < n && compare(items[child - 1], items[child]) < 0)
                child++;
            if (compare(item, items[child - 1]) >= 0)
                break;
            items[i - 1] = items[child - 1];
            i = child;
        }
        items[i - 1] = item;
    }

    private static void SwapIfGreater<T>(Span<T> items, Comparison<T> compare, int a, int b)
    {
        if (compare(items[a], items[b]) > 0)
            Swap(items, a, b);
    }

    private static void Swap<T>(Span<T> items, int a, int b) => (items[a], items[b]) = (items[b], items[a]);
}
