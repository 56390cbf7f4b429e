namespace Hexmarch;

using System.Runtime.InteropServices;

/// <summary>Looks for a screen before the window system does: where there is none, it would take the whole program down.</summary>
internal static partial class Screens
{
    public static bool Exist()
    {
        if (!OperatingSystem.IsLinux()) return true;
        try
        {
            var screen = XOpenDisplay(0);
            if (screen == 0) return false;
            XCloseDisplay(screen);
            return true;
        }
        catch (DllNotFoundException) { return false; }
    }

    [LibraryImport("libX11.so.6")] private static partial nint XOpenDisplay(nint name);
    [LibraryImport("libX11.so.6")] private static partial int XCloseDisplay(nint screen);
}
