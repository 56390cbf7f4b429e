namespace Hexmarch.Servers;

using System.ComponentModel;
using System.Diagnostics;

/// <summary>The game's own program, started as a room host for a development server. Disposing it ends the process.</summary>
public sealed class RoomHostProcess : IDisposable
{
    private const int ShortestPause = 10,
        LongestPause = 300;

    private readonly ProcessStartInfo _start;
    private readonly Action<string> _output;
    private Process _process;
    private DateTime _startedAt;

    /// <summary>Seconds between the end of a host that has run for less than a minute and the next start.</summary>
    private int _pause;

    /// <param name="output">Gets every line that the host writes, on a thread of its own.</param>
    public RoomHostProcess(
        string program,
        string serverAddress,
        string managerToken,
        string dataFolder,
        Action<string> output
    )
    {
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

    /// <summary>Null while the host runs.</summary>
    public int? ExitCode => _process.HasExited ? _process.ExitCode : null;

    /// <summary>
    /// Starts it again if it has ended by itself: without a host nobody gets a ranked match. One that ends at once, again and again,
    /// has to wait longer each time.
    /// </summary>
    public void Revive()
    {
        if (ExitCode is not { } code)
            return;
        var hasEndedAtOnce = _process.ExitTime - _startedAt < TimeSpan.FromMinutes(1);
        if (hasEndedAtOnce && DateTime.Now - _process.ExitTime < TimeSpan.FromSeconds(_pause))
            return;
        _pause = hasEndedAtOnce ? Math.Clamp(2 * _pause, ShortestPause, LongestPause) : 0;
        PlatformLog.Warning($"[Servers] the room host has ended with code {code} and is started again");
        var ended = _process;
        try
        {
            _process = Start();
            ended.Dispose();
        }
        catch (Win32Exception error)
        {
            // The program may just be built anew. The servers go on without a host.
            PlatformLog.Error(error, "the room host cannot be started");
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
        _startedAt = DateTime.Now;
        process.OutputDataReceived += Forward;
        process.ErrorDataReceived += Forward;
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
        return process;

        void Forward(object sender, DataReceivedEventArgs line)
        {
            if (line.Data is not null)
                _output(line.Data);
        }
    }
}
