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

    /// <summary>Makes a request and gives what it calls back with, which must happen once.</summary>
    public static T Answer<T>(Action<Action<T>> request)
    {
        var answers = new List<T>();
        request(answers.Add);
        Until(() => answers.Count > 0);
        Stage.Step(0.02f);
        return Assert.Single(answers);
    }

    public static void RunToEnd(System.Collections.IEnumerator steps)
    {
        var routine = Stage.Routines.Start(steps);
        Until(() => routine.IsOver);
    }
}
