namespace Hexmarch;

using System.Diagnostics;
using System.Runtime.InteropServices;

/// <summary>
/// The time since the computer was started. It goes on while the computer sleeps, and no change of the date moves it. On
/// Linux and macOS the timers of .NET stand still in a sleep, so the system is asked.
/// </summary>
public static partial class Uptime
{
    /// <summary>The system's numbers for the clock that counts sleep, too.</summary>
    private const int BootTime = 7,
        MonotonicOnMac = 6;

    public static TimeSpan Now
    {
        get
        {
            if (OperatingSystem.IsWindows())
                return Stopwatch.GetElapsedTime(0);
            if (ReadClock(OperatingSystem.IsMacOS() ? MonotonicOnMac : BootTime, out var time) != 0)
                throw new InvalidOperationException("the system has no clock that counts its sleep");
            return new(time.Seconds * TimeSpan.TicksPerSecond + time.Nanoseconds / TimeSpan.NanosecondsPerTick);
        }
    }

    [LibraryImport("libc", EntryPoint = "clock_gettime")]
    private static partial int ReadClock(int clock, out ClockTime time);

    private struct ClockTime
    {
        public nint Seconds;
        public nint Nanoseconds;
    }
}
