/*
 * Runs the program as a child process and measures until it writes the title line to its standard
 * output. AsBuilt and Published start the process within the measured time. The other two start it
 * in an iteration set-up that already waits for the window line, so only the stretch from window
 * to title counts. WaitFor reads on from where the last wait stopped, so the window line has to
 * come before the title line.
 */
namespace Hexmarch.Bench;

using System.Diagnostics;
using System.Runtime.InteropServices;
using BenchmarkDotNet.Attributes;

/// <summary>
/// How long does the program take from its start to the title, published and as ./play builds it? And how long does the
/// player look at an empty window? Run ./publish first.
/// </summary>
[WarmupCount(1)]
[IterationCount(8)]
public class StartBenchmark
{
    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("hexmarch");
    private Process? _game;

    private const string BuildFolder = "src/Hexmarch/bin/Release/net10.0";
    private static readonly string PublishFolder = $"out/publish/{RuntimeInformation.RuntimeIdentifier}";

    /// <summary>
    /// The build and publish folders are relative to this one, two levels above the content.
    /// </summary>
    private static string Root => Path.GetFullPath(Path.Combine(Machine.ContentFolder, "../.."));

    [Benchmark(Baseline = true)]
    public void AsBuilt()
    {
        StartGame(BuildFolder);
        WaitFor(ClientProgram.TitleLine);
    }

    [Benchmark]
    public void Published()
    {
        StartGame(PublishFolder);
        WaitFor(ClientProgram.TitleLine);
    }

    [IterationSetup(Target = nameof(FromWindowAsBuilt))]
    public void OpenWindowAsBuilt() => OpenWindow(BuildFolder);

    [Benchmark]
    public void FromWindowAsBuilt() => WaitFor(ClientProgram.TitleLine);

    [IterationSetup(Target = nameof(FromWindowPublished))]
    public void OpenWindowPublished() => OpenWindow(PublishFolder);

    [Benchmark]
    public void FromWindowPublished() => WaitFor(ClientProgram.TitleLine);

    [IterationCleanup]
    public void EndGame()
    {
        _game?.Kill();
        // Kill returns before the process is gone, and the next start uses the same data folder.
        _game?.WaitForExit();
        _game?.Dispose();
    }

    [GlobalCleanup]
    public void DeleteData() => _data.Delete(recursive: true);

    private void OpenWindow(string folder)
    {
        StartGame(folder);
        WaitFor(ClientProgram.WindowLine);
    }

    private void StartGame(string folder)
    {
        var start = new ProcessStartInfo(Path.Combine(Root, folder, "Hexmarch")) { RedirectStandardOutput = true };
        start.Environment["HEXMARCH_DATA"] = _data.FullName;
        _game = Process.Start(start)!;
    }

    private void WaitFor(string logged)
    {
        while (_game!.StandardOutput.ReadLine() is { } line)
        {
            if (line.StartsWith(logged, StringComparison.Ordinal))
                return;
        }
        // ReadLine gives null once the output is closed. Returning then would pass off a crash as
        // a quick start.
        throw new InvalidOperationException($"the program ended before \"{logged}\"");
    }
}
