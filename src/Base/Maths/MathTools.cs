namespace Kiv;

using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Hexmarch;

/// <summary>Maths that view, menus and map tools share. Stateless and thread-safe.</summary>
public static partial class MathTools
{
    public static bool IsOdd(int num) => (num & 1) != 0;

    /// <summary>The next lower multiple of the size.</summary>
    public static int Rounding(float num, int size) => size * (int)MathF.Floor(num / size);

    /// <summary>
    /// The tables change the time between two steps, shots or recruits, and texts tell the speed: 30 percent less time is 43 percent faster.
    /// </summary>
    public static int ChangeOfSpeed(int changeOfTime) => (int)Math.Round(-100.0 * changeOfTime / (100 + changeOfTime));

    /// <summary>Decibels of the mixer for a volume from 0 to 100; 0 is silence.</summary>
    public static float FormatAudioFader(int value) => value == 0 ? -80 : value / 100f * 45 - 40;

    /// <summary>Whether the running version is at least the wanted one; missing parts count as 0.</summary>
    public static bool CompareVersion(string version, string appVersion)
    {
        var wanted = version.Split('.');
        var running = appVersion.Split('.');
        for (var i = 0; i < Math.Max(wanted.Length, running.Length); i++)
        {
            var a = Part(wanted, i);
            var b = Part(running, i);
            if (a != b)
                return b > a;
        }
        return true;

        static int Part(string[] parts, int i) =>
            i < parts.Length ? int.Parse(parts[i], NumberStyles.Integer, CultureInfo.InvariantCulture) : 0;
    }

    /// <summary>Whether the list holds this node by reference, or a text, number or flag of the same value.</summary>
    public static bool InArray(Json arr, Json node)
    {
        foreach (var item in arr)
        {
            if (ReferenceEquals(item, node) || (!item.Exists && !node.Exists))
                return true;
            if (!item.IsList && !item.IsObject && item.SameAs(node))
                return true;
        }
        return false;
    }

    /// <summary>Packs flags into bits, lowest bit first: 1, 0, 1 gives 5.</summary>
    public static int ConvertArrayToInt(int[] enumArray)
    {
        var bits = 0;
        for (var i = 0; i < enumArray.Length; i++)
            bits |= enumArray[i] << i;
        return bits;
    }

    /// <summary>Converts a deserialised list to integers.</summary>
    public static int[] ConvertToIntArray(object? data) =>
        data is null
            ? []
            : Array.ConvertAll((object[])data, value => Convert.ToInt32(value, CultureInfo.InvariantCulture));

    public static string ComputeHash(string data) =>
        Convert.ToBase64String(SHA256.HashData(Encoding.UTF8.GetBytes(data)));
}
