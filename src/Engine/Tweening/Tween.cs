namespace Hexmarch.Engine;

using Kiv;

/// <summary>
/// Moves a value from one end to the other over some time. Played on an object, it ends with it:
/// <c>Tweens.Play(panel, new() { Seconds = 0.3f, Ease = EaseType.easeOutBack, Step = size => ... });</c>
/// </summary>
public sealed class Tween
{
    private double _passed;
    private bool _isStarted;
    private bool _isBackwards;

    public float From { get; init; }
    public float To { get; init; } = 1;
    public float Seconds { get; init; }

    /// <summary>Seconds before the first pass.</summary>
    public float Delay { get; init; }
    public EaseType Ease { get; init; }
    public LoopType Loop { get; init; }

    /// <summary>Uses unscaled time, so it goes on during a pause.</summary>
    public bool InRealTime { get; init; }

    /// <summary>Called when the delay is over.</summary>
    public Action? Started { get; init; }

    /// <summary>Called with every new value, the very last included.</summary>
    public required Action<float> Step { get; init; }

    /// <summary>Called when a tween without loop has arrived; not when it is stopped.</summary>
    public Action? Ended { get; init; }

    public bool IsPaused { get; set; }
    public bool IsOver { get; private set; }

    public void Stop() => IsOver = true;

    internal void Advance(float seconds)
    {
        if (IsOver || IsPaused || seconds == 0)
            return;
        _passed += seconds;
        if (_passed < Delay)
            return;
        if (!_isStarted)
        {
            _isStarted = true;
            Started?.Invoke();
        }

        var inPass = (float)(_passed - Delay);
        var (from, to) = _isBackwards ? (To, From) : (From, To);
        if (inPass < Seconds)
        {
            Step(MathTools.Compute(Ease, from, to, inPass / Seconds));
            return;
        }
        Step(to);
        if (Loop == LoopType.none)
        {
            IsOver = true;
            Ended?.Invoke();
            return;
        }
        _passed = Delay + (Seconds > 0 ? inPass % Seconds : 0);
        if (Loop == LoopType.pingPong)
            _isBackwards = !_isBackwards;
    }
}

/// <summary>All tweens that play, in the order in which they were started.</summary>
public static class Tweens
{
    private static readonly List<(Tween Tween, SceneObject On, long Since)> _playing = [];

    /// <summary>The first value comes in the next frame.</summary>
    public static Tween Play(SceneObject on, Tween tween)
    {
        _playing.Add((tween, on, Stage.Clock.Frame));
        return tween;
    }

    public static void Pause(SceneObject on) => Switch(on, isPaused: true);

    public static void Resume(SceneObject on) => Switch(on, isPaused: false);

    /// <summary>Stops all tweens of the object where they are.</summary>
    public static void Stop(SceneObject on)
    {
        foreach (var playing in _playing)
        {
            if (playing.On == on)
                playing.Tween.Stop();
        }
    }

    internal static void Step()
    {
        var clock = Stage.Clock;
        for (int i = 0, count = _playing.Count; i < count; i++)
        {
            var (tween, on, since) = _playing[i];
            if (on.IsGone)
                tween.Stop();
            if (since == clock.Frame)
                continue;
            try
            {
                tween.Advance(tween.InRealTime ? clock.RealDelta : clock.Delta);
            }
            catch (Exception error)
            {
                tween.Stop();
                PlatformLog.Error(error, $"a tween of \"{on.Path}\" failed");
            }
        }
        _playing.RemoveAll(static playing => playing.Tween.IsOver);
    }

    internal static void Clear() => _playing.Clear();

    private static void Switch(SceneObject on, bool isPaused)
    {
        foreach (var playing in _playing)
        {
            if (playing.On == on)
                playing.Tween.IsPaused = isPaused;
        }
    }
}
