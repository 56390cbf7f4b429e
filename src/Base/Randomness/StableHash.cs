namespace Hexmarch;

using System.Security.Cryptography;
using System.Text;

/// <summary>A text's hash that is the same in every process (the platform's own is salted anew each time).</summary>
public static class StableHash
{
    public static int Of(ReadOnlySpan<char> text)
    {
        var hash = 2166136261u;
        foreach (var letter in text)
            hash = unchecked((hash ^ letter) * 16777619u);
        return unchecked((int)hash);
    }

    /// <summary>32 hexadecimal digits that no other text has: the name under which a file is kept for it.</summary>
    public static string DigitsOf(string text) =>
        Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(text)))[..32];
}
