namespace Hexmarch.Engine.Painting;

using System.Numerics;
using SkiaSharp;

/// <summary>A line: its range of characters, its visible width, its ascent and its descent.</summary>
public readonly record struct TextLine(int Start, int End, float Width, float Top, float Above, float Below)
{
    public float Height => Above + Below;
    public float Baseline => Top + Above;
}

/// <summary>
/// A text broken into lines, with the place of every letter. Positions run from the block's top left corner.
/// </summary>
public sealed class TextLines
{
    private readonly TextBlock _block;
    private Run[]? _runs;

    internal TextLines(TextBlock block, List<TextLine> lines, float wrappedAt, float height)
    {
        _block = block;
        Lines = lines;
        WrappedAt = wrappedAt;
        Size = new(lines.Max(line => line.Width), height);
    }

    public IReadOnlyList<TextLine> Lines { get; }
    public Vector2 Size { get; }
    internal float WrappedAt { get; }

    /// <summary>
    /// A glyph run: characters of one style on one line, ready to be drawn. Trailing spaces have no width.
    /// </summary>
    internal readonly record struct Run(SKTextBlob Letters, int Line, float X, float Width, TextSpan Span);

    /// <summary>Made when the text is first painted; a text that is only measured never needs them.</summary>
    internal ReadOnlySpan<Run> Runs => _runs ??= MakeRuns();

    /// <summary>How far a line is moved to stand left, centred or right in a box of this width.</summary>
    public static float Indent(TextLine line, float boxWidth, TextAlign align) =>
        align switch
        {
            TextAlign.Center => (boxWidth - line.Width) / 2,
            TextAlign.Right => boxWidth - line.Width,
            _ => 0,
        };

    /// <summary>
    /// How far the text is moved to stand at the top, in the middle or at the bottom of a box of this height.
    /// </summary>
    public float Drop(float boxHeight, VerticalAlign align) =>
        (boxHeight - Size.Y)
        * align switch
        {
            VerticalAlign.Middle => 0.5f,
            VerticalAlign.Bottom => 1,
            _ => 0,
        };

    /// <summary>What each line covers when the text stands in this box.</summary>
    public IEnumerable<SKRect> BoxesIn(SKRect box, TextAlign align, VerticalAlign vertical)
    {
        var top = box.Top + Drop(box.Height, vertical);
        return Lines.Select(line =>
            SKRect.Create(box.Left + Indent(line, box.Width, align), top + line.Top, line.Width, line.Height)
        );
    }

    /// <summary>The box of the character at an index of the text, at the line's full height.</summary>
    public SKRect BoxOf(int index)
    {
        var line = LineOf(index);
        var x = 0f;
        for (var i = line.Start; i < line.End; i++)
        {
            var letter = _block.LetterAt(i);
            if (letter.Index >= index)
                return SKRect.Create(x, line.Top, letter.Width, line.Height);
            x += letter.Width;
        }
        return SKRect.Create(x, line.Top, 0, line.Height);
    }

    /// <summary>The caret index for a clicked point.</summary>
    public int IndexAt(Vector2 point)
    {
        var line = Lines.FirstOrDefault(line => point.Y < line.Top + line.Height, Lines[^1]);
        var x = 0f;
        for (var i = line.Start; i < line.End; i++)
        {
            var letter = _block.LetterAt(i);
            if (letter.Width > 0 && point.X < x + letter.Width / 2)
                return letter.Index;
            x += letter.Width;
        }
        return IndexOfLetter(line.End);
    }

    /// <summary>The link under a point, none beside links.</summary>
    public string? LinkAt(Vector2 point, float boxWidth = 0, TextAlign align = TextAlign.Left)
    {
        foreach (var line in Lines)
        {
            if (point.Y < line.Top || point.Y >= line.Top + line.Height)
                continue;
            var x = Indent(line, boxWidth, align);
            for (var i = line.Start; i < line.End; i++)
            {
                var letter = _block.LetterAt(i);
                if (point.X >= x && point.X < x + letter.Width)
                    return _block.Spans[letter.Span].Link;
                x += letter.Width;
            }
        }
        return null;
    }

    private TextLine LineOf(int index) => Lines.FirstOrDefault(line => index < IndexOfLetter(line.End), Lines[^1]);

    private int IndexOfLetter(int letter) =>
        letter < _block.LetterCount ? _block.LetterAt(letter).Index : _block.Text.Length;

    private Run[] MakeRuns()
    {
        var runs = new List<Run>();
        for (var number = 0; number < Lines.Count; number++)
        {
            var line = Lines[number];
            var x = 0f;
            for (var i = line.Start; i < line.End; )
            {
                var end = i + 1;
                while (end < line.End && SameLook(i, end))
                    end++;
                var width = 0f;
                for (var k = i; k < end; k++)
                    width += _block.LetterAt(k).Width;
                if (MakeLetters(i, end) is { } letters)
                {
                    runs.Add(
                        new(
                            letters,
                            number,
                            x,
                            Math.Clamp(line.Width - x, 0, width),
                            _block.Spans[_block.LetterAt(i).Span]
                        )
                    );
                }

                x += width;
                i = end;
            }
        }
        return [.. runs];
    }

    private bool SameLook(int a, int b) =>
        _block.LetterAt(a).Span == _block.LetterAt(b).Span
        && _block.LetterAt(a).Glyph.Face == _block.LetterAt(b).Glyph.Face;

    private SKTextBlob? MakeLetters(int start, int end)
    {
        var first = _block.LetterAt(start);
        if (first.Glyph.Face is not { } face)
            return null;
        var style = _block.Spans[first.Span].Style;
        var glyphs = new ushort[end - start];
        var places = new SKPoint[end - start];
        var x = 0f;
        for (int i = start, k = 0; i < end; i++, k++)
        {
            var letter = _block.LetterAt(i);
            glyphs[k] = letter.Glyph.Id;
            places[k].X = x;
            if (_block.IsAccent(i))
                places[k] += Accents.Place(_block, i, style.Size);
            x += letter.Width;
        }
        using var font = face.NewFont(style.Size, thicken: style.Bold && !face.IsBold, style.Italic);
        using var builder = new SKTextBlobBuilder();
        builder.AddPositionedRun(glyphs, font, places);
        return builder.Build();
    }
}
