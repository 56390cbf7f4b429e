namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using Hexmarch.Engine;
using Kiv;

/// <summary>A stage without a window on which a match is watched.</summary>
public abstract class WithMatch : WithPalette
{
    protected WatchedMatch Match { get; private set; } = null!;

    protected static BigGameService View => BigGameService.single;

    /// <summary>Opens the match and lets its first frame be played.</summary>
    protected void Watch(
        string file = "match/101",
        bool thread = false,
        bool fog = false,
        object?[]? record = null,
        int seed = 7
    )
    {
        Match?.SceneObject.DestroyNow();
        Match = WatchedMatch.Open(file, thread, fog, record, seed);
        StepUntil(HasBegun, 0.1f);

        // Without the wait, the clock would run hundreds of frames ahead of a frame thread that is slow to start.
        bool HasBegun()
        {
            if (!Match.IsReady)
                return false;
            if (record is null)
                WaitForFrames();
            return Global.gameTime > 0;
        }
    }

    protected void WaitForFrames()
    {
        while (Match.Frames.Status == FrameModule.FrameState.Start && Match.Frames.CurrentFrame < Match.Frames.Times)
            Thread.Yield();
        Match.Frames.WithoutFrames(() => { });
    }

    protected static void Run(float seconds, float frame = 1 / 60f)
    {
        for (var passed = 0f; passed < seconds; passed += frame)
            Stage.Step(frame);
    }

    protected static void StepUntil(Func<bool> holds, float frame = 0.2f)
    {
        for (var step = 0; !holds(); step++)
        {
            Assert.True(step < 20_000, "it does not happen");
            Stage.Step(frame);
        }
    }

    /// <summary>The whole map lies in the camera's area, in the near view.</summary>
    protected void SeeEverything()
    {
        Match.View.FreeCamera.SetPosition(default);
        SystemInput.SetArea(default, new(1000, 0, 1000));
    }
}
