namespace Hexmarch.Painting;

using System.Numerics;
using SkiaSharp;

/// <summary>From our values to those of the painting library.</summary>
internal static class Skia
{
    public static SKColor ToSkia(this Colour colour) => new(Byte(colour.R), Byte(colour.G), Byte(colour.B), Byte(colour.A));

    public static SKMatrix ToSkia(this Matrix3x2 m) => new(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);

    /// <summary>A paint that multiplies the colours of an image.</summary>
    public static SKPaint Tinted(Colour tint)
    {
        var paint = new SKPaint { IsAntialias = true, Color = SKColors.White.WithAlpha(Byte(tint.A)) };
        if (tint.WithAlpha(1) != Colour.White)
            paint.ColorFilter = SKColorFilter.CreateBlendMode(tint.WithAlpha(1).ToSkia(), SKBlendMode.Modulate);
        return paint;
    }

    private static byte Byte(float part) => (byte)(Math.Clamp(part, 0, 1) * 255 + 0.5f);
}
