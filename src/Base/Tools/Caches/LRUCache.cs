/*
 * Combines a dictionary for lookup with a single list ordered by last use. Get and Add move a
 * known node to the top, new nodes enter there, and Evict takes the node at the bottom. Contains
 * does not count as a use. Each node must be in both structures, since Evict finds the map entry
 * through the node's Key.
 */
namespace Kiv.Cache;

using System.Diagnostics.CodeAnalysis;

/// <summary>Drops the entry that was not asked for the longest.</summary>
public sealed class LRUCache<K, V>(int capacity, Action<K, V>? onRemoveCallback = null) : ICache<K, V> where K : notnull
{
    private readonly LRUDoubleLinkedList<K, V> doubleLinkedList = new();
    private readonly Dictionary<K, LRUNode<K, V>> map = new(capacity);

    public bool Contains(K key) => map.ContainsKey(key);

    public bool Get(K key, [MaybeNullWhen(false)] out V value)
    {
        value = default;
        if (!map.TryGetValue(key, out var node)) return false;
        MoveToTop(node);
        value = node.Value;
        return true;
    }

    public void Add(K key, V value)
    {
        if (capacity == 0) return;
        if (map.TryGetValue(key, out var known))
        {
            known.Value = value;
            MoveToTop(known);
            return;
        }
        if (map.Count == capacity) Evict();
        var node = new LRUNode<K, V>(key, value);
        doubleLinkedList.AddToTop(node);
        map.Add(key, node);
    }

    private void MoveToTop(LRUNode<K, V> node)
    {
        // Must be unlinked first: AddToTop overwrites the node's neighbours, and the old ones
        // would still point to it.
        doubleLinkedList.RemoveNode(node);
        doubleLinkedList.AddToTop(node);
    }

    private void Evict()
    {
        var oldest = doubleLinkedList.RemoveLRUNode();
        map.Remove(oldest.Key);
        onRemoveCallback?.Invoke(oldest.Key, oldest.Value);
    }
}

public sealed class LRUNode<K, V>(K key, V value) : CacheNode<K, V, LRUNode<K, V>>(key, value)
{
    /// <summary>
    /// CacheList creates its two sentinels with this; they hold no entry and never enter map.
    /// </summary>
    public LRUNode() : this(default!, default!) { }
}

public sealed class LRUDoubleLinkedList<K, V> : CacheList<K, V, LRUNode<K, V>>
{
    public LRUNode<K, V> RemoveLRUNode() => RemoveLast();
}
