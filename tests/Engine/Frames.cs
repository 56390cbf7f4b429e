namespace Hexmarch.Tests;

using System.Diagnostics;
using Hexmarch.Engine;

/// <summary>Lets frames pass while something is read or fetched beside the main thread.</summary>
public static class Frames
{
    /// <summary>Only so that a broken test ends.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(120);

    public static void Until(Func<bool> holds)
    {
        for (var waited = Stopwatch.StartNew(); !holds(); Thread.Sleep(1))
        {
            Assert.True(waited.Elapsed < Patience, "it took too long");
            Stage.Step(0.02f);
        }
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
