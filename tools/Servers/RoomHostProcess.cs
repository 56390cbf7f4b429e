namespace Hexmarch.Servers;

using System.ComponentModel;
using System.Diagnostics;

/// <summary>The game's own program, started as a room host for a development server. Disposing it ends the process.</summary>
public sealed class RoomHostProcess : IDisposable
{
    private const int ShortestPause = 10,
        LongestPause = 300;

    private readonly ProcessStartInfo _start;
    private readonly Action<Severity, string> _output;
    private readonly TimeProvider _time;
    private Process _process;
    private TimeSpan _startedAt;

    /// <summary>Null while the host runs, and until its end has been noticed.</summary>
    private TimeSpan? _nextStart;

    /// <summary>Seconds until the next start, if the last one does not bring a host that runs for a minute.</summary>
    private int _pause;

    /// <param name="output">Gets every line that the host writes, on a thread of its own. Only its errors are no mere information.</param>
    public RoomHostProcess(
        string program,
        string serverAddress,
        string managerToken,
        string dataFolder,
        Action<Severity, string> output,
        TimeProvider? time = null
    )
    {
        _time = time ?? TimeProvider.System;
        _output = output;
        _start = new(program, ["-clientserver", "-server", serverAddress])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            Environment =
            {
                ["HEXMARCH_MANAGER_TOKEN"] = managerToken,
                ["HEXMARCH_DATA"] = dataFolder,
                ["HEXMARCH_ENDS_WITH_INPUT"] = "1",
            },
        };
        _process = Start();
    }

    /// <summary>Called once for each process that has ended by itself.</summary>
    public Action? Ended { get; init; }

    /// <summary>Not the date, which may be set back by years.</summary>
    private TimeSpan Now => _time.GetElapsedTime(0);

    /// <summary>Null while the host runs.</summary>
    public int? ExitCode => _process.HasExited ? _process.ExitCode : null;

    /// <summary>
    /// Starts it again if it has ended by itself: without a host nobody gets a ranked match. While hosts end within a minute, or
    /// cannot be started, each has to wait longer than the one before. Call it every few seconds.
    /// </summary>
    public void Revive()
    {
        if (ExitCode is not { } code)
            return;
        var now = Now;
        if (_nextStart is null)
        {
            if (now - _startedAt >= TimeSpan.FromMinutes(1))
                _pause = 0;
            _nextStart = now + TimeSpan.FromSeconds(_pause);
            PlatformLog.Warning($"[Servers] the room host has ended with code {code}; the next starts in {_pause} s");
            Ended?.Invoke();
        }
        if (now < _nextStart)
            return;
        _pause = Math.Clamp(2 * _pause, ShortestPause, LongestPause);
        var ended = _process;
        try
        {
            _process = Start();
            _nextStart = null;
            ended.Dispose();
        }
        catch (Win32Exception error)
        {
            // The program may just be built anew. The servers go on without a host.
            PlatformLog.Error(error, "the room host cannot be started");
            _nextStart = now + TimeSpan.FromSeconds(_pause);
        }
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
    }

    private Process Start()
    {
        var process = Process.Start(_start)!;
        _startedAt = Now;
        process.OutputDataReceived += (_, line) => Forward(Severity.Info, line.Data);
        process.ErrorDataReceived += (_, line) => Forward(Severity.Error, line.Data);
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
        return process;

        void Forward(Severity level, string? line)
        {
            if (line is not null)
                _output(level, line);
        }
    }
}
