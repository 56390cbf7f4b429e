namespace Hexmarch;

public enum LogLevel { Info, Warning, Error }

/// <summary>
/// The plain log under everything: every line of every thread ends here. The console is the first sink; tests and the
/// log view of the game listen along or take its place.
/// </summary>
public static class PlatformLog
{
    /// <summary>Where lines go. Takes lines from any thread.</summary>
    public static Action<LogLevel, string> Sink { get; set; } = ToConsole;

    public static void Info(string text) => Sink(LogLevel.Info, text);
    public static void Warning(string text) => Sink(LogLevel.Warning, text);
    public static void Error(string text) => Sink(LogLevel.Error, text);
    public static void Error(Exception error, string where) => Sink(LogLevel.Error, $"{where}: {error}");

    /// <summary>Collects the lines until it is disposed, then puts the former sink back.</summary>
    public static LogCapture Capture() => new();

    private static void ToConsole(LogLevel level, string text)
    {
        var stream = level == LogLevel.Error ? Console.Error : Console.Out;
        stream.WriteLine(text);
    }
}

public sealed class LogCapture : IDisposable
{
    private readonly Action<LogLevel, string> _before = PlatformLog.Sink;
    private readonly List<(LogLevel Level, string Text)> _lines = [];

    public LogCapture() => PlatformLog.Sink = (level, text) => { lock (_lines) _lines.Add((level, text)); };

    public IReadOnlyList<(LogLevel Level, string Text)> Lines { get { lock (_lines) return [.. _lines]; } }
    public IEnumerable<string> Texts => Lines.Select(line => line.Text);

    public void Dispose() => PlatformLog.Sink = _before;
}
