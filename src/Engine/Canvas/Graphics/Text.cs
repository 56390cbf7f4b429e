namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>Letters in a rectangle, with answers about their measures: only what is written here is measured again when it changes.</summary>
public sealed class Text : Graphic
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

    /// <summary>Width of a line around every letter: makes names readable over any ground.</summary>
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

    /// <summary>The height in the rectangle's present width.</summary>
    public float PreferredHeight => Measure().Size.Y;

    /// <summary>The lines and the places of their letters, from the top left of the text.</summary>
    public TextLines Measure() => Lines(Rect.Width);

    /// <summary>The width that another text would have here.</summary>
    public float WidthOf(string text) => new TextBlock(text, _style, _isRich).NaturalWidth;

    private TextLines Lines(float width) => Block.Wrap(_wraps ? width : float.PositiveInfinity);

    private void ChangeLetters<T>(ref T value, T next)
    {
        if (Change(ref value, next))
            _block = null;
    }

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        if (_content == "")
            return;
        var lines = Lines(size.X);
        painter.Text(
            place,
            crisp,
            lines,
            new(0, lines.Drop(size.Y, _vertical)),
            size.X,
            _align,
            Shown,
            _outline,
            _outlineColour
        );
    }

    protected internal override SKRect Reach(Vector2 size)
    {
        var lines = Lines(size.X);
        var top = lines.Drop(size.Y, _vertical);
        var indent = TextLines.Indent(new() { Width = lines.Size.X }, size.X, _align);
        var reach = new SKRect(indent, top, indent + lines.Size.X, top + lines.Size.Y);
        reach.Inflate(_outline + 2, _outline + 2);
        return reach;
    }
}
