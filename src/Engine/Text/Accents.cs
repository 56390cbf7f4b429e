namespace Hexmarch.Engine.Painting;

using SkiaSharp;

/// <summary>
/// Places accents that are characters of their own, as some keyboards and systems write them. Without ICU, <see cref="string.Normalize()"/>
/// does not join them with their letters. Their glyphs fit small letters: over a capital or another accent they are raised.
/// </summary>
internal static class Accents
{
    /// <summary>Heights relative to the font size; y points down.</summary>
    private const float TopOfSmallLetters = -0.54f,
        BottomOfSmallLetters = 0.05f;

    /// <summary>How far an accent's glyph stands from the right end of its letter.</summary>
    public static SKPoint Place(TextBlock text, int accent, float fontSize)
    {
        var first = accent;
        while (first > 0 && text.IsAccent(first))
            first--;
        var letter = text.LetterAt(first);
        if (letter.Glyph.Face is null)
            return default;
        SKPoint place = default;
        var covered = letter.Glyph.Face.BoundsOf(letter.Glyph.Id);
        for (var i = first + 1; i <= accent; i++)
        {
            var glyph = text.LetterAt(i).Glyph;
            if (glyph.Face is null)
                continue;
            var bounds = glyph.Face.BoundsOf(glyph.Id);
            place = new(covered.MidX - bounds.MidX, Height(bounds, covered));
            bounds.Offset(place);
            covered.Union(bounds);
        }
        return new(place.X * fontSize - letter.Width, place.Y * fontSize);
    }

    private static float Height(SKRect accent, SKRect covered)
    {
        if (accent.Bottom < TopOfSmallLetters)
            return Math.Min(0, covered.Top - TopOfSmallLetters);
        if (accent.Top > -BottomOfSmallLetters)
            return Math.Max(0, covered.Bottom - BottomOfSmallLetters);
        // A stroke through the letter.
        return 0;
    }
}
