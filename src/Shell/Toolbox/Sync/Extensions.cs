namespace Kiv.Halvex.Utils;

using System.Collections;
using System.Numerics;
using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>Comparisons with a tolerance, and conversions of received values.</summary>
public static class Extensions
{
    public static bool AlmostEquals(this Vector3 target, Vector3 second, float sqrMagnitudePrecision) =>
        (target - second).LengthSquared() < sqrMagnitudePrecision;

    public static bool AlmostEquals(this Vector2 target, Vector2 second, float sqrMagnitudePrecision) =>
        (target - second).LengthSquared() < sqrMagnitudePrecision;

    public static bool AlmostEquals(this Quaternion target, Quaternion second, float maxAngle) =>
        Vectors.Angle(target, second) < maxAngle;

    public static bool AlmostEquals(this float target, float second, float floatDiff) =>
        MathF.Abs(target - second) < floatDiff;

    public static ushort ConverUInt16(object? target) => ConvertTo<ushort>(target);

    public static uint ConverUInt32(object? target) => ConvertTo<uint>(target);

    /// <summary>The entries under the text of their keys. Of two keys with the same text, the later one counts.</summary>
    public static Dictionary<string, object?> ConverString(IDictionary target)
    {
        Dictionary<string, object?> map = [];
        foreach (DictionaryEntry entry in target)
            map[Items.TextOf(entry.Key)] = entry.Value;
        return map;
    }

    internal static T ConvertTo<T>(object? value) => (T)Items.ConvertTo(value, typeof(T))!;
}
