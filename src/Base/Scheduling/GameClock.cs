namespace Hexmarch;

/// <summary>
/// The frame time, constant during a frame. Scaled time follows <see cref="Scale"/> and pauses at 0; real time never
/// pauses. The window, the room host or a test advances the frames.
/// </summary>
public sealed class GameClock
{
    /// <summary>
    /// Tolerance for accumulated float error, so that a wait of two seconds does not take an extra frame.
    /// </summary>
    public const double Slack = 1e-5;
    private double _time;
    private double _realTime;

    /// <summary>Scaled seconds since the start.</summary>
    public float Time => (float)_time;

    /// <summary>Scaled length of this frame.</summary>
    public float Delta { get; private set; }
    public double RealTime => _realTime;
    public float RealDelta { get; private set; }
    public long Frame { get; private set; }
    public float Scale { get; set; } = 1;

    /// <summary>Scaled time in full precision, for waits that last hours.</summary>
    public double ExactTime => _time;

    public void Advance(float seconds)
    {
        RealDelta = seconds;
        Delta = seconds * Scale;
        _time += Delta;
        _realTime += seconds;
        Frame++;
    }
}
