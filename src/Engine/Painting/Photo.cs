namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// A JPG or PNG file, decoded for each place only as finely as it is painted there. On a small tile it takes a fiftieth
/// of the memory of a <see cref="Picture"/>, and of the time to upload it.
/// </summary>
public sealed class Photo : Texture
{
    /// <summary>The JPG decoder can scale a picture to any number of eighths.</summary>
    private const int Eighths = 8;

    /// <summary>
    /// Nobody sees that a picture is so much coarser than its place. It spares a page that grows as it opens another decoding.
    /// </summary>
    private const float Tolerance = 1.05f;

    private static readonly SKSamplingOptions Linear = new(SKFilterMode.Linear);

    private readonly byte[] _file;

    /// <summary>By the number of eighths.</summary>
    private readonly SKImage?[] _decoded = new SKImage?[Eighths + 1];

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

    /// <summary>Decodes it for a place of so many pixels on another thread, ahead of its first painting there.</summary>
    public async Task Prepare(Vector2 place)
    {
        var eighths = EighthsFor(place);
        if (Find(eighths) is not null)
            return;
        var image = await Task.Run(() => Decode(eighths));
        if (_decoded[eighths] is null)
            _decoded[eighths] = image;
        else
            image.Dispose();
    }

    /// <summary>Frees the pixels. They are decoded again if the photo is shown once more.</summary>
    public void Release()
    {
        foreach (var image in _decoded)
            image?.Dispose();
        Array.Clear(_decoded);
    }

    public override float AlphaAt(Vector2 part)
    {
        var finest = Array.Find(_decoded, image => image is not null) ?? Decoded(place: default);
        using var pixels = finest.PeekPixels();
        var x = Math.Clamp((int)(part.X * pixels.Width), 0, pixels.Width - 1);
        var y = Math.Clamp((int)((1 - part.Y) * pixels.Height), 0, pixels.Height - 1);
        return pixels.GetPixelAlpha(x, y);
    }

    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        var onScreen = canvas.TotalMatrix.MapRect(target);
        using var paint = Skia.Tinted(tint);
        // It has once to twice the pixels of its place, so it needs no mipmaps.
        canvas.DrawImage(Decoded(new(onScreen.Width, onScreen.Height)), target, Linear, paint);
    }

    private SKImage Decoded(Vector2 place)
    {
        var eighths = EighthsFor(place);
        return Find(eighths) ?? (_decoded[eighths] = Decode(eighths));
    }

    /// <summary>One that is fine enough, and has no more than twice the pixels in each direction.</summary>
    private SKImage? Find(int eighths)
    {
        for (var finer = eighths; finer <= Math.Min(eighths * 2, Eighths); finer++)
        {
            if (_decoded[finer] is { } image)
                return image;
        }
        return null;
    }

    private int EighthsFor(Vector2 place)
    {
        var neededWidth = Math.Max(place.X, place.Y * Width / Height) / Tolerance;
        return Math.Clamp((int)MathF.Ceiling(neededWidth * Eighths / Width), 1, Eighths);
    }

    private SKImage Decode(int eighths)
    {
        var scale = (float)eighths / Eighths;
        var size = new SKSizeI((int)MathF.Ceiling(Width * scale), (int)MathF.Ceiling(Height * scale));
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
