/*
 * Keeps the pixels of one element tree between frames and repaints just what has changed. Callers
 * report changed rectangles to Damage; Refresh then makes the surface fit the visible part and
 * repaints those rectangles through Paint and PaintOpaque, and Show draws the result on the
 * screen. Show reads the size, scale and surface that the last Refresh left, so Refresh comes
 * first. Where an element shows a backdrop, painting leaves a transparent hole, and Show draws the
 * backdrop there before the picture goes over it. Elements that fade together with their parts are
 * kept as pictures while the fading goes on.
 */
namespace Hexmarch.Engine.Documents;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// The cached render surface of one document, or of any other child of the panel's root, as large as its visible part.
/// Only dirty rectangles are repainted; at rest it costs one textured rectangle.
/// </summary>
internal sealed class Layer(Element element) : IDisposable
{
    // Two far corners of a screen that change together must not repaint everything between them.
    private const int MostRects = 4;

    /// <summary>
    /// The surface grows in steps of this many pixels, so that a message that slides in does not reallocate it in every
    /// frame.
    /// </summary>
    private const int Step = 128;

    /// <summary>
    /// In panel units. Damage merges those that touch or overlap.
    /// </summary>
    private readonly List<SKRect> _damage = [];
    private readonly List<Element> _backdrops = [];
    private readonly FadingPictures _fading = new();
    private SKSurface? _surface;
    private SKImage? _picture;
    private SKSizeI _size;
    /// <summary>
    /// The screen pixels that the surface covers. It means something only while there is a surface,
    /// since Dispose leaves it as it was.
    /// </summary>
    private SKRectI _area;
    private float _scale;
    private Func<SKSizeI, SKSurface> _makeSurface = null!;
    private bool _hasBackdrops;

    public Element Element => element;

    public void Damage(SKRect onPanel)
    {
        if (onPanel.IsEmpty)
            return;
        for (var i = 0; i < _damage.Count; i++)
        {
            if (!_damage[i].IntersectsWithInclusive(onPanel))
                continue;
            onPanel = SKRect.Union(onPanel, _damage[i]);
            _damage.RemoveAt(i);
            // The grown rectangle may touch ones that were passed over before, so the search
            // starts again.
            i = -1;
        }
        _damage.Add(onPanel);
        if (_damage.Count <= MostRects)
            return;
        // One too many: the two oldest become one, which goes through Damage again because it may
        // touch the others. This ends, since two were taken out and at most one is added.
        onPanel = SKRect.Union(_damage[0], _damage[1]);
        _damage.RemoveRange(0, 2);
        Damage(onPanel);
    }

    /// <summary>Repaints the dirty rectangles.</summary>
    public void Refresh(Painter painter, SKSizeI size, float scale, Func<SKSizeI, SKSurface> makeSurface)
    {
        if (_damage.Count == 0)
            _fading.Clear();
        if (element.Reach.IsEmpty && _damage.Count == 0)
            return;
        // Without a surface, Enlarge below starts afresh. Size and scale must be stored before
        // Seen is read, which is worked out from both.
        if ((_size, _scale) != (size, scale))
            Dispose();
        _size = size;
        _scale = scale;
        _makeSurface = makeSurface;
        var seen = Seen;
        if (_surface is null || !_area.Contains(seen))
            Enlarge(seen, makeSurface);
        // Enlarge leaves damage behind, so a new surface gets past this check.
        if (_damage.Count == 0)
            return;

        DropPicture();
        var canvas = _surface!.Canvas;
        var toPicture = Matrix3x2.CreateScale(scale) * Matrix3x2.CreateTranslation(-_area.Left, -_area.Top);
        painter.Begin(canvas);
        foreach (var damage in _damage)
        {
            // Rounded outwards and a pixel wider on each side, so that edges that spill into
            // neighbouring pixels are painted whole. Paint gets this wider rectangle in panel
            // units, since whatever is cleared must also be repainted.
            var rect = SKRectI.Inflate(SKRectI.Ceiling(Scaled(damage), outwards: true), 1, 1);
            canvas.Save();
            canvas.ResetMatrix();
            canvas.ClipRect(SKRect.Create(rect.Left - _area.Left, rect.Top - _area.Top, rect.Width, rect.Height));
            canvas.Clear(SKColors.Transparent);
            Paint(
                painter,
                element,
                toPicture,
                new(rect.Left / scale, rect.Top / scale, rect.Right / scale, rect.Bottom / scale)
            );
            canvas.Restore();
        }
        _damage.Clear();
        // Only after the last rectangle, as one picture may serve several of them.
        _fading.ForgetUnused();
    }

    /// <summary>The element looks different, or lies elsewhere.</summary>
    public void ForgetFading(Element changed) => _fading.Forget(changed);

    private SKRectI Seen => SeenOf(element);

    /// <summary>The pixels of the screen that an element covers.</summary>
    private SKRectI SeenOf(Element part) =>
        SKRectI.Intersect(SKRectI.Ceiling(Scaled(part.Reach), outwards: true), new(0, 0, _size.Width, _size.Height));

    private void Enlarge(SKRectI seen, Func<SKSizeI, SKSurface> makeSurface)
    {
        // The new area includes the old one, so the surface does not shrink until it is disposed
        // of. This must be asked before Dispose, which takes the surface away.
        if (_surface is not null)
            seen = SKRectI.Union(seen, _area);
        Dispose();
        // Seen starts at 0 or later, so the division rounds down. Pixels 130 to 300 of a screen
        // 1920 wide become 128 to 384.
        _area = new(
            seen.Left / Step * Step,
            seen.Top / Step * Step,
            Math.Min((seen.Right / Step + 1) * Step, _size.Width),
            Math.Min((seen.Bottom / Step + 1) * Step, _size.Height)
        );
        _surface = makeSurface(_area.Size);
        _surface.Canvas.Clear(SKColors.Transparent);
        // The new surface is blank, so the whole element is dirty and smaller rectangles add
        // nothing.
        _damage.Clear();
        _damage.Add(element.Reach);
    }

    /// <summary>Draws the cached surface on the screen.</summary>
    public void Show(SKCanvas screen)
    {
        if (_surface is null || element.Reach.IsEmpty)
            return;
        if (_hasBackdrops)
            ShowBackdrops(screen);
        // Kept until a repaint drops it, so a frame at rest takes no new snapshot.
        _picture ??= _surface.Snapshot();
        var seen = Seen;
        screen.DrawImage(
            _picture,
            SKRect.Create(seen.Left - _area.Left, seen.Top - _area.Top, seen.Width, seen.Height),
            seen,
            new SKSamplingOptions(SKFilterMode.Nearest)
        );
    }

    /// <summary>Fills the holes that backdrops have left in the picture.</summary>
    private void ShowBackdrops(SKCanvas screen)
    {
        _backdrops.Clear();
        CollectBackdrops(element);
        // CutHole sets this while painting. Clearing it once no backdrop is left spares later
        // frames the walk through the tree.
        _hasBackdrops = _backdrops.Count > 0;
        foreach (var owner in _backdrops)
        {
            screen.Save();
            screen.ClipRect(Scaled(owner.OwnReach));
            owner.Backdrop!.Paint(screen, Scaled(owner.WorldRect), Colour.White);
            screen.Restore();
        }
    }

    /// <summary>
    /// Gathers owners in painting order, a parent before its parts, so the end of the list is the
    /// topmost so far. It passes over fully transparent elements, as Paint does.
    /// </summary>
    private void CollectBackdrops(Element inside)
    {
        if (inside.Reach.IsEmpty || inside.Computed.Opacity <= 0)
            return;
        if (inside.ShowsBackdrop)
        {
            // Of pages that lie on one another, only the topmost background costs fill rate.
            while (_backdrops.Count > 0 && inside.OwnReach.Contains(_backdrops[^1].OwnReach))
                _backdrops.RemoveAt(_backdrops.Count - 1);
            _backdrops.Add(inside);
        }
        foreach (var part in inside.Parts)
            CollectBackdrops(part);
    }

    private void CutHole(SKCanvas canvas, SKRect onPicture)
    {
        _hasBackdrops = true;
        canvas.Save();
        // The rectangle is in pixels of the canvas, so no matrix may apply. Clearing replaces
        // pixels, whereas drawing something transparent would leave them.
        canvas.ResetMatrix();
        canvas.ClipRect(onPicture);
        canvas.Clear(SKColors.Transparent);
        canvas.Restore();
    }

    /// <summary>
    /// Refresh and Enlarge use it to start anew; the layer stays usable, as Refresh makes a surface
    /// when there is none.
    /// </summary>
    public void Dispose()
    {
        DropPicture();
        _fading.Clear();
        _surface?.Dispose();
        _surface = null;
    }

    /// <summary>
    /// Has to run when the surface is repainted, or Show would go on drawing the old snapshot.
    /// </summary>
    private void DropPicture()
    {
        _picture?.Dispose();
        _picture = null;
    }

    private SKRect Scaled(SKRect rect) =>
        new(rect.Left * _scale, rect.Top * _scale, rect.Right * _scale, rect.Bottom * _scale);

    private void Paint(Painter painter, Element element, in Matrix3x2 toPicture, SKRect damage)
    {
        if (element.Reach.IsEmpty || !element.Reach.IntersectsWith(damage))
            return;
        var opacity = Math.Clamp(element.Computed.Opacity, 0, 1);
        // The opacity of the last painting. The new one is stored even when it is zero, so that an
        // element coming back from zero counts as fading.
        var painted = element.PaintedOpacity;
        element.PaintedOpacity = opacity;
        if (opacity <= 0)
            return;

        // Overlapping things need group opacity; a single thing fades by its own alpha.
        if (opacity == 1 || element.Parts.Count == 0)
        {
            painter.Alpha = opacity;
            PaintOpaque(painter, element, toPicture, damage);
            painter.Alpha = 1;
            return;
        }

        var seen = SeenOf(element);
        if (seen.Width <= 0 || seen.Height <= 0)
            return;
        // What has just appeared or moved is most likely fading too.
        var isFading = painted is null ? WindowPainter.IsLarge(seen.Size) : painted != opacity;
        using var fade = new SKPaint { Color = Skia.Fading(opacity) };
        if (isFading && !_fading.Has(element))
            _fading.Add(element, PictureOf(painter, element, seen), seen);
        // Both ways below work in pixels of the canvas. The translation moves screen pixels to
        // this canvas, be it the surface or the picture of an outer element.
        painter.Canvas.ResetMatrix();
        if (_fading.Show(element, painter.Canvas, toPicture.Translation, fade))
            return;
        // Without a picture, the parts go into a temporary layer that is blended as a whole, so
        // that overlapping parts do not show through one another.
        painter.Canvas.SaveLayer(Skia.Covered(toPicture, element.Reach), fade);
        PaintOpaque(painter, element, toPicture, damage);
        painter.Canvas.Restore();
    }

    private SKImage PictureOf(Painter painter, Element element, SKRectI seen)
    {
        var canvas = painter.Canvas;
        using var surface = _makeSurface(seen.Size);
        surface.Canvas.Clear(SKColors.Transparent);
        painter.Begin(surface.Canvas);
        var toPicture = Matrix3x2.CreateScale(_scale) * Matrix3x2.CreateTranslation(-seen.Left, -seen.Top);
        // The whole reach and not just the damage, because later frames use the picture too. The
        // element's own opacity is left out; Show blends it in.
        PaintOpaque(painter, element, toPicture, element.Reach);
        painter.Begin(canvas);
        return surface.Snapshot();
    }

    private void PaintOpaque(Painter painter, Element element, in Matrix3x2 toPicture, SKRect damage)
    {
        var style = element.Computed;
        var place = element.Matrix * toPicture;
        var isVisible = style.Visibility == Visibility.Visible;
        if (element.ShowsBackdrop)
            CutHole(painter.Canvas, Skia.Covered(toPicture, element.OwnReach));
        else if (isVisible)
            painter.Box(place, element.IsCrisp, element.Size, style.Box);
        // The clip is set after the box is drawn, so it holds for content and parts only.
        var clips = style.Overflow == Overflow.Hidden && (element.HasContent || element.Parts.Count > 0);
        if (clips)
        {
            painter.Canvas.Save();
            painter.Clip(place, element.IsCrisp, element.Size, style.Radii);
        }
        if (element.HasContent && isVisible)
            element.PaintContent(painter, element.ContentBox, place);
        // Also for a hidden element, since the visibility of a part is decided by its own style.
        foreach (var part in element.Parts)
            Paint(painter, part, toPicture, damage);
        if (clips)
            painter.Canvas.Restore();
    }
}
