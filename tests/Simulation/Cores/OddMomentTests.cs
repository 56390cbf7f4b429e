/*
 * Checks that matches stay repeatable and can be stopped when calls arrive at inconvenient times,
 * with frames on the calling thread or their own. Play produces a finished match whose state
 * hashes serve as the reference for parallel matches and for a replay that jumps about. The last
 * test destroys matches during a frame. The shared log capture makes each test fail at its end if
 * an error was logged.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using global::Core;
using global::Game.Defines;

/// <summary>Calls at awkward moments: in the middle of a frame, of a replay, or of another match.</summary>
public sealed class OddMomentTests : IDisposable
{
    private readonly LogCapture _log = PlatformLog.Capture();

    public void Dispose()
    {
        Assert.DoesNotContain(_log.Lines, line => line.Level == Severity.Error);
        _log.Dispose();
    }

    /// <summary>Anna plays against three computer players and stops after two minutes.</summary>
    private static Device Play(bool thread, int frames = 600)
    {
        var device = new Device(
            "anna",
            Device.Map<LocalMap>(["anna", "", "", ""], more: ""","openItem":true"""),
            thread: thread
        );
        device.Core.BaseMap.EndType = "";
        // Counts 600 frames of 0.2 s, which are the two minutes. The wait below has no time limit
        // and needs exactly this number, so a step must not add more than one frame.
        while (device.Frames.Times < frames)
            device.Step(0.2f);
        SpinWait.SpinUntil(() => device.Frames.CurrentFrame == frames);
        device.Core.FastEnd();
        // The end is also handled by the frame thread, so the match is returned only when it no
        // longer runs.
        while (device.Core.GameModule.FrameModule.Status == FrameModule.FrameState.Start)
            Thread.Yield();
        return device;
    }

    [Fact]
    public void MatchesInOneProcessShareNoState()
    {
        var alone = Play(thread: false);
        // Sorted by frame, because a concurrent dictionary lists its entries in no fixed order.
        var states = alone.Hashes.OrderBy(hash => hash.Key).ToArray();
        alone.Core.Destroy();
        Parallel.For(
            0,
            8,
            i =>
            {
                // Half of the matches use a frame thread; the hashes must be the same either way.
                var device = Play(thread: i % 2 == 0);
                device.Core.Destroy();
                Assert.Equal(states, device.Hashes.OrderBy(hash => hash.Key));
            }
        );
    }

    [Fact]
    public void AReplaySeeksWhileTheFrameThreadPlaysIt()
    {
        var device = Play(thread: false);
        device.Step(0);
        var screen = new OfflineMatchTests.Screen();
        var hashes = new ConcurrentDictionary<int, int>();
        // A fixed seed repeats the same jumps in each run.
        var random = new SeededRandom(3);
        var replay = Device.Replay(
            "anna",
            Device.Map<LocalMap>(["anna", "", "", ""], more: ""","openItem":true"""),
            device.Core.GameModule.RecordModule.GetData(),
            hashes,
            screen,
            thread: true
        );
        var frames = replay.GameModule.FrameModule;
        for (var i = 0; i < 40; i++)
        {
            replay.Update(random.Next(0, 100));
            // The replay may just have ended, with its callback still queued.
            if (i % 4 == 0)
            {
                // 200 seconds are more than the two minutes recorded, so the replay reaches its
                // end here.
                replay.Update(200);
                SpinWait.SpinUntil(() => frames.Status == FrameModule.FrameState.None);
            }
            replay.PlayWithTime(random.Next(0, 100) * 1000, null, null);
            var ends = screen.Ends;
            replay.Update(0);
            // An end still queued from before the jump must not be reported after it.
            Assert.Equal(ends, screen.Ends);
        }
        // 20,000 ms is frame 100. The hashes of earlier jumps are then dropped, so what is
        // compared below is frame 110 onwards.
        replay.PlayWithTime(20_000, null, null);
        hashes.Clear();
        // Plays on until the screen counts one more end than before.
        for (var ends = screen.Ends; screen.Ends == ends; Thread.Yield())
            replay.Update(0.3f);
        replay.Destroy();
        Assert.Equal(
            device.Hashes.Where(hash => hash.Key > 100).OrderBy(hash => hash.Key),
            hashes.OrderBy(hash => hash.Key)
        );
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void AMatchIsLeftInTheMiddleOfAFrame(bool thread)
    {
        for (var i = 0; i < 30; i++)
        {
            var device = new Device("anna", Device.Map<LocalMap>(["anna", "", "", ""]), thread: thread);
            device.Run(4).March();
            // She leaves at her first capture.
            if (!thread)
                device.Logic.notice = _ => device.Core.Destroy();
            // Without a thread the frames run inside this call, so the match is destroyed in the
            // middle of one. With a thread they go on after it returns.
            device.Step(60);
            // The pause grows with each round, so Destroy meets the frame thread at different
            // points.
            Thread.SpinWait(i * 5000);
            if (thread)
                device.Core.Destroy();
            Assert.False(device.Core.Running);
            var last = device.Frames.CurrentFrame;
            device.Step(1);
            // A match that has been left must not play another frame, even if it is still given
            // time.
            Assert.Equal(last, device.Frames.CurrentFrame);
        }
    }
}
