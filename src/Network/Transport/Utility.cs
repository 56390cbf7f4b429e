namespace Kiv.Halvex.Network;

using Hexmarch;

public static class Utility
{
    public static void Swap<T>(ref T a, ref T b) => (a, b) = (b, a);

    /// <summary>The clock of all connections.</summary>
    public static TimestampDelegate UnixMilliseconds { get; } = ClockOf(TimeProvider.System);

    /// <summary>
    /// Milliseconds since 1970 in UTC, counted on from now, also while the computer sleeps. Its clock may be put back, and then no ping and
    /// no attempt to reconnect would be due until it has caught up.
    /// </summary>
    public static TimestampDelegate ClockOf(TimeProvider time)
    {
        var start = time.GetUtcNow() - Uptime.Now;
        return () => (start + Uptime.Now).ToUnixTimeMilliseconds();
    }
}
