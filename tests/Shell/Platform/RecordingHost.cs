namespace Hexmarch.Tests;

using Kiv;
using Kiv.TapTap;

/// <summary>A phone whose plug-ins write down every call and answer only when the test says so.</summary>
public sealed class RecordingHost : IPluginHost
{
    private readonly Dictionary<string, PluginListener> _listeners = [];

    /// <summary>Lines as "SocialSDK.authorize(2, AuthListener)": classes and interfaces without their package.</summary>
    public List<string> Calls { get; } = [];

    /// <summary>What a method returns, or throws. Any other returns its own name, as a handle.</summary>
    public Dictionary<string, object> Results { get; } = [];
    public bool IsGranted { get; set; }
    public object Activity => "activity";
    public string PackageName { get; set; } = "";
    public ITapTapSdk? TapTap { get; set; }

    /// <summary>Answers through the listener of the last call of "method" or "Class.method", on another thread.</summary>
    public void Answer(string call, string method, params object?[] arguments)
    {
        var listener = _listeners[call];
        var answer = Task.Factory.StartNew(() => listener.Invoke(method, arguments), TaskCreationOptions.LongRunning);
        answer.Wait();
    }

    public object? Call(object target, string method, params object?[] arguments)
    {
        Calls.Add($"{ShortName($"{target}")}.{method}({string.Join(", ", arguments.Select(Describe))})");
        if (arguments.LastOrDefault() is PluginListener listener)
        {
            _listeners[method] = listener;
            _listeners[$"{ShortName($"{target}")}.{method}"] = listener;
        }
        var result = Results.GetValueOrDefault(method, method);
        return result is Exception error ? throw error : result;
    }

    public object? GetField(object target, string field) => Results[field];

    public void SetField(object target, string field, object? value) => Calls.Add($"{target}.{field} = {value}");

    public void RunOnUiThread(Action work) => work();

    public bool HasPermission(string permission) => IsGranted;

    public void RequestPermission(string permission) => Calls.Add("ask " + permission);

    public void OpenLink(string link) => Calls.Add("open " + link);

    private static string ShortName(string name) => name[(name.LastIndexOf('.') + 1)..];

    private static string Describe(object? argument) =>
        argument switch
        {
            PluginListener listener => ShortName(listener.Name),
            string[] texts => string.Join('+', texts),
            _ => $"{argument}",
        };
}
