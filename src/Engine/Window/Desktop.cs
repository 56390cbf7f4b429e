namespace Hexmarch.Engine;

using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

/// <summary>What the program needs of the operating system before it has a window.</summary>
public static unsafe partial class Desktop
{
    /// <summary>The language of the user's desktop, such as "zh"; empty when the system does not tell.</summary>
    public static string PreferredLanguage()
    {
        int count;
        var locales = SDL_GetPreferredLocales(&count);
        var language = count > 0 ? Marshal.PtrToStringUTF8((nint)locales[0]->language) : null;
        SDL_free(locales);
        return language ?? "";
    }

    /// <summary>Shows a message box and waits until it is closed.</summary>
    public static void ShowError(string title, string text) =>
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_ERROR, title, text, null);

    /// <summary>On Windows a windowed program has no console of its own: it writes to the one that started it, if any.</summary>
    public static void AttachToConsole()
    {
        const int ParentProcess = -1;
        if (OperatingSystem.IsWindows())
            AttachConsole(ParentProcess);
    }

    [LibraryImport("kernel32")]
    private static partial int AttachConsole(int process);
}
