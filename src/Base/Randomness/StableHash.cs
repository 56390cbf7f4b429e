namespace Hexmarch;

using System.Security.Cryptography;
using System.Text;

/// <summary>A deterministic string hash (the platform's own is randomised for each process).</summary>
public static class StableHash
{
    public static int Of(ReadOnlySpan<char> text)
    {
        var hash = 2166136261u;
        foreach (var letter in text)
            hash = unchecked((hash ^ letter) * 16777619u);
        return unchecked((int)hash);
    }

    /// <summary>A digest of 32 hexadecimal digits, used as the name of a cache file.</summary>
    public static string DigitsOf(string text) =>
        Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..32];
}
