namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// Dirty flags: what must be recomputed before the next frame is painted. The flags that end in "Inside" mark the path
/// down to a dirty element.
/// </summary>
[Flags]
internal enum Stale : ushort
{
    None = 0,

    /// <summary>Other style rules may match.</summary>
    Rules = 1,

    /// <summary>The same, for everything inside.</summary>
    RulesInside = 2,

    /// <summary>The same rules match, but an inherited or inline value changed.</summary>
    Style = 4,
    StyleInside = 8,
    Layout = 16,

    /// <summary>Its transform or an ancestor's has changed.</summary>
    Place = 32,

    /// <summary>It needs a repaint.</summary>
    Paint = 64,
    PaintInside = 128,

    /// <summary>It fades, and looks the same otherwise.</summary>
    Opacity = 256,
}

public partial class Element
{
    internal Stale Stale = Stale.Rules | Stale.Layout | Stale.Place;
    internal LayoutCache Layout;

    /// <summary>From the element's own coordinates to those of the panel.</summary>
    internal Matrix3x2 Matrix = Matrix3x2.Identity;

    /// <summary>No style rotates or scales it, so its edges snap to whole pixels.</summary>
    internal bool IsCrisp = true;

    /// <summary>The bounds of the element and its descendants on the panel; empty when nothing is visible.</summary>
    internal SKRect Reach;

    /// <summary>The bounds of the element alone.</summary>
    internal SKRect OwnReach;

    /// <summary>The opacity at the last painting; null when the element has moved since.</summary>
    internal float? PaintedOpacity;

    /// <summary>The place in the parent and the size, in panel units, as the last layout left them.</summary>
    public float X => Layout.X;
    public float Y => Layout.Y;
    public Vector2 Size => new(Layout.Width, Layout.Height);
    public float Width => Layout.Width;
    public float Height => Layout.Height;

    /// <summary>The box that the element covers on the panel, with all that moves or scales it.</summary>
    public SKRect WorldRect => Skia.Covered(Matrix, new(0, 0, Width, Height));

    public Vector2 ToLocal(Vector2 onPanel) =>
        Matrix3x2.Invert(Matrix, out var back) ? Vector2.Transform(onPanel, back) : default;

    public Vector2 ToPanel(Vector2 local) => Vector2.Transform(local, Matrix);

    /// <summary>
    /// An opaque texture that changes in every frame, in place of the element's box. It is drawn under the document's
    /// cached layer and shows through a hole in it, so nothing above it is repainted. It can neither fade nor rotate.
    /// </summary>
    public Texture? Backdrop
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Repaint();
        }
    }

    internal bool ShowsBackdrop => Backdrop is not null && Computed.Visibility == Visibility.Visible;

    /// <summary>Marks the element for repainting, for example when its texture's content has changed.</summary>
    public void Repaint()
    {
        if ((Stale & Stale.Paint) != 0)
            return;
        Stale |= Stale.Paint;
        MarkAbove(Stale.PaintInside);
    }

    internal void MarkStyle(Stale what)
    {
        Stale |= what;
        MarkAbove(Stale.StyleInside);
    }

    /// <summary>The size may change, so the layout of all ancestors is invalid.</summary>
    protected internal void MarkLayout()
    {
        for (var element = this; element is not null; element = element.Parent)
        {
            if ((element.Stale & Stale.Layout) != 0 && element != this)
                return;
            element.Stale |= Stale.Layout;
            element.Layout.Forget();
        }
    }

    internal void MarkPlace()
    {
        Stale |= Stale.Place;
        MarkAbove(Stale.PaintInside);
    }

    internal void MarkOpacity()
    {
        Stale |= Stale.Opacity;
        MarkAbove(Stale.PaintInside);
    }

    private void MarkAbove(Stale flag)
    {
        for (var above = Parent; above is not null && (above.Stale & flag) == 0; above = above.Parent)
            above.Stale |= flag;
    }

    /// <summary>Whether the element has content that is no child, such as text.</summary>
    protected internal virtual bool HasContent => false;

    /// <summary>The narrowest and the natural width of the content.</summary>
    protected internal virtual (float Smallest, float Natural) MeasureWidths() => default;

    protected internal virtual float MeasureHeight(float width) => 0;

    /// <summary>The font or its size changed.</summary>
    protected internal virtual void WhenTextStyleChanged() { }

    /// <summary>Paints the content into the box inside border and padding.</summary>
    protected internal virtual void PaintContent(Painter painter, SKRect box, in Matrix3x2 place) { }

    /// <summary>What the content covers; more than the box when text sticks out.</summary>
    protected internal virtual SKRect ContentReach(SKRect box) => box;

    /// <summary>The box inside border and padding.</summary>
    public SKRect ContentBox
    {
        get
        {
            var edge = FlexLayout.Edge(this);
            return new(
                edge.Left,
                edge.Top,
                Math.Max(edge.Left, Width - edge.Right),
                Math.Max(edge.Top, Height - edge.Bottom)
            );
        }
    }
}
