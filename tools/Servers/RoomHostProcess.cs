namespace Hexmarch.Servers;

using System.ComponentModel;
using System.Diagnostics;

/// <summary>The game's own program, started as a room host for a development server. Disposing it ends the process.</summary>
public sealed class RoomHostProcess : IDisposable
{
    private readonly ProcessStartInfo _start;
    private readonly Action<string> _output;
    private Process _process;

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
        _start = new(program, ["-clientserver", "-server", serverAddress, "-cs-no-restart"])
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

    /// <summary>Starts it again if it has ended by itself: without a host nobody gets a ranked match.</summary>
    public void Revive()
    {
        if (ExitCode is not { } code)
            return;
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
