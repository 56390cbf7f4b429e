namespace Core.Basics;

using System.Buffers.Binary;
using Hexmarch;

/// <summary>Helpers of the property records for reading loosely typed values and applying field changes.</summary>
internal static class PropValue
{
    /// <summary>Reads two bytes as x and y. Any other value gives (0, 0).</summary>
    public static Vector2Int Cell(object? value) =>
        value is byte[] { Length: >= 2 } bytes ? new(bytes[0], bytes[1]) : default;

    public static Vector2Int[] Cells(object? value) => value is object?[] list ? Array.ConvertAll(list, Cell) : [];

    /// <summary>Reads little-endian 32-bit integers. Trailing bytes are ignored.</summary>
    public static List<int> Numbers(object? value)
    {
        var numbers = new List<int>();
        if (value is not byte[] bytes)
            return numbers;
        for (var i = 0; i + 4 <= bytes.Length; i += 4)
            numbers.Add(BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(i)));
        return numbers;
    }

    /// <summary>The distinct numbers of both arrays, in order of first occurrence.</summary>
    public static int[] Union(int[] first, int[] second)
    {
        var all = new List<int>(first.Length + second.Length);
        foreach (var number in first)
        {
            if (!all.Contains(number))
                all.Add(number);
        }

        foreach (var number in second)
        {
            if (!all.Contains(number))
                all.Add(number);
        }

        return [.. all];
    }

    /// <summary>Sets the field. Returns false, with no old value, if it is unchanged.</summary>
    public static bool Set(ref int field, int value, out object? old)
    {
        old = null;
        if (field == value)
            return false;
        old = field;
        field = value;
        return true;
    }

    /// <summary>Sets a list field. A list always counts as changed, even when it is the same list.</summary>
    public static bool Replace<T>(ref T field, T value, out object? old)
    {
        old = field;
        field = value;
        return true;
    }
}
