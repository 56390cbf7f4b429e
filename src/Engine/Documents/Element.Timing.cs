namespace Hexmarch.Engine.Documents;

using Kiv;

public partial class Element
{
    private List<TimedCall>? _calls;

    /// <summary>Calls back in the next frame.</summary>
    public TimedCall NextTick(Action call) => Schedule(call, 0, 0);

    public TimedCall After(int milliseconds, Action call) => Schedule(call, milliseconds, 0);

    /// <summary>
    /// Calls again and again, at most once a frame; the first time after one period unless a delay is given.
    /// </summary>
    public TimedCall Every(int milliseconds, Action call, int? after = null) =>
        Schedule(call, after ?? milliseconds, Math.Max(1, milliseconds));

    /// <summary>
    /// Animates a value and passes it to <paramref name="step"/> in every frame, ending with the end value; then calls
    /// <paramref name="done"/>. An element that leaves its panel cancels its animations without a callback.
    /// </summary>
    public TimedCall Animate(
        float from,
        float to,
        int milliseconds,
        Action<float> step,
        EaseType ease = EaseType.easeOutQuad,
        Action? done = null
    )
    {
        step(from);
        return Add(new Animation(this, from, to, milliseconds / 1000.0, ease, step, done));
    }

    private TimedCall Schedule(Action call, int after, int every) =>
        Add(new ScheduledCall(this, call, after / 1000.0, every / 1000.0));

    private TimedCall Add(TimedCall call)
    {
        _calls ??= [];
        _calls.RemoveAll(static known => known.IsOver);
        _calls.Add(call);
        Panel?.ElementScheduler.Add(call);
        return call;
    }

    internal void JoinScheduler(ElementScheduler scheduler)
    {
        if (_calls is null)
            return;
        foreach (var call in _calls)
        {
            if (!call.IsOver)
                scheduler.Add(call);
        }
    }
}

/// <summary>A scheduled call. It is paused while the element is in no panel.</summary>
public abstract class TimedCall(Element owner)
{
    private readonly long _madeAt = Panel.Updates;

    internal Element Owner => owner;
    internal bool IsListed { get; set; }
    public bool IsOver { get; private protected set; }
    public bool IsPaused { get; private set; }

    public void Pause() => IsPaused = true;

    public void Resume() => IsPaused = false;

    /// <summary>Cancels the call.</summary>
    public void Stop() => IsOver = true;

    /// <summary>
    /// The frame in which the call was scheduled has been drawn. So a style set then and another one set in the next
    /// tick are two states, between which a transition can run.
    /// </summary>
    internal bool MayRun => !IsOver && !IsPaused && owner.Panel is not null && Panel.Updates > _madeAt;

    internal abstract void Step(double now);
}

internal sealed class ScheduledCall(Element owner, Action call, double after, double every) : TimedCall(owner)
{
    private double _due = Stage.Clock.RealTime + after;

    internal override void Step(double now)
    {
        if (now < _due - GameClock.Slack)
            return;
        if (every == 0)
            IsOver = true;
        // Counted from the due time, or short periods would run slow. Missed calls are not made up.
        else
            _due = Math.Max(_due + every, now);
        call();
    }
}

internal sealed class Animation(
    Element owner,
    float from,
    float to,
    double seconds,
    EaseType ease,
    Action<float> step,
    Action? done
) : TimedCall(owner)
{
    private double? _start;

    internal override void Step(double now)
    {
        // Counted from its first frame on: one that was made before its element was shown begins with the element.
        _start ??= now - Stage.Clock.RealDelta;
        var part = seconds <= 0 ? 1 : Math.Min(1, (now - _start.Value + GameClock.Slack) / seconds);
        step(part >= 1 ? to : MathTools.Compute(ease, from, to, (float)part));
        if (part < 1)
            return;
        IsOver = true;
        done?.Invoke();
    }
}
