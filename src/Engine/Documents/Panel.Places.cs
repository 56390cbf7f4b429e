/*
 * Walks the element trees of a panel and turns layout positions into matrices, clipped bounds and
 * dirty rectangles. PlaceAll starts one walk per part of the root and points _placed at that
 * part's layer; Place then recurses downwards, handing on matrix, crispness and clip, and joins
 * the bounds on the way back up. Stale flags steer the walk and are cleared as it goes.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

public sealed partial class Panel
{
    /// <summary>
    /// Set before each walk from the root; Place relies on it being non-null and reports all damage
    /// to it.
    /// </summary>
    private Layer? _placed;

    /// <summary>Computes every element's place on the panel and the dirty rectangles that follow from it.</summary>
    private void PlaceAll()
    {
        var moved = (Root.Stale & Stale.Place) != 0;
        Root.Stale &= ~(Stale.Place | Stale.Paint | Stale.PaintInside);
        for (var i = 0; i < Root.Parts.Count; i++)
        {
            _placed = LayerOf(Root.Parts[i]);
            Place(Root.Parts[i], Matrix3x2.Identity, isCrisp: true, new(0, 0, Size.X, Size.Y), moved);
        }
    }

    /// <param name="clip">what the elements above let through</param>
    /// <param name="movedAbove">the elements above have moved: their old and new places count as old already</param>
    private void Place(Element element, in Matrix3x2 above, bool isCrisp, SKRect clip, bool movedAbove)
    {
        // The flags are cleared on the element further down, so the later steps test this copy.
        var stale = element.Stale;
        var moved = movedAbove || (stale & Stale.Place) != 0;
        var looksDifferent = moved || (stale & (Stale.Paint | Stale.PaintInside)) != 0;
        // The walk ends here for an unmarked element, so a change deeper inside is only found if
        // the elements above it carry a flag too.
        if (!looksDifferent && (stale & Stale.Opacity) == 0)
            return;
        element.Stale &= ~(Stale.Place | Stale.Paint | Stale.PaintInside | Stale.Opacity);
        if (moved)
            element.PaintedOpacity = null;
        if (looksDifferent)
            _placed!.ForgetFading(element);

        // Has to run before Reach is overwritten below, as it still holds the bounds from the last
        // walk.
        if (moved && !movedAbove)
            _placed!.Damage(element.Reach);
        var style = element.Computed;
        if (style.Display == DisplayStyle.None)
        {
            element.Reach = element.OwnReach = default;
            // What is inside has to find its place anew when it is shown again.
            element.Stale |= Stale.Place;
            return;
        }

        if (moved)
        {
            // Vectors multiply from the left, so the local transform applies first and that of the
            // parents after it.
            element.Matrix = LocalMatrix(element) * above;
            element.IsCrisp = isCrisp && style.Scale == Vector2.One && style.Rotate == 0;
        }
        if (moved || (stale & Stale.Paint) != 0)
        {
            // Without a move only the element's own area is dirtied, before and after the change;
            // its parts report for themselves.
            if (!moved)
                _placed!.Damage(element.OwnReach);
            element.OwnReach = Skia.Common(Skia.Covered(element.Matrix, OwnArea(element)), clip);
            if (!moved)
                _placed!.Damage(element.OwnReach);
        }
        // Narrowed only after OwnReach is computed, so the element's own shadow is not cut off by
        // its own clip, only its parts are.
        if (style.Overflow == Overflow.Hidden)
            clip = Skia.Common(clip, element.WorldRect);

        var reach = element.OwnReach;
        foreach (var part in element.Parts)
        {
            Place(part, element.Matrix, element.IsCrisp, clip, moved);
            reach = Skia.Joined(reach, part.Reach);
        }
        element.Reach = reach;
        // Parts fade along with the element, so a new opacity dirties the joined bounds, not just
        // its own area.
        if ((moved && !movedAbove) || (stale & Stale.Opacity) != 0)
            _placed!.Damage(reach);
    }

    /// <summary>Scaled and turned about its middle, then moved to its place.</summary>
    private static Matrix3x2 LocalMatrix(Element element)
    {
        var style = element.Computed;
        var size = element.Size;
        var (moveX, moveY) = style.Translate;
        var place = new Vector2(element.X + moveX.In(size.X), element.Y + moveY.In(size.Y));
        if (style.Scale == Vector2.One && style.Rotate == 0)
            return Matrix3x2.CreateTranslation(place);
        // With size 100 by 40, place (10, 20) and scale 2, the corner (0, 0) goes to (-50, -20),
        // (-100, -40) and then (-40, 0), while the middle stays at (60, 40).
        return Matrix3x2.CreateTranslation(-size / 2)
            * Matrix3x2.CreateScale(style.Scale)
            * Matrix3x2.CreateRotation(style.Rotate * MathF.PI / 180)
            * Matrix3x2.CreateTranslation(place + size / 2);
    }

    /// <summary>
    /// The element's own painted bounds: its box if that is visible, its shadow, and text that overflows.
    /// </summary>
    private static SKRect OwnArea(Element element)
    {
        var look = element.Computed.Box;
        var drawn =
            look.IsEmpty && element.Backdrop is null ? default : new SKRect(0, 0, element.Width, element.Height);
        if (look.Shadow is { } shadow)
        {
            var cast = new SKRect(shadow.X, shadow.Y, shadow.X + element.Width, shadow.Y + element.Height);
            // A blur of 10 widens the shadow's bounds by 15 on each side.
            cast.Inflate(shadow.Blur * 1.5f, shadow.Blur * 1.5f);
            drawn = Skia.Joined(drawn, cast);
        }
        if (element.HasContent)
        {
            var content = element.ContentReach(element.ContentBox);
            content.Inflate(element.Computed.TextOutlineWidth + 2, element.Computed.TextOutlineWidth + 2);
            drawn = Skia.Joined(drawn, content);
        }
        return drawn;
    }
}
