namespace Hexmarch.Engine.Painting;

/// <summary>The game's two font weights. A character that one lacks is taken from the other.</summary>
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

    /// <summary>The glyph for a character that no face has: an empty box.</summary>
    private static readonly Glyph Unknown = Medium.Find('□')!.Value;

    /// <summary>The glyph for a character, from the wanted weight if it has one.</summary>
    public static Glyph Find(int character, bool bold)
    {
        var (first, second) = bold ? (Bold, Medium) : (Medium, Bold);
        return first.Find(character) ?? second.Find(character) ?? Unknown;
    }
}
