namespace Kiv;

using System.Globalization;
using global::Core;
using Hexmarch;

/// <summary>The forms in which a map cell travels: "x,y", two numbers in a list, or a few bytes.</summary>
public static partial class MathTools
{
    public static Vector2Int ToVector2(string s) => SerializeByte.String2Vector(s);
    public static Vector2Int ToVector2(byte[] o) => SerializeByte.Byte2Vector(o);
    /// <summary>From an argument that must hold a cell's bytes.</summary>
    public static Vector2Int ToVector2(object o) => ToVector2((byte[])o);
    public static Vector2Int ToVector2(object[] o) =>
        new(Convert.ToInt32(o[0], CultureInfo.InvariantCulture), Convert.ToInt32(o[1], CultureInfo.InvariantCulture));
    /// <summary>The cell under a place of the terrain, whose second axis is z.</summary>
    public static Vector2Int ToVector2(Vector3Int v) => new(v.X, v.Z);
    public static Vector3Int ToVector3(Vector2Int p) => new(p.X, 0, p.Y);

    public static string ToString(Vector2Int p) => SerializeByte.Vector2String(p);
    public static object[] ToVector2Obj(Vector2Int p) => [p.X, p.Y];
    public static object[] ToVector2Obj(string s) => ToVector2Obj(ToVector2(s));
    public static byte[] ToVector2Byte(Vector2Int p) => SerializeByte.Vector2Byte(p);
    public static byte[] ToVector2Byte(string s) => ToVector2Byte(ToVector2(s));
    public static byte[][] ToVector2Byte(string[] s) => Array.ConvertAll(s, ToVector2Byte);

    /// <summary>Columns and rows between two cells, added up.</summary>
    public static int Distance(Vector2Int a, Vector2Int b) => Math.Abs(a.X - b.X) + Math.Abs(a.Y - b.Y);

    public static bool CheckSame(Vector2Int[] a, Vector2Int[] b) => a.AsSpan().SequenceEqual(b);
}
