namespace Kiv;

using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Hexmarch;

/// <summary>String helpers: number parsing, random strings, JSON paths.</summary>
public static partial class StringTools
{
    private const string Digits = "0123456789";
    private const string Letters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    private const string Symbols = "!@#$%&*._";
    private const string Alphanumerics = Digits + Letters;

    public static bool IsEmpty(string? s) => string.IsNullOrEmpty(s);

    /// <summary>True for any non-empty string; the characters are not checked.</summary>
    public static bool IsNum(string? s) => !IsEmpty(s);

    public static int ToInt(string s) => int.Parse(s, NumberStyles.Integer, CultureInfo.InvariantCulture);

    public static float ToFloat(string s) =>
        float.Parse(s, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.InvariantCulture);

    public static double ToDouble(string s) =>
        double.Parse(s, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.InvariantCulture);

    public static string[] StringToList(string str) => str.Split('*');

    /// <summary>The values as texts; what is null is left out.</summary>
    public static Json ToArray(object?[]? objs) =>
        Json.List(
            (objs ?? []).OfType<object>().Select(value => (Json)Convert.ToString(value, CultureInfo.InvariantCulture))
        );

    /// <summary>"1,2|3,-4"</summary>
    public static string ToString(Vector2Int[]? list) => string.Join('|', (list ?? []).Select(MathTools.ToString));

    /// <summary>
    /// Follows the keys down the tree; "[3]" is the fourth entry of a list. Missing where the path ends early.
    /// </summary>
    public static Json GetNode(Json node, params string[] keys)
    {
        foreach (var key in keys)
        {
            var index = ListIndex().Match(key);
            if (!index.Success)
                node = node[key];
            else if (int.TryParse(index.Groups[1].ValueSpan, CultureInfo.InvariantCulture, out var i))
                node = node[i];
            else
                node = Json.Missing;
        }
        return node.Exists ? node : Json.Missing;
    }

    /// <summary>The MD5 digest with its bytes written as decimal numbers. Cached files are named with it.</summary>
    public static string Md5(string str) =>
        string.Concat(
            MD5.HashData(Encoding.UTF8.GetBytes(str)).Select(part => part.ToString(CultureInfo.InvariantCulture))
        );

    /// <summary>Kilobytes as "1.50MB", large ones as "1.20GB".</summary>
    public static string GetSize(float size)
    {
        var megabytes = size / 1024;
        return megabytes > 1000
            ? string.Create(CultureInfo.InvariantCulture, $"{megabytes / 1024:F2}GB")
            : string.Create(CultureInfo.InvariantCulture, $"{megabytes:F2}MB");
    }

    /// <summary>The sum of the characters' advances; a font returns 0 for a character that it lacks.</summary>
    public static float GetStringWidthByFont(Func<char, float> font, string str) => str.Sum(font);

    public static string GenerateNum(int Length) => RandomString(Digits, Length);

    public static string GenerateStr(int Length) => RandomString(Alphanumerics, Length);

    public static string GenerateStr(string[] chars, int Length) =>
        string.Concat(Random.Shared.GetItems(chars, Length));

    /// <summary>Alternating digits and letters with one symbol; empty for a length below six.</summary>
    public static string GenerateRandom(int length)
    {
        if (length < 6)
            return "";
        var text = new StringBuilder(length);
        for (var i = 0; i < length; i++)
        {
            var alphabet = MathTools.IsOdd(i) ? Letters : Digits;
            text.Append(RandomString(i == 2 ? Symbols : alphabet, 1));
        }

        return text.ToString();
    }

    private static string RandomString(string table, int length) =>
        string.Create(length, table, static (text, table) => Random.Shared.GetItems(table, text));

    [GeneratedRegex(@"\[([0-9]+)\]")]
    private static partial Regex ListIndex();
}
