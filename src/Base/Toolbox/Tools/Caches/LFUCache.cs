/*
 * Groups nodes into one list per use count, newest use at the top, so the victim is the last node
 * of the list at minFrequency. Insert starts a node at count 1, Touch moves it one list up, and
 * Evict takes from the lowest list. The base class calls Evict only on a full cache, and Insert
 * after it.
 */
namespace Kiv.Cache;

/// <summary>Evicts the least frequently used entry; among equals the oldest.</summary>
public sealed class LFUCache<K, V>(int capacity, Action<K, V>? onRemoveCallback = null)
    : BoundedCache<K, V, LFUNode<K, V>>(capacity, onRemoveCallback)
    where K : notnull
{
    /// <summary>One list of entries for each use count.</summary>
    private readonly Dictionary<int, LFUDoubleLinkedList<K, V>> frequencyMap = [];
    private int minFrequency = int.MaxValue;

    protected override LFUNode<K, V> Insert(K key, V value)
    {
        var node = new LFUNode<K, V>(key, value);
        minFrequency = 1;
        ListOf(1).AddToTop(node);
        return node;
    }

    protected override void Touch(LFUNode<K, V> node)
    {
        var list = frequencyMap[node.Frequency];
        list.RemoveNode(node);
        if (list.Count == 0)
        {
            frequencyMap.Remove(node.Frequency);
            // The node itself moves to the next count, so the minimum rises by exactly one: a sole
            // entry at 1 leaves it at 2.
            if (minFrequency == node.Frequency)
                minFrequency++;
        }
        node.Frequency++;
        ListOf(node.Frequency).AddToTop(node);
    }

    protected override LFUNode<K, V> Evict()
    {
        var list = frequencyMap[minFrequency];
        var rarest = list.RemoveLFUNode();
        // minFrequency may now name a missing list; the Insert that follows sets it to 1.
        if (list.Count == 0)
            frequencyMap.Remove(minFrequency);
        return rarest;
    }

    private LFUDoubleLinkedList<K, V> ListOf(int frequency) =>
        frequencyMap.TryGetValue(frequency, out var list) ? list : frequencyMap[frequency] = new();
}

public sealed class LFUNode<K, V>(K key, V value) : CacheNode<K, V, LFUNode<K, V>>(key, value)
{
    public LFUNode()
        : this(default!, default!) { }

    /// <summary>How often it was used.</summary>
    public int Frequency { get; set; } = 1;
}

public sealed class LFUDoubleLinkedList<K, V> : CacheList<K, V, LFUNode<K, V>>
{
    public LFUNode<K, V> RemoveLFUNode() => RemoveLast();
}
