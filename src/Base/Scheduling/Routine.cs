namespace Hexmarch;

using System.Collections;

/// <summary>A yield instruction of a routine. Any other yielded value means "until the next frame".</summary>
public abstract class Wait
{
    /// <summary>Scaled seconds; 0 ends in the next frame.</summary>
    public static Wait Seconds(float seconds) => new Until(clock => clock.ExactTime, seconds);

    /// <summary>Unscaled seconds, which also pass while the game is paused.</summary>
    public static Wait RealSeconds(float seconds) => new Until(clock => clock.RealTime, seconds);

    /// <summary>Called once, in the frame in which the routine begins to wait.</summary>
    public virtual void Begin(GameClock clock) { }

    public abstract bool IsOver(GameClock clock);

    private sealed class Until(Func<GameClock, double> time, float seconds) : Wait
    {
        private double _end;

        public override void Begin(GameClock clock) => _end = time(clock) + seconds - GameClock.Slack;

        public override bool IsOver(GameClock clock) => time(clock) >= _end;
    }
}

/// <summary>
/// A coroutine. It may yield null (the next frame), a <see cref="Wait"/>, a task, another running routine, or an
/// enumerator, which then runs as part of it. Its first step runs at once; a wait is first checked in the next frame.
/// </summary>
public sealed class Routine(IEnumerator steps, string name, IOwner? owner = null)
{
    private readonly Stack<IEnumerator> _steps = new([steps]);
    private object? _waitsFor;
    private long _lastStepFrame = -1;

    public string Name => name;
    public bool IsOver { get; private set; }

    public void Stop() => IsOver = true;

    /// <summary>Resumes the routine if its wait is over. An exception ends this routine only.</summary>
    public void Step(GameClock clock)
    {
        if (owner is { IsGone: true })
            IsOver = true;
        if (IsOver || _lastStepFrame == clock.Frame || IsWaiting(clock))
            return;
        _waitsFor = null;
        _lastStepFrame = clock.Frame;
        try
        {
            while (!IsOver && _steps.TryPeek(out var current))
            {
                if (!current.MoveNext())
                {
                    _steps.Pop();
                    continue;
                }
                if (current.Current is IEnumerator inner)
                {
                    _steps.Push(inner);
                    continue;
                }
                _waitsFor = current.Current;
                (_waitsFor as Wait)?.Begin(clock);
                return;
            }
            IsOver = true;
        }
        catch (Exception e)
        {
            IsOver = true;
            PlatformLog.Error(e, $"the routine {name} ended");
        }
    }

    private bool IsWaiting(GameClock clock) =>
        _waitsFor switch
        {
            Wait wait => !wait.IsOver(clock),
            Task task => !task.IsCompleted,
            Routine other => !other.IsOver,
            _ => false,
        };
}
