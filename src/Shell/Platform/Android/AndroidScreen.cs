/*
 * Changes the flags of the activity's window, which is fetched anew for each call and handled in
 * work posted to the plug-in host.
 */
namespace Kiv;

using Hexmarch;

/// <summary>The status bar and the window flags of a phone. On a desktop nothing happens.</summary>
public static class AndroidScreen
{
    private const int ForceNotFullscreen = 1 << 11;
    private const int TranslucentStatus = 1 << 26;
    private const int LayoutInScreen = 1 << 8;

    public static void HideStatusBar() => ChangeStatusBar("clearFlags", "hide status bar");

    public static void ShowStatusBar() => ChangeStatusBar("addFlags", "show status bar");

    /// <summary>Replaces all flags of the window.</summary>
    public static void SafeArea(bool isSetNotchScreen) =>
        OnWindow(
            (host, window) =>
            {
                var attributes = host.Call(window, "getAttributes")!;
                // Writes the whole field, so a bit that ShowStatusBar added is gone afterwards;
                // setAttributes then hands the changed object back to the window.
                host.SetField(attributes, "flags", isSetNotchScreen ? TranslucentStatus : LayoutInScreen);
                host.Call(window, "setAttributes", attributes);
            }
        );

    private static void ChangeStatusBar(string method, string logged) =>
        OnWindow(
            (host, window) =>
            {
                // Touches this one bit and leaves the window's other flags; the log line follows
                // only when the call did not throw.
                host.Call(window, method, ForceNotFullscreen);
                PlatformLog.Info(logged);
            }
        );

    private static void OnWindow(Action<IPluginHost, object> work) =>
        Plugins.Post(host => work(host, host.Call(host.Activity, "getWindow")!));
}
