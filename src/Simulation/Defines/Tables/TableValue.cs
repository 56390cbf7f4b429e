namespace Hexmarch;

/// <summary>
/// Converts a loosely typed MessagePack value to a field type. Nil reads as 0, false or empty; an unconvertible value
/// throws a <see cref="FormatException"/>.
/// </summary>
public static class TableValue
{
    /// <summary>Rounds halves to even, reads booleans as 1 and 0, and parses decimal text.</summary>
    public static int Int(object? value) => Convert(value, "a whole number", System.Convert.ToInt32);

    public static byte Byte(object? value) => Convert(value, "a number from 0 to 255", System.Convert.ToByte);

    public static ushort UShort(object? value) => Convert(value, "a number from 0 to 65535", System.Convert.ToUInt16);

    public static bool Bool(object? value) => Convert(value, "true or false", System.Convert.ToBoolean);

    public static float Float(object? value) => Convert(value, "a number", System.Convert.ToSingle);

    public static string Text(object? value) =>
        value switch
        {
            null => "",
            string text => text,
            IConvertible number => number.ToString(null),
            _ => throw Invalid(value, "a text"),
        };

    /// <summary>A text or null. Unlike <see cref="Text"/>, it rejects numbers.</summary>
    public static string? Name(object? value) =>
        value is null ? null : value as string ?? throw Invalid(value, "a text");

    public static object?[]? List(object? value) =>
        value is null ? null : value as object?[] ?? throw Invalid(value, "a list");

    /// <summary>Converts each entry of the list. Nil gives an empty array.</summary>
    public static T[] List<T>(object? value, Converter<object?, T> read) =>
        List(value) is { } list ? Array.ConvertAll(list, read) : [];

    /// <summary>The same, but nil is an error.</summary>
    public static T[] RequiredList<T>(object? value, Converter<object?, T> read) =>
        value is null ? throw new FormatException("a list is missing") : List(value, read);

    /// <summary>Decoded lists are object arrays. The array form of a record that was never encoded holds an int[].</summary>
    public static int[] IntList(object? value) => value is int[] numbers ? [.. numbers] : List(value, Int);

    public static string[] TextList(object? value) => List(value, Text);

    /// <summary>A map with text keys; of equal keys the last one counts. Nil gives an empty map.</summary>
    public static Dictionary<string, object?> Map(object? value)
    {
        var texts = new Dictionary<string, object?>();
        if (value is null)
            return texts;
        if (value is not IDictionary<object, object?> map)
            throw Invalid(value, "a map");
        foreach (var (key, entry) in map)
            texts[Text(key)] = entry;
        return texts;
    }

    /// <summary>
    /// A lenient read for values from players' maps and older tables: returns false instead of throwing, and truncates
    /// 64-bit numbers to their low 32 bits.
    /// </summary>
    public static bool TryInt(object? value, out int number)
    {
        number = value is long wide ? unchecked((int)wide) : 0;
        if (value is null or long)
            return value is long;
        if (value is string text)
            return int.TryParse(text, out number);
        try
        {
            number = Int(value);
            return true;
        }
        catch (FormatException)
        {
            return false;
        }
    }

    private static T Convert<T>(object? value, string expected, Converter<object?, T> convert)
    {
        try
        {
            return convert(value);
        }
        catch (Exception e) when (e is FormatException or OverflowException or InvalidCastException)
        {
            throw Invalid(value, expected);
        }
    }

    private static FormatException Invalid(object? value, string expected) =>
        new(
            value switch
            {
                object?[] => $"a list is not {expected}",
                string text => $"\"{text}\" is not {expected}",
                _ => $"{value} is not {expected}",
            }
        );
}
