namespace Hexmarch.Tests;

/// <summary>The errors that are logged on this thread: each battle has one.</summary>
internal sealed class ThreadErrors : IDisposable
{
    [ThreadStatic]
    private static List<string>? _errors;

    public ThreadErrors() => _errors = [];

    public Problem? First => _errors is [var first, ..] ? new("an error is logged", first) : null;

    public static void Hear(Severity level, string text)
    {
        if (level == Severity.Error)
            _errors?.Add(text);
    }

    public void Dispose() => _errors = null;
}
