namespace Core;

using System.Globalization;
using Hexmarch;

/// <summary>
/// The short byte form of a cell: x, then y, each as magnitude with the lowest byte first and the sign in the top bit;
/// both as wide as the larger one needs. The text form is "x,y".
/// </summary>
public static class SerializeByte
{
    /// <summary>Bytes a coordinate takes, 1 to 4.</summary>
    public static int Length(int x, int y)
    {
        var larger = Math.Max(Magnitude(x), Magnitude(y));
        return larger switch
        {
            <= 126 => 1,
            <= 32766 => 2,
            <= 8388606 => 3,
            _ => 4,
        };
    }

    public static void TmpToByte(byte[] stream, int begin, int length, int value)
    {
        var field = stream.AsSpan(begin, length);
        var magnitude = Magnitude(value);
        for (var i = 0; i < length - 1; i++, magnitude >>= 8)
            field[i] = (byte)magnitude;
        field[length - 1] = (byte)((magnitude & 0x7F) | (value < 0 ? 0x80u : 0));
    }

    public static int ByteToTmp(byte[] stream, int begin, int length)
    {
        var field = stream.AsSpan(begin, length);
        int sum = 0;
        int factor = 1;
        unchecked
        {
            for (var i = 0; i < length - 1; i++, factor *= 256)
                sum += factor * field[i];
            sum += factor * (field[length - 1] & 0x7F);
            return (field[length - 1] & 0x80) != 0 ? -sum : sum;
        }
    }

    public static byte[] Int2Byte(int x, int y)
    {
        var width = Length(x, y);
        var bytes = new byte[2 * width];
        TmpToByte(bytes, 0, width, x);
        TmpToByte(bytes, width, width, y);
        return bytes;
    }

    public static byte[] Vector2Byte(Vector2Int position) => Int2Byte(position.X, position.Y);

    public static byte[][] Vector2Byte(Vector2Int[]? positions) =>
        positions is null ? [] : Array.ConvertAll(positions, Vector2Byte);

    public static byte[] String2Byte(string s) => Vector2Byte(String2Vector(s));

    /// <summary>Less than two bytes mean (0, 0).</summary>
    public static Vector2Int Byte2Vector(byte[] b)
    {
        if (b.Length < 2)
            return default;
        var half = b.Length / 2;
        return new(ByteToTmp(b, 0, half), ByteToTmp(b, half, half));
    }

    public static Vector2Int[] Byte2Vector(byte[][]? b) => b is null ? [] : Array.ConvertAll(b, Byte2Vector);

    public static string? Byte2String(byte[] b) => b.Length < 2 ? null : Vector2String(Byte2Vector(b));

    public static string Vector2String(Vector2Int p) => string.Create(CultureInfo.InvariantCulture, $"{p.X},{p.Y}");

    public static Vector2Int String2Vector(string s)
    {
        var parts = s.Split(',');
        if (parts.Length < 2)
            throw new FormatException($"\"{s}\" is no cell: it reads \"x,y\"");
        return new(Coordinate(parts[0]), Coordinate(parts[1]));
    }

    public static Vector2Int[] String2Vector(string[] s) => Array.ConvertAll(s, String2Vector);

    /// <summary>As generic values, which are written as an array of byte strings.</summary>
    public static object[] ToObjects(byte[][]? positions) =>
        positions is null
            ? []
            : Array.ConvertAll(positions, p => (object)p ?? throw new ArgumentNullException(nameof(positions)));

    /// <summary>Anything but a whole number from 0 to 255 is an error.</summary>
    public static byte[] ToByte(object[]? positions) =>
        positions is null ? [] : Array.ConvertAll(positions, p => byte.Parse($"{p}", CultureInfo.InvariantCulture));

    /// <summary>Packs the cell into one integer: x in the upper 16 bits, y in the lower.</summary>
    public static int Vector2Int(Vector2Int position) => unchecked((position.X << 16) | (position.Y & 0xFFFF));

    private static int Coordinate(string part) => int.Parse(part, NumberStyles.Integer, CultureInfo.InvariantCulture);

    private static uint Magnitude(int value) => unchecked((uint)(value < 0 ? -value : value));
}
