namespace Kiv;

using Hexmarch;

/// <summary>A small event hub: events by name, with one handler for each type of value.</summary>
public sealed class EasyEvent
{
    private readonly Dictionary<string, Handlers> eventMap = [];

    public void On(string key, Action handler) => Of(key).Set(handler);

    public void On(string key, Action<string> handler) => Of(key).Set(handler);

    public void On(string key, Action<bool> handler) => Of(key).Set(handler);

    public void On(string key, Action<float> handler) => Of(key).Set(handler);

    public void On(string key, Action<int> handler) => Of(key).Set(handler);

    public void On(string key, Action<Json> handler) => Of(key).Set(handler);

    public void Emit(string key) => eventMap.GetValueOrDefault(key)?.Get<Action>()?.Invoke();

    public void Emit<T>(string key, T value) => eventMap.GetValueOrDefault(key)?.Get<Action<T>>()?.Invoke(value);

    public void Off(string key) => eventMap.Remove(key);

    private Handlers Of(string key) => eventMap.TryGetValue(key, out var known) ? known : eventMap[key] = new();
}
