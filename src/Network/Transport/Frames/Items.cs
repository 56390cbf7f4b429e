namespace Kiv.Halvex.Network;

using System.Globalization;

/// <summary>
/// Reads a received array by position. A missing item or one of the wrong kind is an <see
/// cref="InvalidDataException"/>, which drops the message.
/// </summary>
public readonly struct Items(object?[]? values)
{
    public int Count => values?.Length ?? 0;

    public object? this[int index] =>
        index < Count ? values![index] : throw new InvalidDataException($"item {index} of {Count} is missing");

    /// <summary>Null when the array is shorter.</summary>
    public object? Optional(int index) => index < Count ? values![index] : null;

    /// <summary>Any value as text; nil is empty.</summary>
    public string Text(int index) => TextOf(this[index]);

    /// <summary>Any number or numeric text; nil is 0.</summary>
    public long Long(int index) => Converted(index, Convert.ToInt64);

    public int Int(int index) => Converted(index, Convert.ToInt32);

    public byte Byte(int index) => Converted(index, Convert.ToByte);

    /// <summary>A boolean, a number or the text of a boolean.</summary>
    public bool Flag(int index) => Converted(index, Convert.ToBoolean);

    /// <summary>A real boolean only.</summary>
    public bool Bool(int index) => As<bool>(index);

    public byte[] Bytes(int index) => As<byte[]>(index);

    public object?[] Array(int index) => As<object?[]>(index);

    public Items Nested(int index) => new(Array(index));

    /// <summary>An array that travels as MessagePack bytes inside this one.</summary>
    public object?[] Packed(int index) => Wire.Require<object?[]>(Bytes(index));

    public int[] Ints(int from = 0) => [.. Enumerable.Range(from, Math.Max(0, Count - from)).Select(Int)];

    public static string TextOf(object? value) => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "";

    /// <summary>Numbers may arrive in any width.</summary>
    /// <exception cref="InvalidDataException">The value is of another kind, or out of range.</exception>
    public static object? ConvertTo(object? value, Type type)
    {
        if (value is null ? !type.IsValueType : type.IsInstanceOfType(value))
            return value;
        try
        {
            return type.IsEnum
                ? Enum.ToObject(type, value!)
                : Convert.ChangeType(value, type, CultureInfo.InvariantCulture);
        }
        catch (Exception error)
            when (error is FormatException or InvalidCastException or OverflowException or ArgumentException)
        {
            throw new InvalidDataException($"a received {value?.GetType().Name ?? "nil"} is no {type.Name}");
        }
    }

    private T As<T>(int index) => this[index] is T value ? value : throw WrongKind<T>(index);

    private T Converted<T>(int index, Func<object?, IFormatProvider, T> convert)
    {
        try
        {
            return convert(this[index], CultureInfo.InvariantCulture);
        }
        catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
        {
            throw WrongKind<T>(index);
        }
    }

    private static InvalidDataException WrongKind<T>(int index) => new($"item {index} is no {typeof(T).Name}");
}
