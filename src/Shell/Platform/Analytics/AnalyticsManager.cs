namespace Kiv;

using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Hexmarch;
using Parameters = Dictionary<string, object?>;

/// <summary>
/// Takes analytics events from any thread and hands them, once a frame, to the providers that
/// <see cref="AnalyticsSettings"/> switches on. Events before <see cref="Init"/> are dropped, so a room host keeps none.
/// </summary>
public sealed class AnalyticsManager : GameManager
{
    /// <summary>An event whose name starts so is a step of a timed activity.</summary>
    public const string ActivityPrefix = "activity:";

    private const string Step = "step";
    private const string StepLabel = "step_label";

    public static readonly OrderedDictionary<AnalyticsProvider, AnalyticsAdapt> map = [];

    private static readonly ConcurrentQueue<EventMessage> eventQueue = new();

    /// <summary>What every event carries. Replaced as a whole, since other threads read it.</summary>
    private static volatile Parameters? eventParam;

    private readonly record struct EventMessage(string type, Parameters param);

    [AllowNull]
    public static AnalyticsSettings settings
    {
        get => field ??= SettingsAsset.Load<AnalyticsSettings>(LogTools.Error);
        set;
    }

    /// <summary>The providers that the channel allows. Our own backend needs no leave of the channel.</summary>
    public static List<AnalyticsProvider>? allow { get; set; }

    /// <summary>Set in debug mode: purchases are not reported.</summary>
    public static bool Ignore { get; set; }

    public static void Init()
    {
        eventParam = new()
        {
            ["Version"] = Machine.Version,
            ["Platform"] = Machine.Platform,
            ["Device"] = Machine.DeviceModel,
        };
        if (settings.tapDB && allow?.Contains(AnalyticsProvider.TapDB) == true)
            map[AnalyticsProvider.TapDB] = new TapDBAnalytics();
        if (settings.ashWyrm)
            map[AnalyticsProvider.Ashwyrm] = new AshwyrmAnalytics();
        GameCenter.single.RegisterManager(new AnalyticsManager());
    }

    /// <summary>Adds a parameter to all later events. After <see cref="Init"/>, once for each key.</summary>
    public static void RegisterDefault(string key, object? value) => eventParam = new(eventParam!) { { key, value } };

    /// <param name="param">Stays as it is: callers also send it to the servers. Its values win over the defaults.</param>
    public static void Event(string type, Parameters? param = null)
    {
        if (type.StartsWith(ActivityPrefix, StringComparison.Ordinal))
        {
            Activity(type[ActivityPrefix.Length..], StepOf(param), LabelOf(param), param);
            return;
        }
        LogTools.Log("event:" + type);
        Enqueue(type, new(param ?? []));
    }

    public static void Activity(string name, int step, string? label, Parameters? param = null)
    {
        LogTools.Log($"activity:{name} step:{step}");
        var all = new Parameters(param ?? []);
        all.TryAdd(Step, step);
        all.TryAdd(StepLabel, label ?? "");
        Enqueue(ActivityPrefix + name, all);
    }

    /// <summary>Reaches the providers at once, on the caller's thread.</summary>
    public static void Purchase(string productId, float price, Parameters? param = null)
    {
        if (!Ignore)
            Tell(adapter => adapter.Purchase(productId, price, param ?? []));
    }

    public static void Send()
    {
        while (eventQueue.TryDequeue(out var message))
        {
            var (type, param) = message;
            if (type.StartsWith(ActivityPrefix, StringComparison.Ordinal))
                Tell(adapter => adapter.Activity(type[ActivityPrefix.Length..], StepOf(param), LabelOf(param), param));
            else
                Tell(adapter => adapter.Event(type, param));
        }
    }

    public void OnInit() { }

    public Task OnUpdate()
    {
        Send();
        return Task.CompletedTask;
    }

    public void OnDestroy() { }

    internal static void Reset()
    {
        eventParam = null;
        eventQueue.Clear();
        map.Clear();
        settings = null;
        allow = null;
    }

    private static void Enqueue(string type, Parameters param)
    {
        if (eventParam is not { } defaults)
            return;
        foreach (var (key, value) in defaults)
            param.TryAdd(key, value);
        eventQueue.Enqueue(new(type, param));
    }

    private static void Tell(Action<AnalyticsAdapt> report)
    {
        foreach (var (provider, adapter) in map)
        {
            try
            {
                report(adapter);
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"the analytics provider {provider} failed");
            }
        }
    }

    private static int StepOf(Parameters? param) =>
        Convert.ToInt32(param?.GetValueOrDefault(Step), CultureInfo.InvariantCulture);

    private static string LabelOf(Parameters? param) => param?.GetValueOrDefault(StepLabel)?.ToString() ?? "";
}
