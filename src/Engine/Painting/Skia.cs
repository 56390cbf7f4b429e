namespace Hexmarch.Engine.Painting;

using System.Numerics;
using SkiaSharp;

/// <summary>Conversions from our types to Skia's.</summary>
internal static class Skia
{
    public static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public static SKColor ToSkia(this Colour colour) =>
        new(Colour.ToByte(colour.R), Colour.ToByte(colour.G), Colour.ToByte(colour.B), Colour.ToByte(colour.A));

    public static SKMatrix ToSkia(this Matrix3x2 m) => new(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);

    /// <summary>The axis-aligned bounds of a transformed rectangle.</summary>
    public static SKRect Covered(in Matrix3x2 matrix, SKRect rect)
    {
        Vector2 a = Vector2.Transform(new(rect.Left, rect.Top), matrix);
        Vector2 b = Vector2.Transform(new(rect.Right, rect.Top), matrix);
        Vector2 c = Vector2.Transform(new(rect.Right, rect.Bottom), matrix);
        Vector2 d = Vector2.Transform(new(rect.Left, rect.Bottom), matrix);
        var from = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d));
        var to = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
        return new(from.X, from.Y, to.X, to.Y);
    }

    /// <summary>The intersection; empty when there is none.</summary>
    public static SKRect Common(SKRect a, SKRect b) => a.IntersectsWith(b) ? SKRect.Intersect(a, b) : default;

    /// <summary>The rectangle around both; an empty one adds nothing.</summary>
    public static SKRect Joined(SKRect a, SKRect b)
    {
        if (a.IsEmpty)
            return b;
        if (b.IsEmpty)
            return a;
        return SKRect.Union(a, b);
    }

    /// <summary>The colour of a paint that only fades what it draws.</summary>
    public static SKColor Fading(float alpha) => SKColors.White.WithAlpha(Colour.ToByte(alpha));

    /// <summary>A paint that multiplies the colours of an image.</summary>
    public static SKPaint Tinted(Colour tint)
    {
        var paint = new SKPaint { IsAntialias = true, Color = Fading(tint.A) };
        if (tint.WithAlpha(1) != Colour.White)
            paint.ColorFilter = SKColorFilter.CreateBlendMode(tint.WithAlpha(1).ToSkia(), SKBlendMode.Modulate);
        return paint;
    }

    /// <summary>A decoder for PNG, JPG and the like; null when the bytes are no picture.</summary>
    public static SKCodec? OpenDecoder(byte[] file)
    {
        // A few bytes from a server can claim any size; beyond this the size of the buffer would overflow.
        const long MostPixels = 8192 * 8192;
        if (PictureFile.Plain(file) is not { } plain)
            return null;
        using var data = SKData.CreateCopy(plain);
        var codec = SKCodec.Create(data);
        if (codec is null || (long)codec.Info.Width * codec.Info.Height <= MostPixels)
            return codec;
        codec.Dispose();
        return null;
    }
}
