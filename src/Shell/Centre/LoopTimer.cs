namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// Calls back again and again on the main thread. Each start is a run of its own; when a newer one begins, the older
/// ones end silently at their next tick.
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

    /// <summary>This run has an interval of its own.</summary>
    public void Restart(float first, Action? CB)
    {
        callback = CB ?? callback;
        var run = ++loop;
        _run = Dispatch.StartRoutine(GameCenter.WaitSecondsAsync(first, () => !stop && run == loop, callback));
    }

    /// <summary>No more calls. Taken back before the next tick, it never happened.</summary>
    public void Stop() => stop = true;

    /// <summary>Goes on, with a run of its own when the last one has ended meanwhile.</summary>
    public void Resume()
    {
        var wasStopped = stop;
        stop = false;
        if (wasStopped && _run is { IsOver: true })
            Restart();
    }

    public void Now() => callback?.Invoke();
}
