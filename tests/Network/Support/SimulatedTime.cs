namespace Hexmarch.Tests;

/// <summary>
/// A clock that moves only when it is told. Whatever waits for it happens on the thread that moves it, and in the same order each time,
/// however busy the machine is.
/// </summary>
public class SimulatedTime : TimeProvider
{
    private static readonly DateTimeOffset Beginning = new(2026, 1, 1, 0, 0, 0, TimeSpan.Zero);

    private readonly PriorityQueue<Action, (long Due, long Order)> _events = new();
    private long _ticks,
        _order;

    /// <summary>Stands for everything that has happened, and when.</summary>
    public long Trace { get; private set; }

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public override long GetTimestamp() => _ticks;

    public override DateTimeOffset GetUtcNow() => Beginning.AddTicks(_ticks);

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new Timer(this, () => callback(state));
        timer.Change(dueTime, period);
        return timer;
    }

    public void Pass(TimeSpan span)
    {
        var end = _ticks + span.Ticks;
        while (_events.TryPeek(out _, out var next) && next.Due <= end)
        {
            _ticks = next.Due;
            Trace = unchecked(31 * Trace + next.Due + next.Order);
            _events.Dequeue()();
        }
        _ticks = end;
    }

    internal void At(TimeSpan delay, Action work) => _events.Enqueue(work, (_ticks + delay.Ticks, _order++));

    private sealed class Timer(SimulatedTime time, Action callback) : ITimer
    {
        private int _changes;

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            var change = ++_changes;
            if (dueTime >= TimeSpan.Zero)
                time.At(dueTime, Fire);
            return true;

            void Fire()
            {
                if (change != _changes)
                    return;
                if (period > TimeSpan.Zero)
                    time.At(period, Fire);
                callback();
            }
        }

        public void Dispose() => _changes++;

        public ValueTask DisposeAsync()
        {
            Dispose();
            return ValueTask.CompletedTask;
        }
    }
}
