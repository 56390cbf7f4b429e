namespace Hexmarch.Engine.Canvases;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// The cached picture of an unchanged part of a canvas. It is drawn as one rectangle, however much it holds.
/// </summary>
/// <param name="size">the part of the image that is painted, from its upper left corner</param>
internal sealed class CachedPicture(Matrix3x2 place, Vector2 corner, SKImage image, Vector2 size) : IDisposable
{
    private readonly Vector2 _fromPlace = corner - place.Translation;

    /// <summary>The cache stays valid when the part moves, but not when it turns or scales.</summary>
    public bool Fits(in Matrix3x2 now) =>
        (now.M11, now.M12, now.M21, now.M22) == (place.M11, place.M12, place.M21, place.M22);

    public void Show(CanvasPainting painting, in Matrix3x2 now, bool crisp, float alpha)
    {
        var at = now.Translation + _fromPlace;
        if (crisp)
            at = new(MathF.Round(at.X), MathF.Round(at.Y));
        if (painting.IsOnScreen(at, size))
            painting.Show(image, at, size, alpha);
    }

    public void Dispose() => image.Dispose();
}
