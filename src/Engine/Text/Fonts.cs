namespace Hexmarch.Engine.Painting;

/// <summary>
/// The game's two font weights. A character that one lacks is taken from the other, and what both lack from the fonts for
/// the names of players: European letters with all their signs, and Korean.
/// </summary>
public static class Fonts
{
    public static readonly FontFace Medium = new("NotoSansSC-Medium.ttf", bold: false);
    public static readonly FontFace Bold = new("NotoSansSC-Bold.ttf", bold: true);

    /// <summary>
    /// Ascent and descent for a line height of one em: Chinese characters fill exactly this square, and capitals are
    /// centred in it.
    /// </summary>
    public const float Above = 0.88f,
        Below = 0.12f;

    // Opened with the first name that needs them, so the start does not wait for them.
    private static readonly Lazy<FontFace> EuropeanMedium = new(() => new("NotoSans-Medium.ttf", bold: false));
    private static readonly Lazy<FontFace> EuropeanBold = new(() => new("NotoSans-Bold.ttf", bold: true));
    private static readonly Lazy<FontFace> Korean = new(() => new("NotoSansKR-Medium.otf", bold: false));

    /// <summary>Stands for a character that no face has, such as an emoji.</summary>
    public static Glyph Unknown { get; } = Medium.Find('•')!.Value;

    /// <summary>The glyph for a character, from the wanted weight if it has one; null if no face has it.</summary>
    public static Glyph? Find(int character, bool bold)
    {
        var (first, second) = bold ? (Bold, Medium) : (Medium, Bold);
        return first.Find(character)
            ?? second.Find(character)
            ?? (bold ? EuropeanBold : EuropeanMedium).Value.Find(character)
            ?? Korean.Value.Find(character);
    }
}
