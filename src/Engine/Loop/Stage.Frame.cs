namespace Hexmarch.Engine;

public static partial class Stage
{
    /// <summary>Runs one frame of this length. The order of its steps is guaranteed.</summary>
    public static void Step(float seconds)
    {
        if (World is null)
            throw new InvalidOperationException("the stage has not begun");
        Clock.Advance(seconds);
        World.BeginFrame();
        Run(FrameStep.Input);
        Steps.Start();
        Steps.EachFrame();
        Routines.Step();
        Run(FrameStep.Schedulers);
        MainThread.Pump();
        Tweens.Step();
        Run(FrameStep.Animations);
        World.Simulate();
        Steps.Start();
        Steps.EachLateFrame();
        World.Present();
        Run(FrameStep.Layout);
        if (IsSeen)
            Run(FrameStep.Drawing);
        CleanUpDestroyed();
        Scenes.Change();
    }

    private static void Run(FrameStep step)
    {
        var registered = _frameWork[(int)step];
        for (var i = 0; i < registered.Count; i++)
        {
            try
            {
                registered[i].Work();
            }
            catch (Exception error)
            {
                PlatformLog.Error(error, $"the frame's step {step} failed");
            }
        }
    }

    /// <summary>Runs the clean-up of objects destroyed in this frame.</summary>
    internal static void CleanUpDestroyed()
    {
        for (var i = 0; i < Leaving.Count; i++)
            Leaving[i].EndComponents();
        Leaving.Clear();
    }
}
