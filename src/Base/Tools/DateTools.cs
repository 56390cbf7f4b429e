namespace Kiv;

using System.Globalization;
using Hexmarch;

/// <summary>Calendar times as they are stored and sent: whole seconds since 1970 began, in UTC.</summary>
public static class DateTools
{
    public static DateTime GetZero() => DateTime.UnixEpoch;

    public static DateTime GetNow() => Machine.Calendar.GetUtcNow().UtcDateTime;

    public static int GetTime(DateTime date) =>
        (int)((date.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerSecond);

    public static int GetNowTime() => GetTime(GetNow());

    public static DateTime GetDate(int time) => GetZero().AddSeconds(time);

    /// <summary>To show a duration with the formats of a date.</summary>
    public static DateTime GetDateByMilli(int time) => GetZero().AddMilliseconds(time);

    /// <summary>The time from d1 to d2 as a date since 1970; 1970 itself when d2 is not later.</summary>
    public static DateTime Differ(DateTime d1, DateTime d2) =>
        d1 < d2 ? GetZero().AddMilliseconds((d2 - d1).Ticks / TimeSpan.TicksPerMillisecond) : GetZero();

    /// <summary>"62:05"</summary>
    public static string GetEasyFormatTime(int time) => $"{TwoLetters(time / 60)}:{TwoLetters(time % 60)}";

    public static bool IsToday(int time) => GetDate(time).Date == GetNow().Date;

    /// <summary>
    /// When a repeated action was last due. It keeps its beat through a delay of up to a frame; after a longer one it
    /// begins anew, and what it missed stays missed.
    /// </summary>
    public static long FixLastTime(long lastTime, long time, long intervalTime, long frameTime) =>
        time - lastTime > intervalTime + frameTime ? time : lastTime + intervalTime;

    public static int FixLastTime(int lastTime, int time, int intervalTime, int frameTime) =>
        (int)FixLastTime((long)lastTime, time, intervalTime, frameTime);

    private static string TwoLetters(int number) => number.ToString(CultureInfo.InvariantCulture).PadLeft(2, '0');
}
