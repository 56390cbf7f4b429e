namespace Kiv;

/// <summary>
/// The handlers of one event: at most one for each type of value. A later one replaces the former; a handler of "score"
/// with a number is not called for "score" with a text.
/// </summary>
internal sealed class Handlers
{
    private readonly Dictionary<Type, Delegate> _byKind = [];

    public bool IsEmpty => _byKind.Count == 0;

    public void Set<T>(T handler)
        where T : Delegate => _byKind[typeof(T)] = handler;

    public T? Get<T>()
        where T : Delegate => (T?)_byKind.GetValueOrDefault(typeof(T));
}
