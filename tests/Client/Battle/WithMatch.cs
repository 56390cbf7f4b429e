namespace Hexmarch.Tests;

using global::Game;
using Hexmarch.Engine;
using Kiv;

/// <summary>A stage without a window on which a match is watched.</summary>
public abstract class WithMatch : WithPalette
{
    protected WatchedMatch Match { get; private set; } = null!;

    protected static BigGameService View => BigGameService.single;

    /// <summary>Opens the match and lets its first frame be played.</summary>
    protected void Watch(string file = "match/101", bool thread = false, bool fog = false, object?[]? record = null)
    {
        Match?.SceneObject.DestroyNow();
        Match = WatchedMatch.Open(file, thread, fog, record);
        StepUntil(() => Match.IsReady && Global.gameTime > 0, 0.1f);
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
