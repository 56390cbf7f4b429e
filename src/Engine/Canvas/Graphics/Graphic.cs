namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>Which presses a graphic takes.</summary>
public enum TakesPointer
{
    Always,
    Never,

    /// <summary>Only where its picture is at least a tenth opaque.</summary>
    WherePictureShows,
}

/// <summary>Something that is drawn into its object's rectangle.</summary>
public abstract class Graphic : CanvasPart
{
    private Colour _colour = Colour.White,
        _shade = Colour.White;

    [Saved]
    public Colour Colour
    {
        get => _colour;
        set => Change(ref _colour, value);
    }

    /// <summary>The tint by which a control shows that it is pressed or disabled.</summary>
    internal Colour Shade
    {
        get => _shade;
        set => Change(ref _shade, value);
    }

    /// <summary>The colour to paint with, each channel clamped to 1.</summary>
    protected Colour Shown => Rect.Box?.Tint(OwnColour) ?? OwnColour;

    private protected Colour OwnColour =>
        new Colour(Math.Min(_colour.R, 1), Math.Min(_colour.G, 1), Math.Min(_colour.B, 1), _colour.A) * _shade;

    [Saved]
    public TakesPointer TakesPointer { get; set; }

    /// <summary>The graphic that an object shows: its text, else its image.</summary>
    public static Graphic? ContentOf(SceneObject one) =>
        one.Get<Text>() ?? one.Get<Image>() ?? (Graphic?)one.Get<RawImage>();

    /// <summary>The part of the rectangle that content stands in: inside the border and padding of a styled box.</summary>
    private protected SKRect ContentBox(Vector2 size)
    {
        if (Rect.Box is not { } box)
            return SKRect.Create(size.X, size.Y);
        var edge = Documents.FlexLayout.Edge(box.Element);
        return new(
            edge.Left,
            edge.Top,
            Math.Max(edge.Left, size.X - edge.Right),
            Math.Max(edge.Top, size.Y - edge.Bottom)
        );
    }

    /// <summary>Sets a value and marks the graphic for repainting; false when the value is unchanged.</summary>
    protected bool Change<T>(ref T value, T next)
    {
        if (EqualityComparer<T>.Default.Equals(value, next))
            return false;
        value = next;
        Repaint();
        return true;
    }

    /// <summary>Marks the graphic for repainting, for example when its texture's content has changed.</summary>
    public void Repaint()
    {
        if (IsShown)
            Rect.MarkLook();
    }

    /// <summary>Paints into a box of this size, whose top left corner stands at the place.</summary>
    protected internal abstract void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size);

    /// <summary>Its painted bounds, which may exceed the box.</summary>
    protected internal virtual SKRect Reach(Vector2 size) => new(0, 0, size.X, size.Y);

    /// <summary>
    /// Whether the graphic is visible at this normalised point of the rectangle; 0, 0 is the lower left.
    /// </summary>
    protected internal virtual bool IsOpaqueAt(Vector2 part) => Colour.A >= 0.1f;

    protected override void WhenShown() => Rect.Show(this);

    protected override void WhenHidden() => Rect.Hide(this);
}
