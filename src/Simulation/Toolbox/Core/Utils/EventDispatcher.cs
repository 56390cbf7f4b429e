namespace Core.Utils;

using System.Reflection;

/// <summary>
/// Named events with up to three arguments. Only listeners that accept the arguments are called, the last one added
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

    public void Emit(string name) => Call(name);

    public void Emit<T1>(string name, T1 a1) => Call(name, a1);

    public void Emit<T1, T2>(string name, T1 a1, T2 a2) => Call(name, a1, a2);

    public void Emit<T1, T2, T3>(string name, T1 a1, T2 a2, T3 a3) => Call(name, a1, a2, a3);

    // Iterates backwards, so that listeners may be added or removed during the call.
    private void Call(string name, params object?[] arguments)
    {
        if (!_listeners.TryGetValue(name, out var callbacks))
            return;
        for (var i = callbacks.Count - 1; i >= 0; i--)
        {
            if (i >= callbacks.Count)
                continue;
            var invoke = callbacks[i].GetType().GetMethod("Invoke")!;
            var types = invoke.GetParameters().Select(parameter => parameter.ParameterType).ToList();
            if (types.Count == arguments.Length && types.Zip(arguments, Accepts).All(accepted => accepted))
                invoke.Invoke(callbacks[i], BindingFlags.DoNotWrapExceptions, null, arguments, null);
        }
    }

    private static bool Accepts(Type type, object? value) =>
        value is null
            ? !type.IsValueType || Nullable.GetUnderlyingType(type) is not null
            : type.IsInstanceOfType(value);
}
