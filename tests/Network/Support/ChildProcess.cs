namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Diagnostics;

/// <summary>A program that a test has started, with the lines that it prints.</summary>
public sealed class ChildProcess : IDisposable
{
    private readonly Process _process;

    public ChildProcess(string program, params string[] arguments)
    {
        _process = Process.Start(
            new ProcessStartInfo(program, arguments) { RedirectStandardOutput = true, RedirectStandardError = true }
        )!;
        _process.OutputDataReceived += Note;
        _process.ErrorDataReceived += Note;
        _process.BeginOutputReadLine();
        _process.BeginErrorReadLine();
    }

    public ConcurrentQueue<string> Lines { get; } = [];

    /// <summary>The rest of the first line that begins with the word; null before there is one.</summary>
    public string? Said(string word)
    {
        var hasExited = _process.HasExited;
        if (hasExited)
            _process.WaitForExit();
        var line = Lines.FirstOrDefault(line => line.StartsWith(word + " "));
        Assert.False(line is null && hasExited, $"It ended without saying \"{word}\":\n{this}");
        return line?[(word.Length + 1)..];
    }

    public bool Succeeds()
    {
        _process.WaitForExit();
        return _process.ExitCode == 0;
    }

    public void Dispose() => _process.Kill();

    public override string ToString() => string.Join('\n', Lines.TakeLast(30));

    private void Note(object sender, DataReceivedEventArgs line) => Lines.Enqueue(line.Data ?? "");
}
