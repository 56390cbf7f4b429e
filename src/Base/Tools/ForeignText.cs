namespace Hexmarch;

using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

/// <summary>Names and titles of other players, which may be anything that a changed client sends.</summary>
public static partial class ForeignText
{
    public const int LongestName = 24;

    /// <summary>Of a building, an area or an item on a map. The battle shows it on the ground, whole.</summary>
    public const int LongestPlaceName = 15;
    public const int LongestTitle = 60;
    public const int LongestDescription = 200;

    /// <summary>One line of at most so many letters, all of them visible: "Ada" and "Ada" with a zero-width space look alike.</summary>
    public static string Clean(string text, int letters) =>
        string.Concat(Unseen().Replace(text, "").EnumerateRunes().Where(IsVisible).Take(letters)).Trim();

    /// <summary>All lines of a text in one, with dots where letters are left out.</summary>
    public static string Shorten(string text, int letters)
    {
        text = Clean(text.ReplaceLineEndings(" "), text.Length);
        var line = Clean(text, letters);
        return line.Length < text.Length ? line + "…" : line;
    }

    /// <summary>
    /// Signs over letters that our fonts lack or leave empty, an empty Korean letter, and whatever is piled up on two accents.
    /// </summary>
    [GeneratedRegex(@"[\p{Mn}\p{Me}-[\u0300-\u034E\u0350-\u036F]]|\u3164|(?<=\p{Mn}{2})\p{Mn}")]
    private static partial Regex Unseen();

    private static bool IsVisible(Rune letter) =>
        !Rune.IsControl(letter) && Rune.GetUnicodeCategory(letter) != UnicodeCategory.Format;
}
