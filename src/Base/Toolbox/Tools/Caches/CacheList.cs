namespace Kiv.Cache;

/// <summary>An entry of a cache and its neighbours in the list.</summary>
public abstract class CacheNode<K, V, N>(K key, V value)
    where N : CacheNode<K, V, N>
{
    public K Key { get; set; } = key;
    public V Value { get; set; } = value;
    public N? Previous { get; set; }
    public N? Next { get; set; }
}

/// <summary>A doubly linked list with two sentinel nodes; the entry last moved to the top is first.</summary>
public abstract class CacheList<K, V, N>
    where N : CacheNode<K, V, N>, new()
{
    public N Head { get; } = new();
    public N Tail { get; } = new();
    public int Count { get; private set; }

    protected CacheList()
    {
        Head.Next = Tail;
        Tail.Previous = Head;
    }

    public void AddToTop(N node)
    {
        var first = Head.Next!;
        node.Previous = Head;
        node.Next = first;
        Head.Next = node;
        first.Previous = node;
        Count++;
    }

    public void RemoveNode(N node)
    {
        node.Previous!.Next = node.Next;
        node.Next!.Previous = node.Previous;
        node.Previous = null;
        node.Next = null;
        Count--;
    }

    protected N RemoveLast()
    {
        var last = Tail.Previous!;
        RemoveNode(last);
        return last;
    }
}
