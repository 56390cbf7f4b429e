/*
 * Keeps running sums of scene events in one dictionary and sends each new amount to listeners.
 * Record and Event write a log line and then go through SaveLog, which adds the value to the sums
 * and emits it. The LoadLog methods read the sums.
 */
namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Tallies scene events by type and category, and tells listeners of each.</summary>
public sealed class LogService : GameService
{
    private readonly Dictionary<string, float> _store = [];
    private EventService _notices = new();

    public static LogService single { get; private set; } = new();

    public void OnInit()
    {
        _store.Clear();
        // A new EventService drops the earlier listeners, so handlers have to be registered after
        // this call.
        _notices = new();
    }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    public void OnChange(byte type, byte category, Action<float> handler) => _notices.On(type, category, handler);

    public void OnChange(byte type, Action<byte, float> handler) => _notices.On(type, handler);

    public void Record(SceneObject player, SceneObject target, byte type, byte category, float value)
    {
        PlatformLog.Info($"{player.Name} -> {target.Name}: {type} {category} {value}");
        SaveLog(type, category, value);
    }

    public void Event(SceneObject player, byte type, byte category, float value)
    {
        PlatformLog.Info($"{player.Name}: {type} {category} {value}");
        SaveLog(type, category, value);
    }

    public void SaveLog(byte type, byte category, float value)
    {
        // Each value counts twice: type 3, category 2 and value 5 add 5 to both "3*" and "3-2".
        _store[Key(type)] = LoadLog(Key(type)) + value;
        _store[Key(type, category)] = LoadLog(Key(type, category)) + value;
        // Listeners get the amount just added, not the sum. The sums are already updated, so a
        // handler can read them.
        _notices.Emit(type, category, value);
    }

    /// <summary>
    /// A type or category of 0 gives 0 without a lookup.
    /// </summary>
    public float LoadLog(byte type, byte category) => type != 0 && category != 0 ? LoadLog(Key(type, category)) : 0;

    public float LoadLog(byte type) => LoadLog(Key(type));

    /// <summary>The sum of a type ("3*") or of one of its categories ("3-2").</summary>
    public float LoadLog(string key) => _store.GetValueOrDefault(key);

    private static string Key(byte type) => $"{type}*";

    private static string Key(byte type, byte category) => $"{type}-{category}";
}
