namespace Hexmarch.Engine;

using System.Runtime.InteropServices;

/// <summary>
/// What the window library does not tell. Without a screen it would take the whole program down, so we look for one first.
/// </summary>
internal static partial class Screens
{
    /// <summary>
    /// Opens the window if there is a screen. The look at it lasts until then: a screen that nobody looks at may start anew.
    /// </summary>
    public static bool Open(Action openWindow)
    {
        if (!OperatingSystem.IsLinux())
        {
            openWindow();
            return true;
        }
        try
        {
            var screen = XOpenDisplay(0);
            if (screen == 0)
                return false;
            openWindow();
            XCloseDisplay(screen);
            return true;
        }
        catch (DllNotFoundException)
        {
            return false;
        }
    }

    /// <summary>
    /// If the machine has no graphics card and the processor draws the open window, smooth edges are switched off: they would
    /// cost as much as everything else together.
    /// </summary>
    public static bool EaseWithoutCard()
    {
        const int Renderer = 0x1F01,
            Multisample = 0x809D;
        try
        {
            if (
                !OperatingSystem.IsLinux()
                || Marshal.PtrToStringUTF8(glGetString(Renderer))?.Contains("llvmpipe") != true
            )
            {
                return false;
            }

            glDisable(Multisample);
            return true;
        }
        catch (DllNotFoundException)
        {
            return false;
        }
    }

    [LibraryImport("libGL.so.1")]
    private static partial nint glGetString(int what);

    [LibraryImport("libGL.so.1")]
    private static partial void glDisable(int what);

    [LibraryImport("libX11.so.6")]
    private static partial nint XOpenDisplay(nint name);

    [LibraryImport("libX11.so.6")]
    private static partial int XCloseDisplay(nint screen);
}
