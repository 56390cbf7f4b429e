namespace Hexmarch.Bench;

using System.Diagnostics;
using System.Runtime.InteropServices;
using BenchmarkDotNet.Attributes;

/// <summary>
/// How long does the program take from its start to the title, published and as ./play builds it? Run ./publish first.
/// </summary>
[WarmupCount(1)]
[IterationCount(8)]
public class StartBenchmark
{
    private readonly DirectoryInfo _data = Directory.CreateTempSubdirectory("hexmarch");
    private Process? _game;

    private static string Root => Path.GetFullPath(Path.Combine(Machine.ContentFolder, "../.."));

    [Benchmark(Baseline = true)]
    public void AsBuilt() => StartToTitle("src/Hexmarch/bin/Release/net10.0");

    [Benchmark]
    public void Published() => StartToTitle($"out/publish/{RuntimeInformation.RuntimeIdentifier}");

    [IterationCleanup]
    public void EndGame()
    {
        _game?.Kill();
        _game?.WaitForExit();
        _game?.Dispose();
    }

    [GlobalCleanup]
    public void DeleteData() => _data.Delete(recursive: true);

    private void StartToTitle(string folder)
    {
        var start = new ProcessStartInfo(Path.Combine(Root, folder, "Hexmarch")) { RedirectStandardOutput = true };
        start.Environment["HEXMARCH_DATA"] = _data.FullName;
        _game = Process.Start(start)!;
        while (_game.StandardOutput.ReadLine() is { } line)
        {
            if (line.StartsWith(ClientProgram.TitleLine, StringComparison.Ordinal))
                return;
        }
        throw new InvalidOperationException("the program ended before the title");
    }
}
