namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// A repeating timer on the main thread. Each restart starts a new routine; earlier routines end at their next tick
/// without calling back.
/// </summary>
public sealed class LoopTimer
{
    private readonly Component Dispatch;
    private readonly float time;
    private Action? callback;
    private int loop;
    private bool stop;
    private Routine? _run;

    /// <param name="t">Seconds between two calls.</param>
    /// <param name="CB">Without it the timer waits for <see cref="Restart(Action)"/>.</param>
    public LoopTimer(Component dispatch, float t, Action? CB)
    {
        Dispatch = dispatch;
        time = t;
        callback = CB;
        if (CB is not null)
            Restart();
    }

    public bool IsStopped => stop;

    public void Restart(Action? CB = null) => Restart(time, CB);

    /// <summary>Restarts with another interval, which applies until the next restart.</summary>
    public void Restart(float first, Action? CB)
    {
        callback = CB ?? callback;
        var run = ++loop;
        _run = Dispatch.StartRoutine(GameCenter.WaitSecondsAsync(first, () => !stop && run == loop, callback));
    }

    /// <summary>Stops the callbacks. A <see cref="Resume"/> before the next tick keeps the original schedule.</summary>
    public void Stop() => stop = true;

    /// <summary>Resumes the callbacks, and restarts the routine if it has already ended.</summary>
    public void Resume()
    {
        var wasStopped = stop;
        stop = false;
        if (wasStopped && _run is { IsOver: true })
            Restart();
    }

    public void Now() => callback?.Invoke();
}
