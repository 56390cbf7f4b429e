/*
 * Reads the system clock as Unix time in UTC, and turns float seconds into integers by dropping
 * the fraction: 1.9 gives 1.
 */
namespace Kiv;

public static class TimeTools
{
    public static long CurrentSecond() => DateTimeOffset.UtcNow.ToUnixTimeSeconds();

    public static long CurrentMill() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    /// <summary>Seconds as whole milliseconds.</summary>
    public static long FormatTime(float delaySecond) => (long)(delaySecond * 1000f);

    public static int FormatSecond(float delaySecond) => (int)delaySecond;
}
