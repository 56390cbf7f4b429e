namespace Hexmarch.Tests;

using System.Globalization;

/// <summary>
/// The settings of one battle as words: "door=Room map=403 teams=1122 seed=7". A failure prints them, and they repeat it. What is left
/// out is as the game has it.
/// </summary>
public sealed record Settings(IReadOnlyList<KeyValuePair<string, string>> Words)
{
    public static Settings Parse(string text) =>
        new([
            .. text.Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(word => word.Split('=', 2))
                .Select(word => KeyValuePair.Create(word[0], word[1])),
        ]);

    public string? this[string key] => Words.FirstOrDefault(word => word.Key == key).Value;

    public bool Has(string key) => this[key] is not null;

    public int Number(string key, int usual = 0) =>
        this[key] is { } text ? int.Parse(text, CultureInfo.InvariantCulture) : usual;

    public bool Flag(string key) => this[key] == "yes";

    public Settings Without(string key) => new([.. Words.Where(word => word.Key != key)]);

    public override string ToString() => string.Join(' ', Words.Select(word => $"{word.Key}={word.Value}"));
}
