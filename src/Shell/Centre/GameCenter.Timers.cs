namespace Kiv;

using System.Collections;
using Hexmarch;

/// <summary>Delayed and repeated calls in scaled game time. They survive scene changes.</summary>
public sealed partial class GameCenter
{
    private readonly List<LoopTimer> _sceneTimers = [];

    /// <summary>
    /// Calls back once after the delay, or repeatedly while <paramref name="judge"/> returns true. The condition is
    /// checked before and after each call, so a call can end its own repetition.
    /// </summary>
    public static IEnumerator WaitSecondsAsync(float time, Func<bool>? judge, Action? CB)
    {
        do
        {
            yield return Wait.Seconds(time);
            if (judge?.Invoke() != false)
                CB?.Invoke();
        } while (judge?.Invoke() == true);
    }

    public void WaitSeconds(float time, Action CB) => StartRoutine(WaitSecondsAsync(time, null, CB));

    public void LoopSeconds(float time, Func<bool> judge, Action CB) => StartRoutine(WaitSecondsAsync(time, judge, CB));

    public LoopTimer GlobalLoop(float time, Action? CB) => new(this, time, CB);

    /// <summary>A timer that the next change of scene stops.</summary>
    public LoopTimer SceneLoop(float time, Action? CB)
    {
        var timer = GlobalLoop(time, CB);
        _sceneTimers.Add(timer);
        return timer;
    }

    /// <summary>Stops the scene's timers and returns those that were running.</summary>
    public List<LoopTimer> ClearLoop()
    {
        var running = _sceneTimers.FindAll(timer => !timer.IsStopped);
        foreach (var timer in running)
            timer.Stop();
        _sceneTimers.Clear();
        return running;
    }

    /// <summary>Undoes <see cref="ClearLoop"/> when the scene change fails.</summary>
    public void RestoreLoop(List<LoopTimer> timers)
    {
        _sceneTimers.AddRange(timers);
        foreach (var timer in timers)
            timer.Resume();
    }
}
