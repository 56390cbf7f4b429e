namespace Kiv;

using System.Diagnostics;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Hexmarch;

/// <summary>
/// The game's levelled debug logger. Each level has a colour in the log view. A disabled call reads two switches and
/// allocates nothing. Errors that must always be seen go to <see cref="PlatformLog"/>.
/// </summary>
public static class LogTools
{
    /// <summary>Nothing at all is written while this is off.</summary>
    public static bool debug = true;
    public static readonly LogSettings settings = SettingsAsset.Load<LogSettings>();

    public static void Process(string? s)
    {
        if (debug && settings.process)
            Write("#55FF00", s);
    }

    public static void Process([StringSyntax("CompositeFormat")] string s, object?[] p)
    {
        if (debug && settings.process)
            Write("#55FF00", s, p);
    }

    public static void Info(string? s)
    {
        if (debug && settings.info)
            Write("#00D5FF", s);
    }

    public static void Info([StringSyntax("CompositeFormat")] string s, object?[] p)
    {
        if (debug && settings.info)
            Write("#00D5FF", s, p);
    }

    public static void Action(string? s)
    {
        if (debug && settings.action)
            Write("#FF0080", s);
    }

    public static void Action([StringSyntax("CompositeFormat")] string s, object?[] p)
    {
        if (debug && settings.action)
            Write("#FF0080", s, p);
    }

    public static void Warn(string? s)
    {
        if (debug && settings.warn)
            Write("orange", s);
    }

    public static void Warn([StringSyntax("CompositeFormat")] string s, object?[] p)
    {
        if (debug && settings.warn)
            Write("orange", s, p);
    }

    public static void Error(string? s)
    {
        if (debug && settings.error)
            Write("red", s);
    }

    public static void Error([StringSyntax("CompositeFormat")] string s, object?[] p)
    {
        if (debug && settings.error)
            Write("red", s, p);
    }

    public static void Log(string? s)
    {
        if (debug)
            Write("#FFD500", s);
    }

    public static void Log([StringSyntax("CompositeFormat")] string s, object?[] p)
    {
        if (debug)
            Write("#FFD500", s, p);
    }

    /// <summary>A tagged line, usually a JSON document that was sent, received or stored.</summary>
    public static void Data(string m, string? t, string? s)
    {
        if (debug && settings.data)
            Write("white", $"[ {m.ToUpperInvariant()} ] {t}: {s}");
    }

    /// <summary>Runs the action and logs its duration. With the log off the action is not run.</summary>
    public static void LogTime(string k, Action cb)
    {
        if (!debug)
            return;
        var start = Stopwatch.GetTimestamp();
        cb();
        Info("{0}耗时：{1:F2} 毫秒", [k, (float)Stopwatch.GetElapsedTime(start).TotalMilliseconds]);
    }

    private static void Write(string colour, string? text) =>
        PlatformLog.Info($"<color={colour}>{text?.TrimEnd('\r', '\n')}</color>");

    /// <summary>An invalid format string is written unformatted: logging must never throw.</summary>
    private static void Write(string colour, string format, object?[] values)
    {
        var line = $"<color={colour}>{format?.TrimEnd('\r', '\n')}</color>";
        try
        {
            line = string.Format(CultureInfo.InvariantCulture, line, values);
        }
        catch (FormatException)
        {
            line += " " + string.Join(", ", values);
        }
        PlatformLog.Info(line);
    }
}
