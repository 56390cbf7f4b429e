namespace Kiv.Cache;

using System.Diagnostics.CodeAnalysis;

/// <summary>A cache with a fixed capacity that evicts one entry for each further one. Not thread-safe.</summary>
public interface ICache<K, V>
    where K : notnull
{
    bool Get(K key, [MaybeNullWhen(false)] out V value);
    void Add(K key, V value);
    bool Contains(K key);
}
