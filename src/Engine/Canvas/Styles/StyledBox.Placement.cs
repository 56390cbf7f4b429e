namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Documents;

// From the element's layout and styles to the object's rectangle.
public sealed partial class StyledBox
{
    private static readonly Vector2 TopLeft = new(0, 1);

    /// <summary>The parent in which the layout has last placed it, and that place.</summary>
    private SceneObject? _placedIn;
    private Vector2 _place;
    private Vector2 _scale = Vector2.One;
    private float _rotation;

    /// <summary>The parent element of a root box; it carries the style sheets.</summary>
    internal Element? Host { get; set; }

    /// <summary>Hidden by its styles: it is neither painted nor pressed, and neither is anything inside it.</summary>
    public bool IsCollapsed => Computed.Display == DisplayStyle.None || Computed.Visibility == Visibility.Hidden;

    /// <param name="isRoot">no box has arranged it</param>
    internal void TakeLayout(bool isRoot)
    {
        var rect = Rect;
        if (IsFloating)
            rect.Resize(Element.Size);
        else if (!isRoot)
            TakePlace(rect);
        rect.StyleAlpha = Math.Clamp(Computed.Opacity, 0, 1);

        // Only what the styles change is written: a popup or an animation may scale and turn the object too.
        if (_scale != Computed.Scale)
            SceneObject.LocalScale = new(_scale = Computed.Scale, 1);
        if (_rotation != Computed.Rotate)
            SceneObject.LocalAngles = new(0, 0, -(_rotation = Computed.Rotate));
    }

    private void TakePlace(RectNode rect)
    {
        var size = Element.Size;
        var (moveX, moveY) = Computed.Translate;
        var corner = new Vector2(Element.X + moveX.In(size.X), -Element.Y - moveY.In(size.Y));
        var place = corner + (rect.Pivot - TopLeft) * size;

        // Keeps an offset that other code has applied: the content of a list stays scrolled when it grows.
        var moved = _placedIn == SceneObject.Parent ? rect.AnchoredPosition - _place : Vector2.Zero;
        if (moved.LengthSquared() < 0.01f)
            moved = Vector2.Zero;
        rect.AnchorMin = TopLeft;
        rect.AnchorMax = TopLeft;
        rect.SizeDelta = size;
        rect.AnchoredPosition = place + moved;
        _placedIn = SceneObject.Parent;
        _place = place;
    }
}
