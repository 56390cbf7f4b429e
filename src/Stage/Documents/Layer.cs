/*
 * Keeps an element and its parts painted on a surface of their own and copies that to the screen.
 * Damage gathers changed rectangles in panel units, Refresh clears and repaints just those by
 * walking the tree with Paint, and Show draws the result. A change is therefore seen only once
 * Refresh has run before Show. Another size or scale brings a new surface, painted in full.
 */
namespace Hexmarch.Documents;

using System.Numerics;
using Hexmarch.Painting;
using SkiaSharp;

/// <summary>
/// The kept picture of one document, or of whatever else hangs at the panel's root. Only what changed is painted anew; at
/// rest it costs the drawing of one rectangle.
/// </summary>
internal sealed class Layer(Element element) : IDisposable
{
    // Two far corners of a screen that change together must not repaint everything between them.
    private const int MostRects = 4;

    /// <summary>
    /// After Damage returns, no two of these touch and there are at most MostRects.
    /// </summary>
    private readonly List<SKRect> _damage = [];
    private SKSurface? _surface;
    private SKSizeI _size;
    private float _scale;

    public Element Element => element;

    public void Damage(SKRect onPanel)
    {
        if (onPanel.IsEmpty) return;
        for (var i = 0; i < _damage.Count; i++)
        {
            if (!_damage[i].IntersectsWithInclusive(onPanel)) continue;
            onPanel = SKRect.Union(onPanel, _damage[i]);
            _damage.RemoveAt(i);
            // The union may touch rectangles that were already passed, so the search begins again.
            i = -1;
        }
        _damage.Add(onPanel);
        if (_damage.Count <= MostRects) return;
        // A fifth rectangle joins the first two in the list. Their union goes through Damage once
        // more, as it may touch others.
        onPanel = SKRect.Union(_damage[0], _damage[1]);
        _damage.RemoveRange(0, 2);
        Damage(onPanel);
    }

    /// <summary>Paints what is old.</summary>
    public void Refresh(Painter painter, SKSizeI size, float scale, Func<SKSizeI, SKSurface> makeSurface)
    {
        // An element that has become empty still goes on while there is damage, so that its old
        // picture is cleared.
        if (element.Reach.IsEmpty && _damage.Count == 0) return;
        if (_surface is null || _size != size || _scale != scale)
        {
            _surface?.Dispose();
            _surface = makeSurface(size);
            (_size, _scale) = (size, scale);
            _surface.Canvas.Clear(SKColors.Transparent);
            _damage.Clear();
            _damage.Add(element.Reach);
        }
        if (_damage.Count == 0) return;

        var canvas = _surface.Canvas;
        painter.Begin(canvas);
        foreach (var damage in _damage)
        {
            // Whole pixels and one more on each side, so smoothed edges are renewed completely: at
            // scale 1, 10.4 to 20.2 becomes 9 to 22.
            var rect = SKRectI.Inflate(SKRectI.Ceiling(Scaled(damage, scale), outwards: true), 1, 1);
            canvas.Save();
            canvas.ResetMatrix();
            canvas.ClipRect(rect);
            canvas.Clear(SKColors.Transparent);
            // The enlarged rectangle goes back to panel units, because all that was cleared must
            // be painted again, margin included.
            Paint(painter, element, Matrix3x2.CreateScale(scale), new(rect.Left / scale, rect.Top / scale, rect.Right / scale, rect.Bottom / scale));
            canvas.Restore();
        }
        _damage.Clear();
    }

    /// <summary>Puts the picture on the screen.</summary>
    public void Show(SKCanvas screen)
    {
        if (_surface is null || element.Reach.IsEmpty) return;
        // Source and target are the same pixels, so nothing is stretched and Nearest loses
        // nothing.
        var seen = SKRectI.Intersect(SKRectI.Ceiling(Scaled(element.Reach, _scale), outwards: true), new(0, 0, _size.Width, _size.Height));
        using var image = _surface.Snapshot();
        screen.DrawImage(image, seen, seen, new SKSamplingOptions(SKFilterMode.Nearest));
    }

    public void Dispose() => _surface?.Dispose();

    private static SKRect Scaled(SKRect rect, float scale) => new(rect.Left * scale, rect.Top * scale, rect.Right * scale, rect.Bottom * scale);

    private static void Paint(Painter painter, Element element, in Matrix3x2 toScreen, SKRect damage)
    {
        // A miss skips the whole subtree, so Reach has to cover the parts as well.
        if (element.Reach.IsEmpty || !element.Reach.IntersectsWith(damage)) return;
        var style = element.Computed;
        var opacity = Math.Clamp(style.Opacity, 0, 1);
        if (opacity <= 0) return;

        var place = element.Matrix * toScreen;
        var canvas = painter.Canvas;
        var before = painter.Alpha;
        // Things that lie on one another must fade as one picture; a single thing fades by itself.
        var together = opacity < 1 && element.Parts.Count > 0;
        if (together)
        {
            // The layer's bounds are in pixels already. The parts inside keep the alpha from
            // above, and the layer adds this element's opacity once, when it is restored.
            canvas.ResetMatrix();
            using var fade = new SKPaint { Color = SKColors.White.WithAlpha((byte)(opacity * 255 + 0.5f)) };
            canvas.SaveLayer(Scaled(element.Reach, toScreen.M11), fade);
        }
        else painter.Alpha = before * opacity;

        // Hides only the element's own looks; its parts are still visited and judged by their own
        // style.
        if (style.Visibility == Visibility.Visible)
        {
            painter.Box(place, element.IsCrisp, element.Size, style.Box);
            if (element.HasContent) element.PaintContent(painter, element.ContentBox, place);
        }
        if (element.Parts.Count > 0)
        {
            var clips = style.Overflow == Overflow.Hidden;
            if (clips)
            {
                canvas.Save();
                painter.Clip(place, element.IsCrisp, element.Size, style.Radii);
            }
            foreach (var part in element.Parts) Paint(painter, part, toScreen, damage);
            if (clips) canvas.Restore();
        }

        if (together) canvas.Restore();
        // The next sibling must not inherit this element's fading.
        painter.Alpha = before;
    }
}
