namespace Hexmarch.Engine;

using System.Diagnostics;

/// <summary>Application events: focus, pause, quit. They are raised in the input step of a frame.</summary>
public static class App
{
    private static bool _isFocused;
    private static bool _hasStarted;
    private static bool _wasSuspended;

    /// <summary>The window gained or lost the focus. The first listener is told that it has the focus.</summary>
    public static event Action<bool>? FocusChanged;

    /// <summary>
    /// True, then false, after the process was suspended, for example while the machine slept: connections are stale
    /// then. A hidden window is no pause. The first listener is told that the program runs.
    /// </summary>
    public static event Action<bool>? Paused;

    /// <summary>The program is about to end.</summary>
    public static event Action? Quitting;

    /// <summary>Asked when the player closes the window. False keeps it open, for a question about unsaved work.</summary>
    public static Func<bool>? MayClose { get; set; }

    /// <summary>Shows a web address that <see cref="OpenLink"/> has checked.</summary>
    public static Action<string> Browser { get; set; } =
        static address => Process.Start(new ProcessStartInfo(address) { UseShellExecute = true })?.Dispose();

    /// <summary>The link by which the program was started; empty without one.</summary>
    public static string StartLink => Machine.CommandLine.FirstOrDefault(word => word.Contains("://")) ?? "";

    /// <summary>Set when the program should end, with the code that it ends with.</summary>
    public static int? ExitCode { get; private set; }

    public static void Quit(int exitCode = 0)
    {
        if (ExitCode is not null)
            return;
        ExitCode = exitCode;
        Quitting?.Invoke();
    }

    /// <summary>What the window's close button does.</summary>
    public static void Close()
    {
        if (MayClose?.Invoke() != false)
            Quit();
    }

    public static bool IsWebLink(string? address) =>
        Uri.TryCreate(address, UriKind.Absolute, out var link) && link.Scheme is "http" or "https";

    /// <summary>Shows a web page in the player's browser. Anything but a web address is refused: it might start a program.</summary>
    public static bool OpenLink(string address)
    {
        if (!IsWebLink(address))
            return false;
        try
        {
            Browser(new Uri(address).AbsoluteUri);
            return true;
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, "no browser opened");
            return false;
        }
    }

    /// <summary>A new stage is a new run.</summary>
    internal static void Begin()
    {
        ExitCode = null;
        MayClose = null;
        _hasStarted = false;
    }

    /// <summary>The process was suspended since the last frame.</summary>
    internal static void NoteSuspension() => _wasSuspended = true;

    /// <summary>Once a frame.</summary>
    internal static void Step(bool isFocused)
    {
        if (!_hasStarted && (FocusChanged is not null || Paused is not null))
        {
            _hasStarted = true;
            _isFocused = true;
            FocusChanged?.Invoke(true);
            Paused?.Invoke(false);
        }
        if (_wasSuspended)
        {
            _wasSuspended = false;
            Paused?.Invoke(true);
            Paused?.Invoke(false);
        }
        if (isFocused == _isFocused)
            return;
        _isFocused = isFocused;
        FocusChanged?.Invoke(isFocused);
    }
}
