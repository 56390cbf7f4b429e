namespace Hexmarch.Tests;

/// <summary>Timers fire a hundred times as often, so that what piles up over seconds does so at once.</summary>
public sealed class HastyTime : TimeProvider
{
    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
        base.CreateTimer(callback, state, dueTime / 100, period / 100);
}
