namespace Hexmarch.Engine;

using System.Diagnostics;

/// <summary>Steps the stage where there is no window to do it: so many frames a second, and no more.</summary>
public static class HeadlessLoop
{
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
            Stage.Step((float)Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
    }
}
