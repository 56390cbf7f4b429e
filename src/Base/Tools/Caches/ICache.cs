namespace Kiv.Cache;

using System.Diagnostics.CodeAnalysis;

/// <summary>A store that holds so many entries and drops one for each further one. Not for several threads.</summary>
public interface ICache<K, V>
    where K : notnull
{
    bool Get(K key, [MaybeNullWhen(false)] out V value);
    void Add(K key, V value);
    bool Contains(K key);
}
