namespace Hexmarch.Content;

/// <summary>Parsers of a cell's text.</summary>
public static class Cell
{
    public static int Number(string text) =>
        int.TryParse(text, out var number) ? number : throw new ContentException($"\"{text}\" is no whole number");

    public static int Number(string text, int min, int max) =>
        Number(text) is var number && number >= min && number <= max
            ? number
            : throw new ContentException($"{text} is not between {min} and {max}");

    public static float Fraction(string text) =>
        float.TryParse(text, out var number) ? number : throw new ContentException($"\"{text}\" is no number");

    public static bool Flag(string text) =>
        text switch
        {
            "yes" or "x" => true,
            "no" or "" => false,
            _ => throw new ContentException($"\"{text}\" is neither yes nor no"),
        };

    /// <summary>The index of a named value in the list.</summary>
    public static int Choice(string text, IReadOnlyList<string> names)
    {
        for (var i = 0; i < names.Count; i++)
        {
            if (names[i] == text)
                return i;
        }

        throw new ContentException(
            $"\"{text}\" is none of {string.Join(", ", names.Where(name => name.Length > 0))}{Spelling.Hint(text, names)}"
        );
    }

    /// <summary>Pieces between commas, or another separator; none of an empty cell.</summary>
    public static string[] List(string text, char separator = ',') =>
        text.Split(separator, StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);

    public static string[] Words(string text) => List(text, ' ');
}
