namespace Hexmarch.Servers;

using System.Diagnostics;

/// <summary>The game's own program, started as a room host for a development server. Disposing it ends the process.</summary>
public sealed class RoomHostProcess : IDisposable
{
    private readonly Process _process;

    /// <param name="output">Gets every line that the host writes, on a thread of its own.</param>
    public RoomHostProcess(
        string program,
        string serverAddress,
        string managerToken,
        string dataFolder,
        Action<string> output
    )
    {
        var start = new ProcessStartInfo(program, ["-clientserver", "-server", serverAddress, "-cs-no-restart"])
        {
            RedirectStandardOutput = true,
            RedirectStandardError = true,
            Environment = { ["HEXMARCH_MANAGER_TOKEN"] = managerToken, ["HEXMARCH_DATA"] = dataFolder },
        };
        _process = Process.Start(start)!;
        _process.OutputDataReceived += Forward;
        _process.ErrorDataReceived += Forward;
        _process.BeginOutputReadLine();
        _process.BeginErrorReadLine();

        void Forward(object sender, DataReceivedEventArgs line)
        {
            if (line.Data is not null)
                output(line.Data);
        }
    }

    /// <summary>Null while the host runs.</summary>
    public int? ExitCode => _process.HasExited ? _process.ExitCode : null;

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
    }
}
