namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Documents;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// Gives its object the looks and the layout of a document's element: the same style sheets, flex rules and painter.
/// Boxes on child objects are its flex items. A <see cref="Text"/>, <see cref="Image"/> or <see cref="InputField"/> on the
/// same object is its content. A box whose parent is none fills its own rectangle.
/// </summary>
public sealed partial class StyledBox : Graphic, IPointerEnter, IPointerLeave
{
    private BoxElement? _element;

    /// <summary>Its initial style classes, separated by spaces.</summary>
    public string Classes = "";

    /// <summary>Declarations of its own, which win over the sheets.</summary>
    public StyleText? Style;

    /// <summary>Sheets for this box and all inside it, beside the sheet "widgets".</summary>
    public List<StyleSheet> Sheets = [];

    /// <summary>It takes the size of its content, but code places it: a tip at the pointer, a plate over a building.</summary>
    public bool IsFloating;

    public StyledBox() => TakesPointer = TakesPointer.WherePictureShows;

    /// <summary>The element that stands for this box in styles and layout. Code sets inline styles on it.</summary>
    public Element Element => _element ??= MakeElement();

    /// <summary>While it is false, this box and all inside it look <c>:disabled</c> and their controls do nothing.</summary>
    public bool IsUsable
    {
        get => Element.IsEnabled;
        set => Element.IsEnabled = value;
    }

    internal ComputedStyle Computed => Element.Computed;

    public bool HasClass(string name) => Element.HasClass(name);

    public void SetClass(string name, bool on) => Element.SetClass(name, on);

    /// <summary>Takes the box out of the flex layout: it keeps this size, and code places it.</summary>
    public void Float(Vector2 size)
    {
        IsFloating = true;
        Element.Style.Position = Position.Absolute;
        Element.Style.Width = size.X;
        Element.Style.Height = size.Y;
    }

    /// <summary>Offsets the box by fractions of its own size, to the right and up.</summary>
    public void Shift(Vector2 parts) =>
        Element.Style.Translate = (Length.Percent(parts.X * 100), Length.Percent(parts.Y * -100));

    public void OnPointerEnter(PointerInfo pointer) => Element.SetState(ElementState.Hover, true);

    public void OnPointerLeave(PointerInfo pointer) => Element.SetState(ElementState.Hover, false);

    protected override void WhenShown()
    {
        base.WhenShown();
        Rect.Box = this;
    }

    protected override void WhenHidden()
    {
        base.WhenHidden();
        Rect.Box = null;
    }

    protected internal override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        // An image paints the box itself, with its picture, colour and fill.
        if (SceneObject.Get<Image>() is not { IsShown: true })
            painter.Box(place, crisp, size, Computed.Box);
    }

    protected internal override SKRect Reach(Vector2 size)
    {
        var reach = base.Reach(size);
        if (Computed.Shadow is not { } shadow)
            return reach;
        var cast = SKRect.Create(shadow.X, shadow.Y, size.X, size.Y);
        cast.Inflate(shadow.Blur * 1.5f, shadow.Blur * 1.5f);
        return SKRect.Union(reach, cast);
    }

    /// <summary>A box that only arranges others lets presses through; one with a background or a listener takes them.</summary>
    protected internal override bool IsOpaqueAt(Vector2 part)
    {
        var look = Computed.Box;
        if (look.Fill.A >= 0.1f || look.Gradient is not null)
            return true;
        foreach (var component in SceneObject.Components)
        {
            if (component != this && component is IPointerDown or IPointerClick or IPointerEnter or IDrag or IWheel)
                return true;
        }

        return false;
    }

    /// <summary>Invalidates the layout after the content's size has changed.</summary>
    internal void MeasureAgain() => _element?.MarkLayout();

    /// <summary>A white graphic takes the colour of the styles; any other colour was given to it on purpose.</summary>
    internal Colour Tint(Colour own) =>
        own is { R: >= 1, G: >= 1, B: >= 1 } ? Computed.Color.WithAlpha(Computed.Color.A * own.A) : own;

    private BoxElement MakeElement()
    {
        var element = new BoxElement(this) { Class = Classes };
        Style?.ApplyTo(element.Style);
        if (IsFloating)
            element.Style.Position = Position.Absolute;
        foreach (var sheet in Sheets)
            element.AddStyleSheet(sheet);
        return element;
    }
}
