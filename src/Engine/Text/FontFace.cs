namespace Hexmarch.Engine.Painting;

using SkiaSharp;

/// <summary>
/// One weight of the game's font. Glyph advances are cached relative to the font size, so any text can be measured at
/// any size without asking the font again.
/// </summary>
public sealed class FontFace
{
    private readonly SKTypeface _typeface;
    private readonly Dictionary<int, Glyph> _glyphs = [];
    private readonly SKFont _measure;
    private const float MeasuredAt = 1000;

    /// <summary>Reads a font that is embedded in the engine.</summary>
    internal unsafe FontFace(string name, bool bold)
    {
        using var stream =
            (UnmanagedMemoryStream?)typeof(FontFace).Assembly.GetManifestResourceStream(name)
            ?? throw new FileNotFoundException($"the font {name} is missing: see content/fonts");
        // Without a copy: the assembly stays mapped, and only the pages of the glyphs in use take memory.
        _typeface = SKTypeface.FromData(SKData.Create((nint)stream.PositionPointer, (int)stream.Length));
        _measure = NewFont(MeasuredAt, thicken: false, slant: false);
        IsBold = bold;
    }

    public bool IsBold { get; }

    /// <summary>The glyph for a character; null if this face lacks it.</summary>
    public Glyph? Find(int character)
    {
        if (!_glyphs.TryGetValue(character, out var glyph))
        {
            var id = _measure.GetGlyph(character);
            Span<float> width = stackalloc float[1];
            if (id != 0)
                _measure.GetGlyphWidths([id], width, []);
            _glyphs[character] = glyph = new(this, id, MathF.Round(width[0]) / MeasuredAt);
        }
        return glyph.Id == 0 ? null : glyph;
    }

    /// <summary>What a glyph covers, relative to the font size, from its place on the baseline; y points down.</summary>
    internal SKRect BoundsOf(ushort glyph)
    {
        Span<float> width = stackalloc float[1];
        Span<SKRect> bounds = stackalloc SKRect[1];
        _measure.GetGlyphWidths([glyph], width, bounds);
        var box = bounds[0];
        return new(box.Left / MeasuredAt, box.Top / MeasuredAt, box.Right / MeasuredAt, box.Bottom / MeasuredAt);
    }

    /// <summary>
    /// Subpixel positioning keeps a text's width at every scale; only horizontal strokes are hinted to whole rows,
    /// which keeps small Chinese characters clear.
    /// </summary>
    internal SKFont NewFont(float size, bool thicken, bool slant) =>
        new(_typeface, size)
        {
            Subpixel = true,
            LinearMetrics = true,
            Hinting = SKFontHinting.Slight,
            Edging = SKFontEdging.Antialias,
            Embolden = thicken,
            SkewX = slant ? -0.2f : 0,
        };
}

/// <summary>A glyph of a face; its width is relative to the font size.</summary>
public readonly record struct Glyph(FontFace Face, ushort Id, float Width);
