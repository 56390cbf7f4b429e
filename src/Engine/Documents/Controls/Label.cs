/*
 * Shows a text as an element and answers measuring, painting and link clicks from the same wrapped
 * lines. The text, its computed style and the rich setting go into a block that is built when
 * first needed and wrapped to the width at hand. Whatever changes one of these must pass through
 * WhenTextStyleChanged, which discards the block and asks for a new layout. A binding feeds the
 * view model's value in through Text, so it takes the same path.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// A text. Its inline tags (<c>b i u size color link</c>) are read unless <see cref="IsRich"/> is off; a click on a
/// link raises <see cref="LinkClicked"/>.
/// </summary>
public class Label : Element, IBindable
{
    private TextBlock? _block;
    private string _text = "";
    private bool _isRich = true;

    public Label()
        : this("") { }

    public Label(string text)
    {
        // Writes the field, so that an overriding Text setter does not run during construction; no
        // block exists yet that would have to be discarded.
        _text = text;
        On<Click>(ClickLink);
    }

    public virtual string Text
    {
        get => _text;
        set
        {
            if (_text == value)
                return;
            _text = value;
            WhenTextStyleChanged();
        }
    }

    public bool IsRich
    {
        get => _isRich;
        set
        {
            _isRich = value;
            WhenTextStyleChanged();
        }
    }

    /// <summary>Path of the view model's text that is shown.</summary>
    public string BindingTextPath { get; set; } = "";
    private Bound<string>? _boundText;

    /// <summary>
    /// Follow calls back at once, so the label shows the bound value straight away, with null as an
    /// empty text. Without a path it does nothing and the present text stays.
    /// </summary>
    public virtual void SetBindingContext(object context, ObjectProvider objectProvider) =>
        _boundText = objectProvider.Follow<string>(context, BindingTextPath, text => Text = text ?? "");

    public virtual void ResetBindingContext(ObjectProvider objectProvider) => objectProvider.Return(ref _boundText);

    protected internal override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        Text = attributes.Text("text", Text);
        IsRich = attributes.Value("rich", IsRich);
        BindingTextPath = attributes.Text("binding-text-path");
    }

    /// <summary>The text as it is read, without its inline tags.</summary>
    public string PlainText => Block.Text;

    /// <summary>What each line covers, from the element's top left corner.</summary>
    public IEnumerable<SKRect> LineBoxes() =>
        Lines(ContentBox.Width).BoxesIn(ContentBox, Computed.TextAlign, Computed.VerticalAlign);

    private TextBlock Block => _block ??= new(_text, Computed.Text, _isRich);

    /// <summary>The text as it stands in this width.</summary>
    private TextLines Lines(float width) =>
        Block.Wrap(Computed.WhiteSpace == WhiteSpace.NoWrap ? float.PositiveInfinity : width);

    protected internal override bool HasContent => true;

    /// <summary>
    /// A text that may not wrap cannot get narrower than its natural width, so both numbers are
    /// then the same.
    /// </summary>
    protected internal override (float Smallest, float Natural) MeasureWidths() =>
        (Computed.WhiteSpace == WhiteSpace.NoWrap ? Block.NaturalWidth : Block.SmallestWidth, Block.NaturalWidth);

    protected internal override float MeasureHeight(float width) => Lines(width).Size.Y;

    protected internal override void WhenTextStyleChanged()
    {
        _block = null;
        MarkLayout();
        MarkPlace();
    }

    protected internal override SKRect ContentReach(SKRect box)
    {
        var lines = Lines(box.Width);
        var at = At(lines, box);
        var sticksOut = Math.Max(0, lines.Size.X - box.Width);
        return new(at.X - sticksOut, at.Y, Math.Max(box.Right, at.X + lines.Size.X), at.Y + lines.Size.Y);
    }

    protected internal override void PaintContent(Painter painter, SKRect box, in Matrix3x2 place)
    {
        var lines = Lines(box.Width);
        painter.Text(
            place,
            IsCrisp,
            lines,
            At(lines, box),
            box.Width,
            Computed.TextAlign,
            Computed.Color,
            Computed.TextOutlineWidth,
            Computed.TextOutlineColor
        );
    }

    /// <summary>
    /// Gives only the vertical shift. The horizontal alignment is left to the calls that get the
    /// box's width and TextAlign, so adding it here would apply it twice.
    /// </summary>
    private Vector2 At(TextLines lines, SKRect box) =>
        new(box.Left, box.Top + lines.Drop(box.Height, Computed.VerticalAlign));

    private void ClickLink(Click click)
    {
        var lines = Lines(ContentBox.Width);
        // The point is taken relative to where the lines are drawn, with the same At as in
        // painting. Only a click that hits a link is stopped; any other goes on.
        var point = click.Local - At(lines, ContentBox);
        if (lines.LinkAt(point, ContentBox.Width, Computed.TextAlign) is not { } link)
            return;
        click.Stop();
        Send(new LinkClicked(link));
    }
}
