namespace Core.Utils;

/// <summary>
/// Named events with up to three arguments. Only listeners with a matching signature are called, the last one added
/// first.
/// </summary>
public sealed class EventDispatcher
{
    private readonly Dictionary<string, List<Delegate>> _listeners = [];

    public void On(string name, Delegate callback)
    {
        if (!_listeners.TryGetValue(name, out var callbacks))
            _listeners[name] = callbacks = [];
        callbacks.Add(callback);
    }

    /// <summary>Removes one registration of the callback, even if it was added several times.</summary>
    public void Off(string name, Delegate callback) => _listeners.GetValueOrDefault(name)?.Remove(callback);

    public void AddListener(string name, Delegate callback) => On(name, callback);

    public void RemoveListener(string name, Delegate callback) => Off(name, callback);

    public void OffAll(string name) => _listeners.GetValueOrDefault(name)?.Clear();

    public void Clear() => _listeners.Clear();

    public void Emit(string name) => Each<Action>(name, call => call());

    public void Emit<T1>(string name, T1 a1) => Each<Action<T1>>(name, call => call(a1));

    public void Emit<T1, T2>(string name, T1 a1, T2 a2) => Each<Action<T1, T2>>(name, call => call(a1, a2));

    public void Emit<T1, T2, T3>(string name, T1 a1, T2 a2, T3 a3) =>
        Each<Action<T1, T2, T3>>(name, call => call(a1, a2, a3));

    // Iterates backwards, so that listeners may be added or removed during the call.
    private void Each<T>(string name, Action<T> invoke)
        where T : Delegate
    {
        if (!_listeners.TryGetValue(name, out var callbacks))
            return;
        for (var i = callbacks.Count - 1; i >= 0; i--)
        {
            if (i < callbacks.Count && callbacks[i] is T callback)
                invoke(callback);
        }
    }
}
