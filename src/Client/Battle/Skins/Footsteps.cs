namespace Kiv;

using System.Numerics;
using Game;

/// <summary>
/// The last places of something that moves in the steps of the match, each with its game time. Asked for a time in between,
/// it interpolates: that is how troops glide, and how followers walk where their leader has walked.
/// </summary>
public sealed class Footsteps
{
    /// <summary>Enough for the last follower, who is about a second behind.</summary>
    private const int Capacity = 10;

    private readonly (Vector3 Place, int Time)[] _steps = new (Vector3, int)[Capacity];
    private int _count;

    /// <summary>The last time at which the mover was seen standing at its last place.</summary>
    private int _stoodUntil;

    /// <summary>When the newest place is reached.</summary>
    public int EndTime => _steps[_count - 1].Time;

    public void Restart(Vector3 place)
    {
        _stoodUntil = Global.gameTime;
        _steps[0] = (place, _stoodUntil);
        _count = 1;
    }

    /// <summary>Where the mover is at this game time. It may be told in every frame.</summary>
    public void Add(Vector3 place, int time)
    {
        ref var last = ref _steps[_count - 1];
        if (time == last.Time)
        {
            // A leg ended in this step, and the next one has begun.
            last.Place = place;
            return;
        }
        if (place == last.Place)
        {
            _stoodUntil = Math.Max(last.Time, time - MatchClock.FrameLength);
            return;
        }

        // A halt is cut out of the trail, so that a column keeps its distances while it stands.
        var halt = Math.Max(_stoodUntil, time - 2 * MatchClock.FrameLength) - last.Time;
        for (var i = 0; halt > 0 && i < _count; i++)
            _steps[i].Time += halt;
        if (_count == Capacity)
            Array.Copy(_steps, 1, _steps, 0, --_count);
        _steps[_count++] = (place, time);
        _stoodUntil = time;
    }

    /// <param name="delay">game milliseconds of marching that a follower is behind</param>
    public Vector3 At(double time, float delay = 0)
    {
        time = Math.Min(time, EndTime) - delay;
        var next = _count - 1;
        while (next > 0 && _steps[next - 1].Time > time)
            next--;
        if (next == 0)
            return _steps[0].Place;
        var from = _steps[next - 1];
        var to = _steps[next];
        return Vector3.Lerp(from.Place, to.Place, (float)(time - from.Time) / (to.Time - from.Time));
    }
}
