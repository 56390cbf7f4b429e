namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// What the player does in the interface, by the event key of the element: clicks, changed values and other events.
/// Each comes alone, or with the element's key or its place in a list.
/// </summary>
public sealed partial class BasePage
{
    private readonly Registry<string, UIAction> actions;

    /// <summary>Event keys whose changed values are passwords or tokens.</summary>
    private readonly HashSet<string> _secretKeys = [];

    /// <summary>The handlers of one event key.</summary>
    private sealed class UIAction
    {
        public readonly Handlers Click = new();
        public readonly Handlers Change = new();
        private readonly Dictionary<UIEvent, Handlers> _events = [];

        public IEnumerable<NodeAction> Handled
        {
            get
            {
                if (!Click.IsEmpty)
                    yield return NodeAction.Click;
                if (!Change.IsEmpty)
                    yield return NodeAction.Change;
                foreach (var (kind, handlers) in _events)
                {
                    if (!handlers.IsEmpty)
                        yield return kind;
                }
            }
        }

        public Handlers Event(UIEvent kind) => _events.TryGetValue(kind, out var known) ? known : _events[kind] = new();
    }

    public void OnClick(string k, Action handler) => actions[k].Click.Set(handler);

    public void OnClick(string k, Action<string> handler) => actions[k].Click.Set(handler);

    public void OnClick(string k, Action<int> handler) => actions[k].Click.Set(handler);

    public void OnClick(string k, Action<Json> handler) => actions[k].Click.Set(handler);

    public void OnClick(string k, Action<SceneObject> handler) => actions[k].Click.Set(handler);

    public void OnClick(string k, Action<string, string> handler) => actions[k].Click.Set(handler);

    public void OnClick(string k, Action<string, int> handler) => actions[k].Click.Set(handler);

    public void OnChange(string k, Action<string> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<bool> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<float> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<int> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<Json> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<string, string> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<string, bool> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<string, float> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<string, int> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<string, Json> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<int, string> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<int, bool> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<int, float> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<int, int> handler) => actions[k].Change.Set(handler);

    public void OnChange(string k, Action<int, Json> handler) => actions[k].Change.Set(handler);

    public void OnEvent(string k, UIEvent kind, Action handler) => actions[k].Event(kind).Set(handler);

    public void OnEvent(string k, UIEvent kind, Action<string> handler) => actions[k].Event(kind).Set(handler);

    public void OnEvent(string k, UIEvent kind, Action<int> handler) => actions[k].Event(kind).Set(handler);

    /// <summary>Keeps what is typed under this event key out of the log.</summary>
    public void MarkSecret(string k) => _secretKeys.Add(k);

    /// <summary>Whether the key has a click handler of this form.</summary>
    public bool HandlesClick<THandler>(string k)
        where THandler : Delegate => actions[k].Click.Get<THandler>() is not null;

    /// <summary>Everything that the page has a handler for.</summary>
    public IEnumerable<(string EventKey, NodeAction Action)> HandledActions =>
        actions.Entries.SelectMany(entry => entry.Value.Handled.Select(action => (entry.Key, action)));

    // The value's own type chooses among the handlers of a key.
    public void Click(string k) => Tell(actions[k].Click, "OnClick", k);

    public void Click<T>(string k, T value) => Tell(actions[k].Click, "OnClick", k, NameOf<T>(), value);

    public void Click<T>(string k, string key, T value) =>
        Tell(actions[k].Click, "OnClick", k, key, NameOf<T>(), value);

    public void Change<T>(string k, T value) => Tell(actions[k].Change, "OnChange", k, "value", value);

    public void Change<T>(string k, string key, T value) => Tell(actions[k].Change, "OnChange", k, key, "value", value);

    public void Change<T>(string k, int index, T value)
    {
        LogTools.Action("OnChange action->{0} index->{1} value->{2}", [k, index, Loggable(k, value)]);
        actions[k].Change.Get<Action<int, T>>()?.Invoke(index, value);
    }

    public void Event(string k, UIEvent kind) => Tell(actions[k].Event(kind), "OnEvent", k);

    public void Event(string k, UIEvent kind, string key) => Tell(actions[k].Event(kind), "OnEvent", k, "key", key);

    public void Event(string k, UIEvent kind, int index) => Tell(actions[k].Event(kind), "OnEvent", k, "index", index);

    private static void Tell(Handlers handlers, string what, string k)
    {
        LogTools.Action("{0} action->{1}", [what, k]);
        handlers.Get<Action>()?.Invoke();
    }

    private void Tell<T>(Handlers handlers, string what, string k, string name, T value)
    {
        LogTools.Action("{0} action->{1} {2}->{3}", [what, k, name, Loggable(k, value)]);
        handlers.Get<Action<T>>()?.Invoke(value);
    }

    private void Tell<T>(Handlers handlers, string what, string k, string key, string name, T value)
    {
        LogTools.Action("{0} action->{1} key->{2} {3}->{4}", [what, k, key, name, Loggable(k, value)]);
        handlers.Get<Action<string, T>>()?.Invoke(key, value);
    }

    private object? Loggable(string k, object? value) => _secretKeys.Contains(k) ? "***" : value;

    private static string NameOf<T>()
    {
        if (typeof(T) == typeof(int))
            return "index";
        if (typeof(T) == typeof(string))
            return "data";
        if (typeof(T) == typeof(Json))
            return "json";
        return "obj";
    }
}
