namespace Hexmarch;

using System.Text;

/// <summary>Names and titles of other players, which may be anything that a changed client sends.</summary>
public static class ForeignText
{
    public const int LongestName = 24;
    public const int LongestTitle = 60;

    /// <summary>One line of at most so many letters.</summary>
    public static string Clean(string text, int letters) =>
        string.Concat(text.EnumerateRunes().Where(letter => !Rune.IsControl(letter)).Take(letters)).Trim();
}
