namespace Hexmarch.Engine;

using System.Diagnostics;

/// <summary>Steps the stage where there is no window to do it: so many frames a second, and no more.</summary>
public static class HeadlessLoop
{
    /// <summary>Seconds. A busy moment is made up for, but matches must not jump ahead when the machine has stood still.</summary>
    private const double LongestFrame = 0.5;

    public static void Run(int framesPerSecond, Func<bool> goesOn)
    {
        var frame = 1000.0 / framesPerSecond;
        var last = Stopwatch.GetTimestamp();
        while (goesOn())
        {
            var rest = frame - Stopwatch.GetElapsedTime(last).TotalMilliseconds;
            if (rest > 0)
                Thread.Sleep((int)Math.Ceiling(rest));
            var now = Stopwatch.GetTimestamp();
            Stage.Step((float)Math.Min(Stopwatch.GetElapsedTime(last, now).TotalSeconds, LongestFrame));
            last = now;
        }
    }
}
