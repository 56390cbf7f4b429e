namespace Hexmarch;

using System.Text.RegularExpressions;

public enum Severity
{
    Info,
    Warning,
    Error,
}

/// <summary>
/// The low-level log, always on and thread-safe. The console is the default sink, and the program adds a
/// <see cref="LogFile"/>; tests and the game's log view wrap or replace it.
/// </summary>
public static partial class PlatformLog
{
    /// <summary>Receives the lines, from any thread.</summary>
    public static Action<Severity, string> Sink { get; set; } = ToConsole;

    /// <summary>Raised for every error on the thread that logs it, whichever sink is in place.</summary>
    public static event Action<string>? ErrorLogged;

    public static void Info(string text) => Sink(Severity.Info, text);

    public static void Warning(string text) => Sink(Severity.Warning, text);

    public static void Error(string text)
    {
        ErrorLogged?.Invoke(text);
        Sink(Severity.Error, text);
    }

    /// <summary>
    /// For an exception that was caught so that the game can go on. It is always written, with its stack.
    /// </summary>
    public static void Error(Exception error, string where) => Error($"{where}: {error}");

    /// <summary>Collects the lines until it is disposed, then puts the former sink back.</summary>
    public static LogCapture Capture() => new();

    public static string WithoutMarkup(string text) => Markup().Replace(text, "");

    /// <summary>Colour tags, which only the game's log view understands.</summary>
    [GeneratedRegex("</?color[^>]*>")]
    private static partial Regex Markup();

    private static void ToConsole(Severity level, string text)
    {
        var stream = level == Severity.Error ? Console.Error : Console.Out;
        stream.WriteLine(WithoutMarkup(text));
    }
}

public sealed class LogCapture : IDisposable
{
    private readonly Action<Severity, string> _previousSink = PlatformLog.Sink;
    private readonly List<(Severity Level, string Text)> _lines = [];

    public LogCapture() =>
        PlatformLog.Sink = (level, text) =>
        {
            lock (_lines)
                _lines.Add((level, text));
        };

    public IReadOnlyList<(Severity Level, string Text)> Lines
    {
        get
        {
            lock (_lines)
                return [.. _lines];
        }
    }
    public IEnumerable<string> Texts => Lines.Select(line => line.Text);

    public void Dispose() => PlatformLog.Sink = _previousSink;
}
