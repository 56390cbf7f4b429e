namespace Hexmarch.Engine.Painting;

using System.Globalization;
using System.Text;

/// <summary>
/// A shaped text. It is made once for a text and its style, wraps to any width, and answers where each letter stands;
/// the two widths a layout asks for first are known at once.
/// </summary>
public sealed class TextBlock
{
    private readonly Letter[] _letters;
    private readonly TextSpan[] _spans;
    private TextLines? _last;

    private struct Letter
    {
        public Glyph Glyph;
        public float Width;
        public int Span;
        public int Index;

        /// <summary>A line may end before this letter.</summary>
        public bool MayBreak;
        public bool IsSpace;
        public bool IsNewLine;

        /// <summary>An accent that is a character of its own. It is drawn over the letter before it, and takes no room.</summary>
        public bool IsAccent;
    }

    /// <param name="tagged">whether the text carries inline tags</param>
    public TextBlock(string text, TextStyle style, bool tagged = false)
    {
        var spans = new List<(int End, TextSpan Span)> { (text.Length, new(style)) };
        if (tagged && text.Contains('<'))
            (text, spans) = InlineTags.Read(text, style);
        Text = text;
        _spans = [.. spans.Select(span => span.Span)];
        _letters = Measure(text, spans);
        (NaturalWidth, SmallestWidth) = Widths();
    }

    /// <summary>The text without its tags: positions count in it.</summary>
    public string Text { get; }

    /// <summary>The width of the longest line when nothing is wrapped.</summary>
    public float NaturalWidth { get; }

    /// <summary>The width of the longest unbreakable run.</summary>
    public float SmallestWidth { get; }

    internal ReadOnlySpan<TextSpan> Spans => _spans;

    internal (Glyph Glyph, float Width, int Span, int Index) LetterAt(int letter)
    {
        ref var found = ref _letters[letter];
        return (found.Glyph, found.Width, found.Span, found.Index);
    }

    internal bool IsAccent(int letter) => _letters[letter].IsAccent;

    internal int LetterCount => _letters.Length;

    private static Letter[] Measure(string text, List<(int End, TextSpan Span)> spans)
    {
        var letters = new List<Letter>(text.Length);
        int index = 0;
        int span = 0;
        int before = ' ';
        // An emoji may consist of many characters. One mark stands for them all.
        int endOfUnknown = 0;
        foreach (var rune in text.EnumerateRunes())
        {
            while (span < spans.Count - 1 && index >= spans[span].End)
                span++;
            var style = spans[span].Span.Style;
            var letter = new Letter
            {
                Span = span,
                Index = index,
                IsNewLine = rune.Value == '\n',
                IsSpace = Rune.IsWhiteSpace(rune),
                IsAccent = IsCombining(rune),
            };
            letter.MayBreak = letters.Count > 0 && !letter.IsAccent && LineBreaks.Between(before, rune.Value);
            if (index >= endOfUnknown && IsDrawn(rune))
            {
                var glyph = Fonts.Find(letter.IsSpace && rune.Value != '\u3000' ? ' ' : rune.Value, style.Bold);
                if (glyph is null && !letter.IsAccent)
                {
                    glyph = Fonts.Unknown;
                    endOfUnknown = index + StringInfo.GetNextTextElementLength(text.AsSpan(index));
                }
                letter.Glyph = glyph.GetValueOrDefault();
                letter.Width = letter.IsAccent ? 0 : letter.Glyph.Width * style.Size + style.Spacing;
            }
            // The accent takes the place of the dot.
            if (before == 'i' && rune.Value is >= 0x300 and <= 0x314 && Fonts.Find('ı', style.Bold) is { } dotless)
                letters[^1] = letters[^1] with { Glyph = dotless };
            letters.Add(letter);
            index += rune.Utf16SequenceLength;
            before = rune.Value;
        }
        return [.. letters];
    }

    /// <summary>Line ends, control characters and zero-width characters take no room.</summary>
    private static bool IsDrawn(Rune rune) =>
        !Rune.IsControl(rune) && Rune.GetUnicodeCategory(rune) != UnicodeCategory.Format;

    private static bool IsCombining(Rune rune) =>
        Rune.GetUnicodeCategory(rune) is UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark;

    private (float Natural, float Smallest) Widths()
    {
        float natural = 0;
        float smallest = 0;
        float line = 0;
        float piece = 0;
        foreach (ref var letter in _letters.AsSpan())
        {
            if (letter.IsNewLine)
                line = 0;
            if (letter.IsNewLine || letter.IsSpace || letter.MayBreak)
                piece = 0;
            line += letter.Width;
            if (!letter.IsSpace)
                piece += letter.Width;
            natural = Math.Max(natural, line);
            smallest = Math.Max(smallest, piece);
        }
        return (natural, smallest);
    }

    /// <summary>Breaks the text into lines of at most this width. A longer word is split.</summary>
    public TextLines Wrap(float width = float.PositiveInfinity)
    {
        // A text that fits on its lines looks the same at every width that holds it.
        if (width >= NaturalWidth)
            width = float.PositiveInfinity;
        if (_last?.WrappedAt == width)
            return _last;

        const float slack = 0.01f; // a label is often laid out exactly as wide as its text
        var lines = new List<TextLine>();
        int start = 0;
        int mayBreakAt = 0;
        float used = 0;
        float top = 0;
        for (var i = 0; i < _letters.Length; i++)
        {
            ref var letter = ref _letters[i];
            if (letter.IsNewLine)
            {
                End(i);
                start = i + 1;
                used = 0;
                continue;
            }
            if (letter.MayBreak && i > start)
                mayBreakAt = i;
            if (used + letter.Width > width + slack && !letter.IsSpace && i > start)
            {
                var next = mayBreakAt > start ? mayBreakAt : i;
                End(next);
                start = i = next;
                used = 0;
            }
            used += _letters[i].Width;
        }
        End(_letters.Length);
        return _last = new(this, lines, width, top);

        void End(int end)
        {
            var line = MakeLine(start, end, top);
            lines.Add(line);
            top += line.Height;
        }
    }

    private TextLine MakeLine(int start, int end, float top)
    {
        float width = 0;
        float visible = 0;
        float above = 0;
        float below = 0;
        for (var i = start; i < end; i++)
        {
            width += _letters[i].Width;
            if (!_letters[i].IsSpace)
                visible = width;
            Reach(_letters[i].Span);
        }
        if (start == end)
            Reach(start < _letters.Length ? _letters[start].Span : _spans.Length - 1);
        return new(start, end, visible, top, above, below);

        void Reach(int span)
        {
            above = Math.Max(above, _spans[span].Style.Above);
            below = Math.Max(below, _spans[span].Style.Below);
        }
    }
}
