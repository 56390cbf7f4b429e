namespace Kiv;

/// <summary>The methods through which a plug-in answers. It may call them on any thread; they run on the main thread.</summary>
/// <param name="name">The Android interface, or the receiver of messages, that the plug-in knows it as.</param>
public sealed class PluginListener(string name)
{
    private readonly Dictionary<string, Delegate> _methods = [];

    public string Name => name;

    public PluginListener On(string method, Delegate handler)
    {
        _methods[method] = handler;
        return this;
    }

    /// <summary>For the host. An unknown method throws; arguments that do not fit end in the error log.</summary>
    public void Invoke(string method, params object?[] arguments)
    {
        if (!_methods.TryGetValue(method, out var handler))
            throw new MissingMethodException(name, method);
        ProjectUpdateManager.single.Post(() => handler.DynamicInvoke(arguments));
    }
}
