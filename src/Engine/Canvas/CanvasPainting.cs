namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>The paint context of a canvas. Its target is the screen or, temporarily, a cached picture.</summary>
internal sealed class CanvasPainting
{
    // Hundreds of name plates may stop changing in the same frame, so caching them is spread over several frames.
    private const int MostNewPictures = 16;

    /// <summary>The pixels that all canvases have cached in the present frame.</summary>
    private static (long Frame, float Pixels) _news;

    private static readonly SKSamplingOptions Exact = new(SKFilterMode.Linear);

    private readonly SKPaint _fade = new();
    private Func<SKSizeI, SKSurface> _makeSurface = null!;
    private SKCanvas _screen = null!;
    private SKSurface? _cached;
    private SKSizeI _cachedSize;
    private SKSizeI _size;
    private int _made;

    public Painter Painter { get; } = new();
    public SKCanvas Canvas => Painter.Canvas;

    /// <summary>Pixels per canvas unit.</summary>
    public float Scale { get; private set; }

    public void Begin(SKCanvas screen, SKSizeI size, float scale, Func<SKSizeI, SKSurface> makeSurface)
    {
        _screen = screen;
        _size = size;
        Scale = scale;
        _makeSurface = makeSurface;
        _made = 0;
        Painter.Begin(screen);
    }

    /// <summary>Whose picture was put off to the next frame, while it is painted.</summary>
    public RectNode? PutOff { get; set; }

    /// <summary>Cached pictures are not nested.</summary>
    public bool MayCache => _cached is null && PutOff is null;

    public bool HasTimeToCache => _made < MostNewPictures;

    /// <summary>A list that reaches far beyond the screen is cached row by row.</summary>
    public bool MayMake(SKRect reach) =>
        reach.Width > 0 && reach.Height > 0 && reach.Width <= _size.Width + 2 && reach.Height <= _size.Height + 2;

    /// <summary>
    /// No frame makes pictures for more than one screen: software GL needs milliseconds for each. False puts it off, and
    /// all that lies inside with it.
    /// </summary>
    public bool HasRoomFor(SKRect reach)
    {
        if (_news.Frame != Stage.Clock.Frame)
            _news = (Stage.Clock.Frame, 0);
        return _news.Pixels == 0 || _news.Pixels + reach.Width * reach.Height < _size.Width * _size.Height;
    }

    public void BeginCaching(SKRect reach)
    {
        _made++;
        _news.Pixels += reach.Width * reach.Height;
        _cachedSize = new((int)MathF.Ceiling(reach.Width) + 2, (int)MathF.Ceiling(reach.Height) + 2);
        _cached = _makeSurface(_cachedSize);
        _cached.Canvas.Clear(SKColors.Transparent);
        Painter.Begin(_cached.Canvas);
    }

    public (SKImage Image, Vector2 Size) EndCaching()
    {
        var image = _cached!.Snapshot();
        _cached.Dispose();
        _cached = null;
        Painter.Begin(_screen);
        return (image, new(_cachedSize.Width, _cachedSize.Height));
    }

    public bool IsOnScreen(Vector2 at, Vector2 size) =>
        at.X < _size.Width && at.Y < _size.Height && at.X + size.X > 0 && at.Y + size.Y > 0;

    public void Show(SKImage image, Vector2 at, Vector2 size, float alpha)
    {
        _fade.Color = Skia.Fading(alpha);
        Canvas.ResetMatrix();
        var target = SKRect.Create(at.X, at.Y, size.X, size.Y);
        Canvas.DrawImage(image, SKRect.Create(size.X, size.Y), target, Exact, _fade);
    }

    /// <summary>Begins a layer that fades as a whole, until the canvas is restored.</summary>
    /// <param name="reach">all that will be painted; without it, a layer would cover the whole window</param>
    public void BeginFade(float alpha, SKRect reach)
    {
        _fade.Color = Skia.Fading(alpha);
        Canvas.ResetMatrix();
        Canvas.SaveLayer(reach, _fade);
    }
}
