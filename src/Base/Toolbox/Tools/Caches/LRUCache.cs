/*
 * Keeps the nodes in one list ordered by last use: Insert and Touch put a node at the top, and
 * Evict takes the one before the tail sentinel. The base class owns the lookup by key and calls
 * these three. Evict relies on a list with entries, which a full cache of non-zero capacity has.
 */
namespace Kiv.Cache;

/// <summary>Evicts the least recently used entry.</summary>
public sealed class LRUCache<K, V>(int capacity, Action<K, V>? onRemoveCallback = null)
    : BoundedCache<K, V, LRUNode<K, V>>(capacity, onRemoveCallback)
    where K : notnull
{
    private readonly LRUDoubleLinkedList<K, V> doubleLinkedList = new();

    protected override LRUNode<K, V> Insert(K key, V value)
    {
        var node = new LRUNode<K, V>(key, value);
        doubleLinkedList.AddToTop(node);
        return node;
    }

    protected override void Touch(LRUNode<K, V> node)
    {
        doubleLinkedList.RemoveNode(node);
        doubleLinkedList.AddToTop(node);
    }

    protected override LRUNode<K, V> Evict() => doubleLinkedList.RemoveLRUNode();
}

public sealed class LRUNode<K, V>(K key, V value) : CacheNode<K, V, LRUNode<K, V>>(key, value)
{
    public LRUNode()
        : this(default!, default!) { }
}

public sealed class LRUDoubleLinkedList<K, V> : CacheList<K, V, LRUNode<K, V>>
{
    public LRUNode<K, V> RemoveLRUNode() => RemoveLast();
}
