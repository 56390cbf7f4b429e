namespace Hexmarch.Backend;

using System.Security.Cryptography;
using System.Text.RegularExpressions;

/// <summary>
/// What an account is opened with, on any computer: twelve signs that its player can read and write down, such as
/// K7QM-2XWD-9TFA. It is random, so it is name and password in one.
/// </summary>
public static partial class PlayerCode
{
    /// <summary>Its name in a login that adds it to an account.</summary>
    public const string Key = "guest_secret";

    public const int Length = 12;

    /// <summary>How many signs stand together.</summary>
    public const int Group = 4;

    /// <summary>None looks like another.</summary>
    private const string Signs = "0123456789ABCDEFGHJKMNPQRSTVWXYZ";

    public static string New() => Write(RandomNumberGenerator.GetString(Signs, Length));

    /// <summary>
    /// The code as it is written, however it was typed. Any other text stays as it is: accounts from before the codes are opened
    /// with longer ones.
    /// </summary>
    public static string Read(string text)
    {
        var signs = SignsOf(text);
        return signs.Length == Length ? Write(signs) : text;
    }

    public static bool IsCode(string text) => SignsOf(text).Length == Length;

    /// <summary>
    /// What somebody has typed so far, without anything that no code has. Signs that look alike are taken for the right one, and the
    /// wide letters of a Chinese keyboard for ours. Of a pasted sentence, only the code is read.
    /// </summary>
    public static string SignsOf(string text)
    {
        var code = Written().Match(text) is { Success: true } written ? written.Value : text;
        var letters = code.Select(Narrow).Select(char.ToUpperInvariant);
        return string.Concat(letters.Select(Likeness).Where(sign => Signs.Contains(sign)));
    }

    [GeneratedRegex(@"\b\w{4}-\w{4}-\w{4}\b")]
    private static partial Regex Written();

    private static char Narrow(char sign) => sign is >= '！' and <= '～' ? (char)(sign - '！' + '!') : sign;

    private static char Likeness(char sign) =>
        sign switch
        {
            'O' => '0',
            'I' or 'L' => '1',
            'U' => 'V',
            _ => sign,
        };

    private static string Write(string signs) =>
        string.Join('-', signs.Chunk(Group).Select(group => new string(group)));
}
