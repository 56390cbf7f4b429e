namespace Hexmarch;

public static class TimeProviderSeconds
{
    /// <summary>The seconds of the calendar, for an <see cref="Allowance"/>.</summary>
    public static double GetSeconds(this TimeProvider time) =>
        (time.GetUtcNow() - DateTimeOffset.UnixEpoch).TotalSeconds;
}
