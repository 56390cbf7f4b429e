namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>A text in a rectangle. Its layout is cached until the text or its style changes.</summary>
public sealed class Text : Graphic, IBoxContent
{
    private string _content = "";
    private TextStyle _style = new(28);
    private bool _wraps = true,
        _isRich;
    private TextAlign _align = TextAlign.Center;
    private VerticalAlign _vertical = VerticalAlign.Middle;
    private float _outline;
    private Colour _outlineColour = Colour.Black;
    private TextBlock? _block;

    [Saved]
    public string Content
    {
        get => _content;
        set => ChangeLetters(ref _content, value ?? "");
    }

    [Saved]
    public float FontSize
    {
        get => _style.Size;
        set => ChangeLetters(ref _style, _style with { Size = value });
    }

    [Saved]
    public bool Bold
    {
        get => _style.Bold;
        set => ChangeLetters(ref _style, _style with { Bold = value });
    }

    [Saved]
    public bool Underline
    {
        get => _style.Underline;
        set => ChangeLetters(ref _style, _style with { Underline = value });
    }

    /// <summary>Height of a line in letter heights.</summary>
    [Saved]
    public float LineHeight
    {
        get => _style.LineHeight;
        set => ChangeLetters(ref _style, _style with { LineHeight = value });
    }

    [Saved]
    public float Spacing
    {
        get => _style.Spacing;
        set => ChangeLetters(ref _style, _style with { Spacing = value });
    }

    /// <summary>Reads the inline tags <c>b i u size color</c>.</summary>
    [Saved]
    public bool IsRich
    {
        get => _isRich;
        set => ChangeLetters(ref _isRich, value);
    }

    [Saved]
    public bool Wraps
    {
        get => _wraps;
        set => Change(ref _wraps, value);
    }

    [Saved]
    public TextAlign Align
    {
        get => _align;
        set => Change(ref _align, value);
    }

    [Saved]
    public VerticalAlign VerticalAlign
    {
        get => _vertical;
        set => Change(ref _vertical, value);
    }

    /// <summary>The width of the outline, which makes names readable over any ground.</summary>
    [Saved]
    public float Outline
    {
        get => _outline;
        set => Change(ref _outline, value);
    }

    [Saved]
    public Colour OutlineColour
    {
        get => _outlineColour;
        set => Change(ref _outlineColour, value);
    }

    private TextBlock Block => _block ??= new(_content, _style, _isRich);

    /// <summary>The width on one line, as far as the text has no line ends of its own.</summary>
    public float PreferredWidth => Block.NaturalWidth;

    /// <summary>The lines and the places of their letters, from the top left of the text.</summary>
    public TextLines Measure() => Lines(ContentBox(Rect.Size).Width);

    /// <summary>The text as it is read, without its inline tags.</summary>
    public string PlainText => Block.Text;

    /// <summary>What each line covers, from the rectangle's top left corner.</summary>
    public IEnumerable<SKRect> LineBoxes() => Measure().BoxesIn(ContentBox(Rect.Size), _align, _vertical);

    (float Smallest, float Natural) IBoxContent.MeasureWidths() =>
        (_wraps ? Block.SmallestWidth : Block.NaturalWidth, Block.NaturalWidth);

    float IBoxContent.MeasureHeight(float width) => Lines(width).Size.Y;

    void IBoxContent.TakeStyle(Documents.ComputedStyle style)
    {
        // Bypasses the properties: they would invalidate the layout that is measuring this text.
        if (Change(ref _style, style.Text with { Underline = _style.Underline }))
            _block = null;
        Wraps = style.WhiteSpace == Documents.WhiteSpace.Normal;
        Align = style.TextAlign;
        VerticalAlign = style.VerticalAlign;
        Outline = style.TextOutlineWidth;
        OutlineColour = style.TextOutlineColor;
    }

    private TextLines Lines(float width) => Block.Wrap(_wraps ? width : float.PositiveInfinity);

    private void ChangeLetters<T>(ref T value, T next)
    {
        if (!Change(ref value, next))
            return;
        _block = null;
        SceneObject?.Get<StyledBox>()?.MeasureAgain();
    }

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        if (_content == "")
            return;
        var box = ContentBox(size);
        var lines = Lines(box.Width);
        painter.Text(
            place,
            crisp,
            lines,
            new(box.Left, box.Top + lines.Drop(box.Height, _vertical)),
            box.Width,
            _align,
            Shown,
            _outline,
            _outlineColour
        );
    }

    protected internal override SKRect Reach(Vector2 size)
    {
        var box = ContentBox(size);
        var lines = Lines(box.Width);
        var top = box.Top + lines.Drop(box.Height, _vertical);
        var indent = box.Left + TextLines.Indent(new() { Width = lines.Size.X }, box.Width, _align);
        var reach = new SKRect(indent, top, indent + lines.Size.X, top + lines.Size.Y);
        reach.Inflate(_outline + 2, _outline + 2);
        return reach;
    }
}
