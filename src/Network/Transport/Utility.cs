namespace Kiv.Halvex.Network;

public static class Utility
{
    public static void Swap<T>(ref T a, ref T b) => (a, b) = (b, a);

    /// <summary>The clock of all connections: milliseconds since 1970 in UTC.</summary>
    public static long UnixMilliseconds() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();
}
