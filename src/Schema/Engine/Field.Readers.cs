namespace Kiv;

using System.Collections;
using System.Globalization;
using global::Core;
using Hexmarch;

// The readers of raw values. Unlike reading a Json node they are strict: what does not fit throws a ConversionException.
public sealed partial class Field
{
    /// <summary>Never fails: some tables keep free data in columns that the menus read as texts.</summary>
    public static Json String(object? value) => TextOf(value);

    public static Json Int(object? value) => ConvertTo(value, Convert.ToInt32);

    public static Json BigInt(object? value) => ConvertTo(value, Convert.ToInt64);

    public static Json Byte(object? value) => (int)ConvertTo(value, Convert.ToByte);

    public static Json Float(object? value) => (double)ConvertTo(value, Convert.ToSingle);

    public static Json Boolean(object? value) => ConvertTo(value, Convert.ToBoolean);

    public static Json Vector2(object? value) =>
        value switch
        {
            byte[] { Length: 0 } => "",
            byte[] bytes => SerializeByte.Vector2String(SerializeByte.Byte2Vector(bytes)),
            _ => throw new ConversionException(value, "a cell"),
        };

    public static Json Times(object? value)
    {
        var seconds = ConvertTo(value, Convert.ToInt32);
        return seconds == 0 ? 0 : ToLocalSeconds(seconds);
    }

    public static Json Timestamp(object? value)
    {
        var milliseconds = ConvertTo(value, Convert.ToInt64);
        return milliseconds == 0 ? 0 : ToLocalSeconds(milliseconds / 1000);
    }

    /// <summary>An empty object for any value: a list that is read with it keeps only its length.</summary>
    public static Json Object(object? value) => Json.Object();

    /// <summary>The texts of the elements, with commas between them.</summary>
    public static string ObjectToString(IEnumerable values) => string.Join(',', values.Cast<object?>().Select(TextOf));

    private static string TextOf(object? value) =>
        value switch
        {
            string text => text,
            // Its entries would only name their types, at thirty times the length of what a stranger has sent.
            IDictionary => "",
            IEnumerable values => ObjectToString(values),
            _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
        };

    private static int ToLocalSeconds(long serverSeconds) =>
        ConvertTo(Halvex.Client.FixTimestamp(serverSeconds), Convert.ToInt32);

    private static T ConvertTo<T>(object? value, Func<object?, IFormatProvider, T> convert)
    {
        try
        {
            return convert(value, CultureInfo.InvariantCulture);
        }
        catch (Exception e) when (e is FormatException or InvalidCastException or OverflowException)
        {
            // The inner exception is left out because its message quotes the value.
            throw new ConversionException(value, typeof(T).Name);
        }
    }
}
