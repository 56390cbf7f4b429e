namespace Hexmarch;

using System.Runtime.InteropServices;

/// <summary>Looks for a screen before the window system does: where there is none, it would take the whole program down.</summary>
internal static partial class Screens
{
    /// <summary>
    /// Opens the window if there is a screen. The look at it lasts until then: a screen that nobody looks at may start anew.
    /// </summary>
    public static bool Open(Action openWindow)
    {
        if (!OperatingSystem.IsLinux()) { openWindow(); return true; }
        try
        {
            var screen = XOpenDisplay(0);
            if (screen == 0) return false;
            openWindow();
            XCloseDisplay(screen);
            return true;
        }
        catch (DllNotFoundException) { return false; }
    }

    [LibraryImport("libX11.so.6")] private static partial nint XOpenDisplay(nint name);
    [LibraryImport("libX11.so.6")] private static partial int XCloseDisplay(nint screen);
}
