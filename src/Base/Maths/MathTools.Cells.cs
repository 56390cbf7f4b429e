namespace Kiv;

using System.Globalization;
using System.Numerics;
using global::Core;
using Hexmarch;

/// <summary>
/// Conversions between the serialised forms of a map cell: "x,y", a list of two numbers, or a few bytes.
/// </summary>
public static partial class MathTools
{
    public static Vector2Int ToVector2(string s) => SerializeByte.String2Vector(s);

    public static Vector2Int ToVector2(byte[] o) => SerializeByte.Byte2Vector(o);

    /// <summary>From an argument that must hold a cell's bytes.</summary>
    public static Vector2Int ToVector2(object o) => ToVector2((byte[])o);

    public static Vector2Int ToVector2(object[] o) =>
        new(Convert.ToInt32(o[0], CultureInfo.InvariantCulture), Convert.ToInt32(o[1], CultureInfo.InvariantCulture));

    /// <summary>The cell under a terrain position, whose second axis is z.</summary>
    public static Vector2Int ToVector2(Vector3Int v) => new(v.X, v.Z);

    public static Vector3Int ToVector3(Vector2Int p) => new(p.X, 0, p.Y);

    public static string ToString(Vector2Int p) => SerializeByte.Vector2String(p);

    public static object[] ToVector2Obj(Vector2Int p) => [p.X, p.Y];

    public static object[] ToVector2Obj(string s) => ToVector2Obj(ToVector2(s));

    public static byte[] ToVector2Byte(Vector2Int p) => SerializeByte.Vector2Byte(p);

    public static byte[] ToVector2Byte(string s) => ToVector2Byte(ToVector2(s));

    public static byte[][] ToVector2Byte(string[] s) => Array.ConvertAll(s, ToVector2Byte);

    /// <summary>The Manhattan distance.</summary>
    public static int Distance(Vector2Int a, Vector2Int b) => Math.Abs(a.X - b.X) + Math.Abs(a.Y - b.Y);

    public static bool CheckSame(Vector2Int[] a, Vector2Int[] b) => a.AsSpan().SequenceEqual(b);

    /// <summary>
    /// 0 to 5 for the neighbours, 6 to 11 for the cells two steps away between them; an error for any other.
    /// </summary>
    public static byte GetDirection(Vector2Int c, Vector2Int o) =>
        HexCube.ToDirection(HexCube.FromOffset(c), HexCube.FromOffset(o));

    /// <summary>The neighbour of c beside its neighbour o: before it in the order of directions, or after it.</summary>
    public static Vector2Int GetOffsetPoint(Vector2Int c, Vector2Int o, bool b)
    {
        var direction = (GetDirection(c, o) + (b ? 5 : 1)) % 6;
        return HexCube.Neighbor(HexCube.FromOffset(c), direction).ToOffset();
    }

    /// <summary>The world position midway between two cells.</summary>
    public static Vector3 GetMiddle(Vector2Int start, Vector2Int end) =>
        GetMiddle(HexCube.FromOffset(start).ToPosition(), HexCube.FromOffset(end).ToPosition());

    /// <summary>Whether a path over three cells bends in the middle; going straight back is no bend.</summary>
    public static bool IsTurn(Vector2Int start, Vector2Int middle, Vector2Int end)
    {
        var a = HexCube.FromOffset(start);
        var b = HexCube.FromOffset(middle);
        var c = HexCube.FromOffset(end);
        var first = HexCube.ToDirectionAll(a, b);
        var second = HexCube.ToDirectionAll(b, c);
        if (first < 0 || second < 0)
            return false;
        var sameKind = first < 6 == second < 6;
        return !sameKind || (second - first + 12) % 12 is not (0 or 3 or 9);
    }
}
