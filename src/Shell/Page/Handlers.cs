namespace Kiv;

/// <summary>
/// The handlers of one event: at most one for each kind of value that it carries. A later one takes the place of the
/// former; who hears "score" with a number does not hear "score" with a text.
/// </summary>
internal sealed class Handlers
{
    private readonly Dictionary<Type, Delegate> _byKind = [];

    public void Set<T>(T handler)
        where T : Delegate => _byKind[typeof(T)] = handler;

    public T? Get<T>()
        where T : Delegate => (T?)_byKind.GetValueOrDefault(typeof(T));
}
