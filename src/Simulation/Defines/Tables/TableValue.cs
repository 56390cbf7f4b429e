namespace Hexmarch;

/// <summary>
/// Turns a loosely typed value, as it comes out of a MessagePack document, into what a field holds. Nothing reads as 0,
/// false and empty; what would lose its meaning is refused with a <see cref="FormatException"/>.
/// </summary>
public static class TableValue
{
    /// <summary>Halves go to the even neighbour, flags count as 1 and 0, texts are read as decimal numbers.</summary>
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
            _ => throw Refuse(value, "a text"),
        };

    /// <summary>A text or nothing: numbers name no picture.</summary>
    public static string? Name(object? value) =>
        value is null ? null : value as string ?? throw Refuse(value, "a text");

    public static object?[]? List(object? value) =>
        value is null ? null : value as object?[] ?? throw Refuse(value, "a list");

    /// <summary>One entry for each entry of the list; none for nothing.</summary>
    public static T[] List<T>(object? value, Converter<object?, T> read) =>
        List(value) is { } list ? Array.ConvertAll(list, read) : [];

    /// <summary>The same where there must be a list, be it an empty one.</summary>
    public static T[] RequiredList<T>(object? value, Converter<object?, T> read) =>
        value is null ? throw new FormatException("a list is missing") : List(value, read);

    public static int[] IntList(object? value) => List(value, Int);

    public static string[] TextList(object? value) => List(value, Text);

    /// <summary>Named values; none for nothing.</summary>
    public static Dictionary<string, object?> Map(object? value) =>
        value switch
        {
            null => [],
            IDictionary<object, object?> map => map.ToDictionary(entry => Text(entry.Key), entry => entry.Value),
            _ => throw Refuse(value, "a map"),
        };

    /// <summary>
    /// For values that players' maps and older tables may spoil: false in place of a failure, and long numbers keep
    /// their low half.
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

    private static T Convert<T>(object? value, string wanted, Converter<object?, T> convert)
    {
        try
        {
            return convert(value);
        }
        catch (Exception e) when (e is FormatException or OverflowException or InvalidCastException)
        {
            throw Refuse(value, wanted);
        }
    }

    private static FormatException Refuse(object? value, string wanted) =>
        new(
            value switch
            {
                object?[] => $"a list is not {wanted}",
                string text => $"\"{text}\" is not {wanted}",
                _ => $"{value} is not {wanted}",
            }
        );
}
