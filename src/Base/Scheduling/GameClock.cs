namespace Hexmarch;

/// <summary>
/// The time of a frame, the same for everybody until the next one. Scaled time follows <see cref="Scale"/> and stands
/// still at 0; real time always goes on. Frames are stepped from outside: by the window, the room host or a test.
/// </summary>
public sealed class GameClock
{
    /// <summary>
    /// Clocks add up many small floats: what is due in two seconds must not take a frame more for a millionth of one.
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
