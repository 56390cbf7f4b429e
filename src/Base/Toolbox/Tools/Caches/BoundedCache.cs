/*
 * Finds entries through a dictionary, while the subclass keeps the nodes in eviction order. A hit
 * in Get or Add calls Touch; a new key calls Insert, after Evict when the map is full. Both
 * structures must hold the same nodes.
 */
namespace Kiv.Cache;

using System.Diagnostics.CodeAnalysis;

/// <summary>
/// The base of both bounded caches. They differ in what counts as a use and in which entry is evicted.
/// </summary>
public abstract class BoundedCache<K, V, N>(int capacity, Action<K, V>? onRemoveCallback) : ICache<K, V>
    where K : notnull
    where N : CacheNode<K, V, N>
{
    private readonly Dictionary<K, N> map = new(capacity);

    public bool Contains(K key) => map.ContainsKey(key);

    public bool Get(K key, [MaybeNullWhen(false)] out V value)
    {
        value = default;
        if (!map.TryGetValue(key, out var node))
            return false;
        Touch(node);
        value = node.Value;
        return true;
    }

    public void Add(K key, V value)
    {
        if (capacity == 0)
            return;
        if (map.TryGetValue(key, out var known))
        {
            known.Value = value;
            Touch(known);
            return;
        }
        // Evicting before the insert keeps the count within capacity and the new entry from being
        // the victim.
        if (map.Count == capacity)
        {
            var evicted = Evict();
            map.Remove(evicted.Key);
            onRemoveCallback?.Invoke(evicted.Key, evicted.Value);
        }
        map.Add(key, Insert(key, value));
    }

    protected abstract N Insert(K key, V value);
    protected abstract void Touch(N node);
    protected abstract N Evict();
}
