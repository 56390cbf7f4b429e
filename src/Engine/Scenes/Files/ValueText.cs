/*
 * Text becomes a value in one of three ways, tried in this order by Read: a reader for the type,
 * an enum name, or the number conversion of the platform. ReaderOf looks in _readers and adds
 * types that implement IFromText when they are first met. Vectors, rotations and curve keys split
 * their text into numbers and send each back through Read. Callers ask CanRead first, as other
 * types have no text form here.
 */
namespace Hexmarch.Engine;

using System.Globalization;
using System.Numerics;

/// <summary>
/// Values as template files write them. Every reader throws a <see cref="FormatException"/> that says what was
/// expected.
/// </summary>
internal static class ValueText
{
    /// <summary>
    /// Numbers throws on a wrong count, so "is var n" always holds and only names the array;
    /// default is never returned. The integer vectors cut off fractions: "1.9 2" gives 1 and 2. A
    /// rotation is written as three angles, and the keys of a curve stand between commas.
    /// </summary>
    private static readonly Dictionary<Type, Func<string, object>> _readers = new()
    {
        [typeof(string)] = text => text,
        [typeof(bool)] = text =>
            bool.TryParse(text, out var flag)
                ? flag
                : throw new FormatException($"\"{text}\" is neither true nor false"),
        [typeof(Vector2)] = text => Numbers(text, 2) is var n ? new Vector2(n[0], n[1]) : default,
        [typeof(Vector3)] = text => Numbers(text, 3) is var n ? new Vector3(n[0], n[1], n[2]) : default,
        [typeof(Vector4)] = text => Numbers(text, 4) is var n ? new Vector4(n[0], n[1], n[2], n[3]) : default,
        [typeof(Vector2Int)] = text => Numbers(text, 2) is var n ? new Vector2Int((int)n[0], (int)n[1]) : default,
        [typeof(Vector3Int)] = text =>
            Numbers(text, 3) is var n ? new Vector3Int((int)n[0], (int)n[1], (int)n[2]) : default,
        [typeof(Quaternion)] = text =>
            Numbers(text, 3) is var n ? EulerAngles.ToRotation(new(n[0], n[1], n[2])) : default,
        [typeof(Colour)] = text =>
            Colour.TryParse(text, out var colour)
                ? colour
                : throw new FormatException($"\"{text}\" is no colour: write \"#rrggbb\""),
        [typeof(Paint)] = text => Paint.Read(text),
        [typeof(Curve)] = text => new Curve([.. Split(text).Select(ReadKey)]),
    };

    /// <summary>
    /// Decimal is named because it does not count as a primitive type. String has a reader.
    /// </summary>
    public static bool CanRead(Type type) =>
        type.IsPrimitive || type.IsEnum || type == typeof(decimal) || ReaderOf(type) is not null;

    public static object Read(string text, Type type)
    {
        if (ReaderOf(type) is { } read)
            return read(text);
        if (type.IsEnum)
        {
            // Enums need their own branch, since ChangeType cannot turn a string into one. Upper
            // and lower case count.
            return Enum.TryParse(type, text, out var value)
                ? value!
                : throw new FormatException($"\"{text}\" is no {type.Name}{Spelling.Hint(text, Enum.GetNames(type))}");
        }

        try
        {
            // The invariant culture makes "1.5" mean the same on each machine. A number out of
            // range, such as "300" for a byte, throws an OverflowException, which is turned into a
            // FormatException because callers add the line only to that kind.
            return Convert.ChangeType(text, type, CultureInfo.InvariantCulture);
        }
        catch (Exception e) when (e is FormatException or OverflowException)
        {
            throw new FormatException($"\"{text}\" is no number of the kind {type.Name}");
        }
    }

    /// <summary>Several values stand between commas.</summary>
    public static string[] Split(string text) =>
        text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);

    private static Func<string, object>? ReaderOf(Type type)
    {
        if (_readers.TryGetValue(type, out var read))
            return read;
        if (
            !type.GetInterfaces()
                .Any(face => face.IsGenericType && face.GetGenericTypeDefinition() == typeof(IFromText<>))
        )
        {
            return null;
        }

        // A delegate that returns a class can stand for one that returns object, which would fail
        // for a struct; IFromText therefore asks for a class. The method must be public and the
        // only one with its name. The delegate is kept, so the interfaces are searched once for
        // such a type.
        return _readers[type] = type.GetMethod("FromText")!.CreateDelegate<Func<string, object>>();
    }

    private static float[] Numbers(string text, int count)
    {
        var numbers = Numbers(text);
        return numbers.Length == count
            ? numbers
            : throw new FormatException($"\"{text}\" should be {count} numbers with spaces between them");
    }

    /// <summary>
    /// Only spaces separate numbers, and several in a row count as one.
    /// </summary>
    private static float[] Numbers(string text) =>
        [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(part => (float)Read(part, typeof(float)))];

    /// <summary>
    /// With three numbers the slope holds on both sides of the key: "0 1 0.5" gives time 0, value 1
    /// and 0.5 for both slopes. Four numbers set the slope before and after separately.
    /// </summary>
    private static Curve.Key ReadKey(string text) =>
        Numbers(text) switch
        {
            [var time, var value] => new(time, value),
            [var time, var value, var slope] => new(time, value, slope, slope),
            [var time, var value, var slopeIn, var slopeOut] => new(time, value, slopeIn, slopeOut),
            _ => throw new FormatException(
                $"\"{text}\" is no key of a curve: write its time and value, then perhaps its slope"
            ),
        };
}
