namespace Hexmarch.Tests;

using Hexmarch.Engine;

/// <summary>Lets frames pass while something is read or fetched beside the main thread.</summary>
public static class Frames
{
    public static void Until(Func<bool> holds)
    {
        for (var i = 0; i < 5000 && !holds(); i++)
        {
            Thread.Sleep(1);
            Stage.Step(0.02f);
        }
        Assert.True(holds(), "it took too long");
    }

    public static void RunToEnd(System.Collections.IEnumerator steps)
    {
        var routine = Stage.Routines.Start(steps);
        Until(() => routine.IsOver);
    }
}
