/*
 * Combines a dictionary for lookup with one list per use count for eviction. Get and Add promote
 * the node of a known key to the next count's list; Add on a new key evicts first when full, then
 * starts the node at count 1. A node must be in map and in the list of its Frequency, and
 * minFrequency must name the lowest list when Evict runs.
 */
namespace Kiv.Cache;

using System.Diagnostics.CodeAnalysis;

/// <summary>Drops the entry that was asked for least often; of several such entries the one that waits longest.</summary>
public sealed class LFUCache<K, V>(int capacity, Action<K, V>? onRemoveCallback = null) : ICache<K, V> where K : notnull
{
    /// <summary>A list for every number of uses that some entry has.</summary>
    private readonly Dictionary<int, LFUDoubleLinkedList<K, V>> frequencyMap = [];
    private readonly Dictionary<K, LFUNode<K, V>> map = new(capacity);
    private int minFrequency = int.MaxValue;

    public bool Contains(K key) => map.ContainsKey(key);

    public bool Get(K key, [MaybeNullWhen(false)] out V value)
    {
        value = default;
        if (!map.TryGetValue(key, out var node)) return false;
        Promote(node);
        value = node.Value;
        return true;
    }

    public void Add(K key, V value)
    {
        // With capacity 0 nothing is stored; without this exit Evict would look for a list in an
        // empty map.
        if (capacity == 0) return;
        if (map.TryGetValue(key, out var known))
        {
            known.Value = value;
            Promote(known);
            return;
        }
        if (map.Count == capacity) Evict();
        var node = new LFUNode<K, V>(key, value);
        minFrequency = 1;
        map.Add(key, node);
        ListOf(1).AddToTop(node);
    }

    private void Promote(LFUNode<K, V> node)
    {
        var list = frequencyMap[node.Frequency];
        list.RemoveNode(node);
        if (list.Count == 0)
        {
            frequencyMap.Remove(node.Frequency);
            // The promoted node goes to the very next count, so that is the new minimum: a sole
            // entry at 3 makes it 4.
            if (minFrequency == node.Frequency) minFrequency++;
        }
        node.Frequency++;
        ListOf(node.Frequency).AddToTop(node);
    }

    private void Evict()
    {
        var list = frequencyMap[minFrequency];
        var rarest = list.RemoveLFUNode();
        // minFrequency stays behind until Add sets it to 1.
        if (list.Count == 0) frequencyMap.Remove(minFrequency);
        map.Remove(rarest.Key);
        // Runs after the entry has left both structures and before the new one enters.
        onRemoveCallback?.Invoke(rarest.Key, rarest.Value);
    }

    private LFUDoubleLinkedList<K, V> ListOf(int frequency) =>
        frequencyMap.TryGetValue(frequency, out var list) ? list : frequencyMap[frequency] = new();
}

public sealed class LFUNode<K, V>(K key, V value) : CacheNode<K, V, LFUNode<K, V>>(key, value)
{
    public LFUNode() : this(default!, default!) { }

    /// <summary>How often it was used.</summary>
    public int Frequency { get; set; } = 1;
}

public sealed class LFUDoubleLinkedList<K, V> : CacheList<K, V, LFUNode<K, V>>
{
    public LFUNode<K, V> RemoveLFUNode() => RemoveLast();
}
