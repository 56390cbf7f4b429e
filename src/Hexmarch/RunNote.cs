namespace Hexmarch;

using System.Runtime.InteropServices;
using Hexmarch.Engine;
using Kiv;
using Microsoft.Win32;

/// <summary>
/// A file in the data folder that is there as long as the game runs, and holds what the log should say if the game cannot
/// end in order. A fault in native code, a killed process and a power cut leave it behind, and the next start finds it.
/// </summary>
internal sealed class RunNote : IDisposable
{
    /// <summary>The file's time is the last sign of life.</summary>
    private static readonly TimeSpan Heartbeat = TimeSpan.FromSeconds(5);

    private readonly string _path = Path.Combine(Machine.DataFolder, "running");
    private readonly Lock _gate = new();
    private readonly Timer _timer;
    private readonly PosixSignalRegistration[] _signals;
    private string _reason =
        "without a word: by a fault in native code, such as the graphics driver's, or it was killed";
    private bool _isOver;

    /// <summary>Create it before the new log replaces that of the last run.</summary>
    public RunNote()
    {
        FoundCrash = File.Exists(_path);
        if (FoundCrash)
            TryChange(() => LogFile.AddLastLine(File.GetLastWriteTime(_path), File.ReadAllText(_path)));
        _timer = new(_ => Write(), null, TimeSpan.Zero, Heartbeat);
        AppDomain.CurrentDomain.UnhandledException += (_, _) =>
        {
            _reason = "by the error above";
            Write();
        };
        // Ctrl+C, a closed terminal and a log-out are the player's choice.
        PosixSignal[] choices = [PosixSignal.SIGINT, PosixSignal.SIGHUP, PosixSignal.SIGTERM];
        _signals = [.. choices.Select(signal => PosixSignalRegistration.Create(signal, _ => Remove()))];
        // A program with a window gets no signal there.
        if (OperatingSystem.IsWindows())
            SystemEvents.SessionEnded += (_, _) => Remove();
    }

    /// <summary>The last run has left its note.</summary>
    public bool FoundCrash { get; }

    public void Dispose()
    {
        Remove();
        _timer.Dispose();
        foreach (var signal in _signals)
            signal.Dispose();
    }

    private void Write()
    {
        var system = $"{RuntimeInformation.OSDescription} {RuntimeInformation.OSArchitecture}";
        var text =
            $"The game ended {_reason}. Scene: {History.CurrentScene}. Hexmarch {Machine.Version}, {system}, {GameWindow.Driver}";
        lock (_gate)
        {
            if (!_isOver)
                TryChange(() => File.WriteAllText(_path, text));
        }
    }

    private void Remove()
    {
        lock (_gate)
        {
            _isOver = true;
            SafeFile.Delete(_path);
        }
    }

    /// <summary>Neither a full disk nor a file that is in use may end the game.</summary>
    private static void TryChange(Action change)
    {
        try
        {
            change();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Warning($"The note that the game runs could not be changed: {error.Message}");
        }
    }
}
