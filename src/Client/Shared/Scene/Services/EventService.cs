namespace Kiv;

using Hexmarch;

/// <summary>
/// The scene's event bus. An event has a type, a category (0 for none) and a value. It is dispatched synchronously to
/// the listeners for its kind of value: none, text, float, int, bool, <see cref="Json"/>, or any other object.
/// Listeners of a whole type run before those of one category. Registering returns the id that Off takes.
/// </summary>
public sealed class EventService : GameService
{
    private const int AnyCategory = -1;
    private const int IdLength = 8;

    // Copy-on-write, so an emission calls exactly the listeners that were registered when it began.
    private readonly Dictionary<(byte Type, int Category), Event[]> _events = [];

    /// <param name="Wanted">what the handler takes: of the kind "any object", it hears only objects of this class</param>
    private sealed record Event(string Key, Type Kind, Type Wanted, Delegate Handler, bool Once)
    {
        public bool Takes(object? value) =>
            Kind != typeof(object) || (value is null ? !Wanted.IsValueType : Wanted.IsInstanceOfType(value));
    }

    public static EventService single { get; private set; } = new();

    public void OnInit() { }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    public string On(byte type, byte category, Action handler, bool once = false) =>
        Add(type, category, typeof(void), typeof(void), handler, once);

    public string On(byte type, Action<byte> handler, bool once = false) =>
        Add(type, AnyCategory, typeof(void), typeof(void), handler, once);

    public string On<T>(byte type, byte category, Action<T> handler, bool once = false) =>
        Add(type, category, KindOf<T>(), typeof(T), handler, once);

    public string On<T>(byte type, Action<byte, T> handler, bool once = false) =>
        Add(type, AnyCategory, KindOf<T>(), typeof(T), handler, once);

    public string Once(byte type, byte category, Action handler) => On(type, category, handler, once: true);

    public string Once(byte type, Action<byte> handler) => On(type, handler, once: true);

    public string Once<T>(byte type, byte category, Action<T> handler) => On(type, category, handler, once: true);

    public string Once<T>(byte type, Action<byte, T> handler) => On(type, handler, once: true);

    public void Off(byte type, string? id) => Remove(type, AnyCategory, id);

    public void Off(byte type, byte category, string? id) => Remove(type, category, id);

    /// <summary>Emits the integer 0 without a category.</summary>
    public void Emit(byte type) => Emit(type, 0, 0);

    public void Emit<T>(byte type, T value) => Emit(type, 0, value);

    public void Emit(byte type, byte category)
    {
        Call(type, AnyCategory, typeof(void), category, 0);
        if (category != 0)
            Call(type, category, typeof(void), category, 0);
    }

    public void Emit<T>(byte type, byte category, T value)
    {
        Call(type, AnyCategory, KindOf<T>(), category, value);
        if (category != 0)
            Call(type, category, KindOf<T>(), category, value);
    }

    private void Call<T>(byte type, int list, Type kind, byte category, T value)
    {
        foreach (var listener in Listeners(type, list))
        {
            if (listener.Kind != kind || !listener.Takes(value))
                continue;
            if (listener.Once)
                Remove(type, list, listener.Key);
            switch (listener.Handler)
            {
                case Action plain:
                    plain();
                    break;
                case Action<byte> withCategory when kind == typeof(void):
                    withCategory(category);
                    break;
                case Action<T> withValue:
                    withValue(value);
                    break;
                case Action<byte, T> withBoth:
                    withBoth(category, value);
                    break;
                // The emitter has declared a wider class than the listener.
                default:
                    listener.Handler.DynamicInvoke(list == AnyCategory ? [category, value] : [value]);
                    break;
            }
        }
    }

    private string Add(byte type, int list, Type kind, Type wanted, Delegate handler, bool once)
    {
        var key = StringTools.GenerateStr(IdLength);
        _events[(type, list)] = [.. Listeners(type, list), new(key, kind, wanted, handler, once)];
        return key;
    }

    private void Remove(byte type, int list, string? id) =>
        _events[(type, list)] = Array.FindAll(Listeners(type, list), listener => listener.Key != id);

    private Event[] Listeners(byte type, int list) => _events.GetValueOrDefault((type, list), []);

    private static Type KindOf<T>()
    {
        var type = typeof(T);
        var isOwnKind =
            type == typeof(string)
            || type == typeof(float)
            || type == typeof(int)
            || type == typeof(bool)
            || type == typeof(Json);
        return isOwnKind ? type : typeof(object);
    }
}
