namespace Core.Basics;

using System.Buffers.Binary;
using Hexmarch;

/// <summary>How the records of battle objects read loosely typed values and take over changed ones.</summary>
internal static class PropValue
{
    /// <summary>Two bytes, x and y; everything else is the cell (0, 0).</summary>
    public static Vector2Int Cell(object? value) =>
        value is byte[] { Length: >= 2 } bytes ? new(bytes[0], bytes[1]) : default;

    public static Vector2Int[] Cells(object? value) => value is object?[] list ? Array.ConvertAll(list, Cell) : [];

    /// <summary>Four bytes a number, the lowest first; a broken rest at the end does not count.</summary>
    public static List<int> Numbers(object? value)
    {
        var numbers = new List<int>();
        if (value is not byte[] bytes)
            return numbers;
        for (var i = 0; i + 4 <= bytes.Length; i += 4)
            numbers.Add(BinaryPrimitives.ReadInt32LittleEndian(bytes.AsSpan(i)));
        return numbers;
    }

    /// <summary>The distinct numbers of both, each at its first place.</summary>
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

    /// <summary>Takes a number over; the former one comes out only when something changed.</summary>
    public static bool Set(ref int field, int value, out object? old)
    {
        old = null;
        if (field == value)
            return false;
        old = field;
        field = value;
        return true;
    }

    /// <summary>Lists always count as changed, even where the value was none that fits and the list stayed.</summary>
    public static bool Replace<T>(ref T field, T value, out object? old)
    {
        old = field;
        field = value;
        return true;
    }
}
