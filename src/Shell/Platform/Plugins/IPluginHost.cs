namespace Kiv;

using Kiv.TapTap;

/// <summary>
/// What a phone offers to the platform adapters: its Android classes by name, its permissions and its store kit. A
/// build for a phone puts one into <see cref="Plugins.Host"/> before the start; a desktop has none.
/// </summary>
public interface IPluginHost
{
    /// <summary>The current activity, as a target or an argument of <see cref="Call"/>.</summary>
    object Activity { get; }

    /// <summary>The application's package identifier; empty when it is not known.</summary>
    string PackageName { get; }

    /// <summary>Null in a build without the kit.</summary>
    ITapTapSdk? TapTap { get; }

    /// <summary>Throws when the class or the method is missing.</summary>
    /// <param name="target">The full name of a class for a static method, or an object that the host returned.</param>
    /// <param name="arguments">A <see cref="PluginListener"/> stands for a proxy of the interface that it names.</param>
    object? Call(object target, string method, params object?[] arguments);

    /// <param name="target">As for <see cref="Call"/>.</param>
    object? GetField(object target, string field);

    void SetField(object target, string field, object? value);

    void RunOnUiThread(Action work);

    bool HasPermission(string permission);

    /// <summary>Shows the system's question. The game is paused meanwhile.</summary>
    void RequestPermission(string permission);

    /// <summary>Opens a web page or a link into another app.</summary>
    void OpenLink(string link);
}
