/*
 * Starts a copy of the test program without its native libraries and reads its verdict, then
 * checks how HeadlessLoop.Run turns real time into stage time. The copy gets a list of test
 * classes that leaves this one out; otherwise the child would run the same test and start a child
 * of its own. The loop tests end through the condition they pass, and then read Stage.Clock.
 */
namespace Hexmarch.Tests;

using System.Diagnostics;
using Hexmarch.Engine;

public class HeadlessTests : StageTest
{
    /// <summary>
    /// A copy of these tests without the window, graphics and audio libraries: any call into one fails.
    /// </summary>
    [Fact]
    public void TheStageRunsWhereNoWindowOrSoundLibraryExists()
    {
        var folder = Directory.CreateTempSubdirectory("hexmarch-").FullName;
        try
        {
            // Without the dependency list, the runtime does not look for the native libraries elsewhere.
            foreach (var file in Directory.GetFiles(AppContext.BaseDirectory))
            {
                var name = Path.GetFileName(file);
                var isNative =
                    name.Contains("raylib.", StringComparison.Ordinal)
                    || name.StartsWith("libSDL3", StringComparison.Ordinal)
                    || name.StartsWith("libSkiaSharp", StringComparison.Ordinal);
                if (!isNative && !name.EndsWith(".deps.json", StringComparison.Ordinal))
                    File.Copy(file, Path.Combine(folder, name));
            }

            var start = new ProcessStartInfo(Path.Combine(folder, Path.GetFileName(Environment.ProcessPath!)))
            {
                RedirectStandardOutput = true,
            };
            foreach (var tests in new[] { "FrameTests", "TemplateTests", "SceneObjectTests", "EntityTests" })
            {
                start.ArgumentList.Add("-class");
                start.ArgumentList.Add($"*.{tests}");
            }
            start.Environment.Remove("DISPLAY");
            using var process = Process.Start(start)!;
            // Reading to the end comes before waiting: a child whose output pipe is full stands
            // still until somebody reads.
            var told = process.StandardOutput.ReadToEnd();
            process.WaitForExit();
            Assert.True(process.ExitCode == 0 && told.Contains("Failed: 0", StringComparison.Ordinal), told);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void TheLoopKeepsToItsRate()
    {
        // Twenty frames at 200 a second take 0.1 s, the lower bound below.
        HeadlessLoop.Run(200, () => Stage.Clock.Frame < 20);
        Assert.InRange(Stage.Clock.RealTime, 0.1, 10);
    }

    [Fact]
    public void WhileTheMachineStandsStillNoTimePasses()
    {
        var passes = 0;
        HeadlessLoop.Run(
            200,
            () =>
            {
                // Three passes sleep 3 s in all, yet at most 1.5 s may reach the clock, so a long
                // pass has to count for less than it took.
                Thread.Sleep(1000);
                return ++passes < 3;
            }
        );
        Assert.InRange(Stage.Clock.RealTime, 0.1, 1.5);
    }
}
