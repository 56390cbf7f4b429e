namespace Kiv;

/// <summary>
/// Game time for the eye. The match advances in steps of 200 ms; this clock runs evenly a little behind it, at whatever
/// speed the match is played, so that the view always has two known states to interpolate between.
/// </summary>
public sealed class MatchClock
{
    /// <summary>One frame of the match in milliseconds.</summary>
    public const int FrameLength = 200;

    /// <summary>Left over when the next step is due, so that a step that is a little late causes no halt.</summary>
    private const float Reserve = 40;

    /// <summary>Farther behind than this is a seek or a catch-up: there is nothing to glide through.</summary>
    private const float LongestLag = 1200;
    private const float NormalRate = 1000;

    private int _gameTime;
    private float _sinceStep;
    private float _rate = NormalRate;
    private float _pace = NormalRate;

    /// <summary>Milliseconds of game time; never ahead of the match.</summary>
    public double Time { get; private set; }

    /// <summary>The same clock one frame later, for timers that should be full when the match says so.</summary>
    public double TimerTime => Math.Min(Time + FrameLength, _gameTime + FrameLength);

    public void Advance(int gameTime, float seconds)
    {
        _sinceStep += seconds;
        Time = Math.Min(Time + _pace * seconds, _gameTime);
        if (gameTime != _gameTime)
            Step(gameTime);
    }

    private void Step(int gameTime)
    {
        var length = gameTime - _gameTime;
        _gameTime = gameTime;
        if (length < 0 || gameTime - Time > LongestLag)
        {
            Time = Math.Max(0, gameTime - FrameLength);
        }
        else if (_sinceStep is > 0 and < 1)
        {
            // Game milliseconds a second; a longer gap was a pause and says nothing about the speed.
            _rate += (length / _sinceStep - _rate) * 0.35f;
            var needed = _rate * (float)(gameTime - Time - Reserve) / length;
            _pace = Math.Max(_rate * 0.5f, _rate + (needed - _rate) * 0.5f);
        }
        _sinceStep = 0;
    }
}
