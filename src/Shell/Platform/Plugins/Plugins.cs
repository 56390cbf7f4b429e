namespace Kiv;

using System.Collections.Concurrent;
using Hexmarch;

/// <summary>The adapters' way to the plug-ins of a phone.</summary>
public static class Plugins
{
    private static readonly ConcurrentDictionary<string, PluginListener> _receivers = [];

    /// <summary>Null on a desktop.</summary>
    public static IPluginHost? Host { get; set; }

    /// <summary>For the host: a plug-in sends a text to a receiver that was named to it. From any thread.</summary>
    public static void SendMessage(string receiver, string method, string? text) =>
        _receivers.GetValueOrDefault(receiver)?.Invoke(method, [text]);

    internal static void AddReceiver(PluginListener receiver) => _receivers[receiver.Name] = receiver;

    /// <summary>Uses the host on this thread. False when there is none, or when the work throws, which is logged.</summary>
    internal static bool Try(Action<IPluginHost> work)
    {
        if (Host is not { } host)
            return false;
        try
        {
            work(host);
            return true;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "a plug-in call failed");
            return false;
        }
    }

    /// <summary>Uses the host on the phone's UI thread.</summary>
    /// <param name="failed">Runs on the main thread when the work throws, and at once when there is no host.</param>
    internal static void Post(Action<IPluginHost> work, Action? failed = null)
    {
        if (!Try(host => host.RunOnUiThread(Run)))
            failed?.Invoke();

        void Run()
        {
            if (!Try(work) && failed is not null)
                ProjectUpdateManager.single.Post(failed);
        }
    }
}
