namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>Underlines a label, spreads its letters and lines, and keeps a badge and a prefix beside it.</summary>
public class TextExtend : Graphic
{
    /// <summary>Stands at the label's left edge.</summary>
    public SceneObject? prefix;
    public Vector3 prefixOffset;

    /// <summary>Stands at the label's top right corner.</summary>
    public SceneObject? badge;
    public Vector3 badgeOffset;

    /// <summary>The rectangle that the two follow; the label's own when it is not set.</summary>
    public RectNode? rect;

    /// <summary>Spreads letters and lines.</summary>
    public bool useAlign;
    public float wordSpace;

    /// <summary>How far each line moves up from the one before; negative values spread the lines.</summary>
    public float lineSpace;

    /// <summary>The underline is centred on the line's bottom instead of hanging below it.</summary>
    public bool lineHeightJustify = true;

    /// <summary>The underline is measured from the line's middle: it strikes the text through.</summary>
    public bool lineAlignToMiddle;

    /// <summary>Moves the underline down.</summary>
    public float lineOffset;

    /// <summary>The underline's thickness.</summary>
    public float lineHeight = 3;
    public Colour lineColor = Colour.White;

    public TextExtend() => TakesPointer = TakesPointer.Never;

    [Saved]
    public bool useUnderline
    {
        get;
        set => Change(ref field, value);
    } = true;

    public void Refresh()
    {
        var frame = rect ?? Rect;
        var topRight = (Vector2.One - frame.Pivot) * frame.Size;
        badge?.LocalPosition = new Vector3(topRight, 0) + badgeOffset;
        prefix?.LocalPosition = prefixOffset - new Vector3(frame.Pivot.X * frame.Width, 0, 0);
    }

    /// <summary>One bar under each line that has letters, from the rectangle's top left corner.</summary>
    public IEnumerable<SKRect> Underlines()
    {
        if (!useUnderline || SceneObject.Get<Text>() is not { } text)
            yield break;
        foreach (var line in text.LineBoxes())
        {
            if (line.Width <= 0)
                continue;
            var bottom = (lineAlignToMiddle ? line.MidY : line.Bottom) + lineOffset;
            yield return SKRect.Create(
                line.Left,
                lineHeightJustify ? bottom - lineHeight / 2 : bottom,
                line.Width,
                lineHeight
            );
        }
    }

    protected override void WhenCreated()
    {
        if (!useAlign || SceneObject.Get<Text>() is not { } text)
            return;
        text.Spacing += wordSpace;
        text.LineHeight -= lineSpace / text.FontSize;
    }

    protected override void Paint(Painter painter, in Matrix3x2 place, bool crisp, Vector2 size)
    {
        foreach (var bar in Underlines())
            painter.Rectangle(place, crisp, bar, lineColor);
    }

    protected override SKRect Reach(Vector2 size) => Underlines().Aggregate(base.Reach(size), SKRect.Union);
}
