namespace Hexmarch.Servers;

using System.Globalization;

internal static class DateText
{
    /// <summary>Unix seconds as the client reads them: "2026-01-31 16:00:00", in UTC.</summary>
    public static string Of(long seconds) =>
        DateTimeOffset.FromUnixTimeSeconds(seconds).ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);

    public static long Seconds(this TimeProvider time) => time.GetUtcNow().ToUnixTimeSeconds();
}
