namespace Kiv;

using System.Globalization;
using Hexmarch;

/// <summary>Unix timestamps as they are stored and sent: whole seconds, in UTC.</summary>
public static class DateTools
{
    public static DateTime GetZero() => DateTime.UnixEpoch;

    public static DateTime GetNow() => Machine.Calendar.GetUtcNow().UtcDateTime;

    public static int GetTime(DateTime date) =>
        (int)((date.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerSecond);

    public static int GetNowTime() => GetTime(GetNow());

    /// <summary>From 2038 on the times are negative: without a sign they last until 2106.</summary>
    public static DateTime GetDate(int time) => GetZero().AddSeconds((uint)time);

    /// <summary>Converts a duration to a date, so that date formats can display it.</summary>
    public static DateTime GetDateByMilli(int time) => GetZero().AddMilliseconds(time);

    /// <summary>The time from d1 to d2 as a date since 1970; 1970 itself when d2 is not later.</summary>
    public static DateTime Differ(DateTime d1, DateTime d2) =>
        d1 < d2 ? GetZero().AddMilliseconds((d2 - d1).Ticks / TimeSpan.TicksPerMillisecond) : GetZero();

    /// <summary>"62:05"</summary>
    public static string GetEasyFormatTime(int time) => $"{TwoDigits(time / 60)}:{TwoDigits(time % 60)}";

    public static bool IsToday(int time) => GetDate(time).Date == GetNow().Date;

    /// <summary>
    /// When a repeated action was last due. It keeps its phase through a delay of up to one frame. After a longer delay
    /// it restarts from now, and missed ticks are skipped.
    /// </summary>
    public static long FixLastTime(long lastTime, long time, long intervalTime, long frameTime) =>
        time - lastTime > intervalTime + frameTime ? time : lastTime + intervalTime;

    public static int FixLastTime(int lastTime, int time, int intervalTime, int frameTime) =>
        (int)FixLastTime((long)lastTime, time, intervalTime, frameTime);

    private static string TwoDigits(int number) => number.ToString(CultureInfo.InvariantCulture).PadLeft(2, '0');
}
