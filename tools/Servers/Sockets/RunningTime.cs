namespace Hexmarch.Servers;

/// <summary>
/// A clock that stands still while the process does: whoever could not be heard must not be taken for silent. Nor does it go back
/// with the computer's clock, since everything would wait for that to catch up. A service's ticks read it several times a second.
/// </summary>
public sealed class RunningTime(TimeProvider time) : TimeProvider
{
    private static readonly TimeSpan LongestPause = TimeSpan.FromSeconds(1);

    private readonly Lock _lock = new();
    private DateTimeOffset _lastRead = time.GetUtcNow();
    private TimeSpan _stoodStill;

    public override DateTimeOffset GetUtcNow()
    {
        lock (_lock)
        {
            var now = time.GetUtcNow();
            var passed = now - _lastRead;
            if (passed > LongestPause || passed < TimeSpan.Zero)
                _stoodStill += passed;
            _lastRead = now;
            return now - _stoodStill;
        }
    }

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
        time.CreateTimer(callback, state, dueTime, period);
}
