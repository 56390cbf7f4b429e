namespace Kiv;

using System.Globalization;

/// <summary>The log lines of an element and of the parts and skill engines that work for it.</summary>
internal static class ObjectLog
{
    /// <summary>Writes only for an object whose debug switch is on; as an error once the object has ended.</summary>
    public static void Write(RealObject? source, string text)
    {
        if (source?.IsDebug() != true)
            return;
        if (source.IsExist())
            LogTools.Info("{0} id->{1} index->{2} {3}", Arguments(source, text));
        else
            Error(source, text);
    }

    public static void Write(RealObject? source, string title, string format, ReadOnlySpan<object?> arguments)
    {
        if (source?.IsDebug() != true)
            return;
        if (source.IsExist())
            Write(source, $"{title} {Format(format, arguments)}");
        else
            Error(source, title, format, arguments);
    }

    public static void Error(RealObject source, string text) =>
        LogTools.Error("{0} index->{2} {3}", Arguments(source, text));

    public static void Error(RealObject source, string title, string format, ReadOnlySpan<object?> arguments) =>
        LogTools.Error("{0} id->{1} index->{2} {3} {4}", [.. Arguments(source, title), Format(format, arguments)]);

    private static object?[] Arguments(RealObject source, string text) =>
        [source.GetName(), source.GetId(), source.GetIndex(), text];

    private static string Format(string format, ReadOnlySpan<object?> arguments) =>
        string.Format(CultureInfo.InvariantCulture, format, arguments);
}
