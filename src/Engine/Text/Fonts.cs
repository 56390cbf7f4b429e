namespace Hexmarch.Engine.Painting;

/// <summary>The game's two font weights. A character that one lacks is taken from the other.</summary>
public static class Fonts
{
    public static readonly FontFace Medium = new("NotoSansSC-Medium.ttf", bold: false);
    public static readonly FontFace Bold = new("NotoSansSC-Bold.ttf", bold: true);

    /// <summary>
    /// How far a line reaches above and below the baseline, for a line as high as its letters: Chinese signs fill
    /// exactly this square, and capitals stand in its middle.
    /// </summary>
    public const float Above = 0.88f,
        Below = 0.12f;

    /// <summary>An empty box stands for what no face knows.</summary>
    private static readonly Glyph Unknown = Medium.Find('□')!.Value;

    /// <summary>The letter for a character, from the wanted weight if it has one.</summary>
    public static Glyph Find(int character, bool bold)
    {
        var (first, second) = bold ? (Bold, Medium) : (Medium, Bold);
        return first.Find(character) ?? second.Find(character) ?? Unknown;
    }
}
