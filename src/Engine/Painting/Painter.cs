/*
 * Draws on the SkiaSharp canvas that Begin hands over, so Begin has to come first. Each drawing
 * call replaces the canvas matrix with one for its own place, so matrices do not add up; clips do,
 * until the caller restores the canvas. Box layers shadow, fill, picture and border from a few
 * shared paints and round rectangles. The helpers change these in place, so the order of steps
 * matters and one painter cannot serve two threads at once.
 */
namespace Hexmarch.Engine.Painting;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// Draws boxes, pictures and text for both UI toolkits. Every call gets the matrix of its local coordinates. Where that
/// is only a translation and the screen's scale (<c>crisp</c>), edges and baselines snap to whole pixels. Rotated or
/// scaling content does not snap, since it would jitter.
/// </summary>
public sealed class Painter
{
    /// <summary>
    /// Fill changes only the colour, so whoever sets a shader or mask filter here must clear it
    /// again, or the next shape would be drawn with it.
    /// </summary>
    private readonly SKPaint _fill = new() { IsAntialias = true };
    private readonly SKPaint _stroke = new()
    {
        IsAntialias = true,
        IsStroke = true,
        StrokeJoin = SKStrokeJoin.Round,
    };
    /// <summary>
    /// The box's full outline, for shadow and border. Its partner below is set twice in Box: first
    /// as the shape of the fill and the picture's clip, then as the border's inner edge.
    /// </summary>
    private readonly SKRoundRect _outer = new();
    private readonly SKRoundRect _inner = new();
    private readonly SKPoint[] _radii = new SKPoint[4];
    private readonly Dictionary<float, SKMaskFilter> _blurs = [];

    public SKCanvas Canvas { get; private set; } = null!;

    /// <summary>Multiplies the opacity of everything that is drawn.</summary>
    public float Alpha { get; set; } = 1;

    public void Begin(SKCanvas canvas)
    {
        Canvas = canvas;
        Alpha = 1;
    }

    public void Box(in Matrix3x2 place, bool crisp, Vector2 size, in BoxLook look)
    {
        if (look.IsEmpty)
            return;
        var (rect, scale) = Enter(place, crisp, SKRect.Create(size.X, size.Y));
        // Snapping can leave nothing: edges at 10.1 and 10.4 both become 10.
        if (rect.Width <= 0 || rect.Height <= 0)
            return;
        // DrawShadow and the border both read this outline, so it is set before either.
        SetCorners(_outer, rect, look.Radii * scale, default);
        if (look.Shadow is { } shadow)
            DrawShadow(shadow, scale);

        var border = Scaled(look.Border, scale, crisp);
        var hasBorder = border != default && look.BorderColour.A > 0;
        // The fill ends in the middle of the border: at the outer edge it would show through the antialiasing.
        SetCorners(_inner, rect, look.Radii * scale, hasBorder ? Half(border) : default);
        if (look.Gradient is { } gradient)
        {
            using var shader = Shader(gradient, rect);
            _fill.Shader = shader;
            // The gradient's colours come from the shader; the paint's colour only brings in the
            // opacity.
            _fill.Color = Skia.Fading(Alpha);
            Canvas.DrawRoundRect(_inner, _fill);
            _fill.Shader = null;
        }
        else if (look.Fill.A > 0)
        {
            Canvas.DrawRoundRect(_inner, Fill(look.Fill));
        }

        if (look.Picture is { } picture)
            DrawPicture(picture, rect, look);
        if (!hasBorder)
            return;
        // Only now may the inner shape shrink to the full border, since the picture was clipped to
        // the earlier one. With a radius of 8 and a border of 2, the ring runs from radius 8 to 6.
        SetCorners(_inner, rect, look.Radii * scale, border);
        Canvas.DrawRoundRectDifference(_outer, _inner, Fill(look.BorderColour));
    }

    /// <summary>Clips to a box, until the canvas is restored.</summary>
    public void Clip(in Matrix3x2 place, bool crisp, Vector2 size, Vector4 radii)
    {
        // Does not save the canvas: the caller saves before and restores after, or the clip stays
        // for what follows.
        var (rect, scale) = Enter(place, crisp, SKRect.Create(size.X, size.Y));
        if (radii == default)
        {
            Canvas.ClipRect(rect, antialias: !crisp);
            return;
        }
        SetCorners(_outer, rect, radii * scale, default);
        Canvas.ClipRoundRect(_outer, antialias: true);
    }

    /// <summary>
    /// Clips to a sector around the box's centre, clockwise from the top; a negative one runs anticlockwise.
    /// </summary>
    public void ClipSector(in Matrix3x2 place, Vector2 size, float part)
    {
        Canvas.SetMatrix(place.ToSkia());
        // The diagonal is twice the distance from the centre to a corner, so the arc stays outside
        // the box: 50 against 25 for a box of 30 by 40.
        var reach = size.Length();
        using var sector = new SKPathBuilder();
        sector.MoveTo(size.X / 2, size.Y / 2);
        // Skia counts angles clockwise from the right, so -90 is the top. A part of 0.25 sweeps 90
        // degrees and leaves the top right quarter.
        sector.ArcTo(
            SKRect.Create(size.X / 2 - reach, size.Y / 2 - reach, reach * 2, reach * 2),
            -90,
            part * 360,
            false
        );
        sector.Close();
        using var path = sector.Detach();
        Canvas.ClipPath(path, antialias: true);
    }

    /// <summary>
    /// Needs at least one point. The outline closes itself, so the first need not be repeated.
    /// </summary>
    public void Polygon(in Matrix3x2 place, List<Vector2> points, Colour colour)
    {
        Canvas.SetMatrix(place.ToSkia());
        using var line = new SKPathBuilder();
        line.MoveTo(points[0].X, points[0].Y);
        for (var i = 1; i < points.Count; i++)
            line.LineTo(points[i].X, points[i].Y);
        line.Close();
        using var path = line.Detach();
        Canvas.DrawPath(path, Fill(colour));
    }

    /// <param name="at">the block's top left corner in the box</param>
    /// <param name="outline">width of a line around every letter, 0 for none</param>
    public void Text(
        in Matrix3x2 place,
        bool crisp,
        TextLines lines,
        Vector2 at,
        float boxWidth,
        TextAlign align,
        Colour colour,
        float outline = 0,
        Colour outlineColour = default
    )
    {
        var runs = lines.Runs;
        // All outlines come before any letter, so that no outline covers a neighbouring letter.
        // Half of a stroke lies inside the letter, where the fill hides it, hence the double
        // width.
        if (outline > 0)
        {
            _stroke.StrokeWidth = outline * 2;
            foreach (ref readonly var run in runs)
                Draw(run, _stroke, outlineColour, place);
        }
        foreach (ref readonly var run in runs)
        {
            Draw(run, _fill, run.Span.Colour ?? colour, place);
            if (run.Span.Style.Underline)
            {
                // Relies on what Draw leaves behind: the matrix has its origin at the run's start
                // on the baseline, and the paint has the run's colour. At size 32 the line starts
                // 3.84 below the baseline and is 2 thick.
                Canvas.DrawRect(
                    0,
                    run.Span.Style.Size * 0.12f,
                    run.Width,
                    Math.Max(1, run.Span.Style.Size / 16),
                    _fill
                );
            }
        }

        void Draw(in TextLines.Run run, SKPaint paint, Colour colour, Matrix3x2 place)
        {
            var line = lines.Lines[run.Line];
            var spot = Vector2.Transform(
                new(at.X + TextLines.Indent(line, boxWidth, align) + run.X, at.Y + line.Baseline),
                place
            );
            if (crisp)
                spot.Y = MathF.Round(spot.Y);
            // Keeps scale and rotation and replaces only the translation, so the letters can be
            // drawn at 0, 0. The matrix is a copy, so the next run starts from the unchanged one.
            place.Translation = spot;
            Canvas.SetMatrix(place.ToSkia());
            paint.Color = Faded(colour);
            Canvas.DrawText(run.Letters, 0, 0, paint);
        }
    }

    /// <summary>A plain rectangle in the box's own coordinates: carets and selections.</summary>
    public void Rectangle(in Matrix3x2 place, bool crisp, SKRect rect, Colour colour)
    {
        (rect, _) = Enter(place, crisp, rect);
        // A thin caret may round to no width at all; it grows to the right to stay visible.
        if (crisp && rect.Width < 1)
            rect.Right = rect.Left + 1;
        Canvas.DrawRect(rect, Fill(colour));
    }

    /// <summary>Sets the canvas up for a rectangle: on whole pixels of the screen where that is wanted.</summary>
    private (SKRect Rect, float Scale) Enter(in Matrix3x2 place, bool crisp, SKRect rect)
    {
        if (!crisp)
        {
            Canvas.SetMatrix(place.ToSkia());
            return (rect, 1);
        }
        // Here the rectangle itself is in screen pixels, so callers must multiply radii and widths
        // by the returned scale; otherwise the matrix scales and the factor is 1. Each edge is
        // rounded by itself, so boxes that share an edge still meet: at scale 1.25, 1 to 5 becomes
        // 1 to 6.
        Canvas.ResetMatrix();
        var from = Vector2.Transform(new(rect.Left, rect.Top), place);
        var to = Vector2.Transform(new(rect.Right, rect.Bottom), place);
        return (new(MathF.Round(from.X), MathF.Round(from.Y), MathF.Round(to.X), MathF.Round(to.Y)), place.M11);
    }

    /// <summary>
    /// Each radius shrinks by the insets beside it, down to a square corner: 8 with insets of 2
    /// left and 4 on top gives 6 by 4.
    /// </summary>
    private void SetCorners(SKRoundRect corners, SKRect rect, Vector4 radii, Sides inset)
    {
        _radii[0] = Corner(radii.X, inset.Left, inset.Top);
        _radii[1] = Corner(radii.Y, inset.Right, inset.Top);
        _radii[2] = Corner(radii.Z, inset.Right, inset.Bottom);
        _radii[3] = Corner(radii.W, inset.Left, inset.Bottom);
        rect = new(rect.Left + inset.Left, rect.Top + inset.Top, rect.Right - inset.Right, rect.Bottom - inset.Bottom);
        corners.SetRectRadii(rect, _radii);

        static SKPoint Corner(float radius, float x, float y) => new(Math.Max(0, radius - x), Math.Max(0, radius - y));
    }

    /// <summary>A border keeps its width on every side of the screen: whole pixels, and never less than one.</summary>
    private static Sides Scaled(Sides sides, float scale, bool crisp)
    {
        return new(Width(sides.Left), Width(sides.Top), Width(sides.Right), Width(sides.Bottom));
        float Width(float width)
        {
            // Comes before the minimum of one pixel, which would give a border to sides that have
            // none.
            if (width <= 0)
                return 0;
            if (crisp)
                return Math.Max(1, MathF.Round(width * scale));
            return width * scale;
        }
    }

    private static Sides Half(Sides sides) => new(sides.Left / 2, sides.Top / 2, sides.Right / 2, sides.Bottom / 2);

    private void DrawShadow(Shadow shadow, float scale)
    {
        Canvas.Save();
        // Cuts the box out, so that the shadow does not show through a translucent fill. This
        // precedes the shift, which would otherwise move the hole along with the shadow.
        Canvas.ClipRoundRect(_outer, SKClipOperation.Difference, antialias: true);
        Canvas.Translate(shadow.X * scale, shadow.Y * scale);
        if (shadow.Blur > 0)
            _fill.MaskFilter = Blur(shadow.Blur * scale / 2);
        Canvas.DrawRoundRect(_outer, Fill(shadow.Colour));
        _fill.MaskFilter = null;
        Canvas.Restore();
    }

    /// <summary>
    /// Filters are kept by sigma and used again, so boxes with equal blur share one.
    /// </summary>
    private SKMaskFilter Blur(float sigma)
    {
        if (!_blurs.TryGetValue(sigma, out var blur))
            _blurs[sigma] = blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, sigma);
        return blur;
    }

    private static SKShader Shader(Gradient gradient, SKRect rect)
    {
        var angle = gradient.Degrees * MathF.PI / 180;
        var (x, y) = (MathF.Sin(angle), -MathF.Cos(angle));
        // Half the gradient's length, chosen so that the end colours just reach the outermost
        // corners. A box of 100 by 50 at 90 degrees gives 50: from the left edge to the right.
        var reach = (Math.Abs(x) * rect.Width + Math.Abs(y) * rect.Height) / 2;
        return SKShader.CreateLinearGradient(
            new(rect.MidX - x * reach, rect.MidY - y * reach),
            new(rect.MidX + x * reach, rect.MidY + y * reach),
            [gradient.From.ToSkia(), gradient.To.ToSkia()],
            SKShaderTileMode.Clamp
        );
    }

    private void DrawPicture(Texture picture, SKRect rect, in BoxLook look)
    {
        var target = rect;
        var size = new Vector2(picture.Width, picture.Height);
        if (look.Fit != PictureFit.Stretch && size is { X: > 0, Y: > 0 })
        {
            var across = rect.Width / size.X;
            var down = rect.Height / size.Y;
            // A picture of 200 by 100 in a box of 100 by 100 has factors 0.5 and 1: Cover takes 1
            // and loses 50 on both sides, Contain takes 0.5 and becomes 100 by 50.
            size *= look.Fit == PictureFit.Cover ? Math.Max(across, down) : Math.Min(across, down);
            target = SKRect.Create(rect.MidX - size.X / 2, rect.MidY - size.Y / 2, size.X, size.Y);
        }
        var cut = look.Radii != default || look.Fit == PictureFit.Cover;
        if (cut)
        {
            Canvas.Save();
            Canvas.ClipRoundRect(_inner, antialias: true);
        }
        picture.Paint(Canvas, target, look.Tint.WithAlpha(look.Tint.A * Alpha));
        if (cut)
            Canvas.Restore();
    }

    /// <summary>
    /// Hands out the shared paint, so it must be used before the next call changes its colour.
    /// </summary>
    private SKPaint Fill(Colour colour)
    {
        _fill.Color = Faded(colour);
        return _fill;
    }

    private SKColor Faded(Colour colour) => colour.WithAlpha(colour.A * Alpha).ToSkia();
}
