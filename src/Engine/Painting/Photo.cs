namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// A JPG or PNG file, decoded only as finely as it is painted. On a small tile it takes a sixteenth of the
/// memory of a <see cref="Picture"/>, and of the time to upload it.
/// </summary>
public sealed class Photo : Texture
{
    /// <summary>The JPG decoder can halve a picture three times.</summary>
    private const float SmallestScale = 1 / 8f;

    private readonly byte[] _file;
    private SKImage? _decoded;

    private Photo(byte[] file, SKSizeI size)
    {
        _file = file;
        Width = size.Width;
        Height = size.Height;
    }

    public override int Width { get; }
    public override int Height { get; }

    /// <summary>Null when the bytes are no picture.</summary>
    public static new Photo? Read(byte[] file)
    {
        using var codec = Skia.OpenDecoder(file);
        return codec is null ? null : new(file, codec.Info.Size);
    }

    /// <summary>Decodes it ahead of the first painting, for a place so many pixels wide.</summary>
    public void Prepare(float width) => Decoded(width);

    /// <summary>Frees the pixels. They are decoded again if the photo is shown once more.</summary>
    public void Release()
    {
        _decoded?.Dispose();
        _decoded = null;
    }

    public override float AlphaAt(Vector2 part)
    {
        using var pixels = Decoded(neededWidth: 0).PeekPixels();
        var x = Math.Clamp((int)(part.X * pixels.Width), 0, pixels.Width - 1);
        var y = Math.Clamp((int)((1 - part.Y) * pixels.Height), 0, pixels.Height - 1);
        return pixels.GetPixelAlpha(x, y);
    }

    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        var onScreen = canvas.TotalMatrix.MapRect(target);
        var neededWidth = Math.Max(onScreen.Width, onScreen.Height * Width / Height);
        using var paint = Skia.Tinted(tint);
        canvas.DrawImage(Decoded(neededWidth), target, Skia.Smooth, paint);
    }

    /// <summary>The finest pixels that were needed so far serve every smaller place too.</summary>
    private SKImage Decoded(float neededWidth)
    {
        var scale = SmallestScale;
        while (scale < 1 && Width * scale < neededWidth)
            scale *= 2;
        var size = new SKSizeI((int)MathF.Ceiling(Width * scale), (int)MathF.Ceiling(Height * scale));
        if (_decoded is not null && _decoded.Width >= size.Width)
            return _decoded;
        Release();
        return _decoded = Decode(scale, size);
    }

    private SKImage Decode(float scale, SKSizeI size)
    {
        using var codec = Skia.OpenDecoder(_file)!;
        // The JPG decoder scales by itself, which is fast. The others answer the full size.
        var decodedSize = codec.GetScaledDimensions(scale);
        var layout = new SKImageInfo(decodedSize.Width, decodedSize.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        // What a damaged file lacks stays transparent.
        using var decoded = new SKBitmap(layout, SKBitmapAllocFlags.ZeroPixels);
        codec.GetPixels(decoded.Info, decoded.GetPixels());
        if (decodedSize == size)
            return ToImage(decoded);
        using var smaller = decoded.Resize(size, Skia.Smooth);
        return ToImage(smaller);
    }

    /// <summary>An image shares the pixels of an immutable bitmap; otherwise it copies them.</summary>
    private static SKImage ToImage(SKBitmap bitmap)
    {
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }
}
