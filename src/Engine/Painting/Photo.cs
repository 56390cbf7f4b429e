namespace Hexmarch.Engine;

using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// A JPG file for an interface, decoded only as finely as it is painted. On a small tile it takes a sixteenth of the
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
        using var codec = Open(file);
        return codec is null ? null : new(file, codec.Info.Size);
    }

    /// <summary>Frees the pixels. They are decoded again if the photo is shown once more.</summary>
    public void Release()
    {
        _decoded?.Dispose();
        _decoded = null;
    }

    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        var onScreen = canvas.TotalMatrix.MapRect(target);
        var neededWidth = Math.Min(Width, onScreen.Width);
        if (_decoded is null || _decoded.Width < neededWidth)
        {
            Release();
            _decoded = Decode(neededWidth);
        }
        using var paint = Skia.Tinted(tint);
        canvas.DrawImage(_decoded, target, Skia.Smooth, paint);
    }

    private SKImage Decode(float neededWidth)
    {
        var scale = SmallestScale;
        while (Width * scale < neededWidth)
            scale *= 2;
        using var codec = Open(_file)!;
        var size = codec.GetScaledDimensions(scale);
        using var bitmap = new SKBitmap(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        // What a damaged file lacks stays transparent.
        bitmap.Erase(SKColors.Transparent);
        codec.GetPixels(bitmap.Info, bitmap.GetPixels());
        bitmap.SetImmutable();
        return SKImage.FromBitmap(bitmap);
    }

    private static SKCodec? Open(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        return SKCodec.Create(data);
    }
}
