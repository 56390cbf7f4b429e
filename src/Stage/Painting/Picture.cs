namespace Hexmarch.Painting;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// Something that can be shown in a rectangle: a photo, an icon of outlines, or what another part of the engine draws.
/// Interfaces, sprites and materials share it.
/// </summary>
public abstract class Picture
{
    public string Name { get; init; } = "";
    /// <summary>Width and height in the picture's own measure.</summary>
    public abstract Vector2 Size { get; }

    /// <summary>Draws the whole picture into the target. The tint multiplies every colour.</summary>
    public abstract void Draw(SKCanvas canvas, SKRect target, Colour tint);

    /// <summary>Reads PNG, JPG or SVG, told apart by their first bytes; none when it is no picture.</summary>
    public static Picture? Read(string name, byte[] bytes)
    {
        var start = bytes.AsSpan().TrimStart(" \r\n\t\uFEFF"u8);
        if (start.StartsWith("<"u8)) return IconPicture.Read(name, System.Text.Encoding.UTF8.GetString(start));
        return SKImage.FromEncodedData(bytes) is { } image ? new ImagePicture(image) { Name = name } : null;
    }

    /// <summary>The picture as rows of red, green, blue and alpha bytes, top row first, for a texture of the 3D world.</summary>
    public byte[] Pixels(int width, int height)
    {
        var info = new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        surface.Canvas.Clear(SKColors.Transparent);
        Draw(surface.Canvas, SKRect.Create(width, height), Colour.White);
        using var image = surface.Snapshot();
        var pixels = new byte[width * height * 4];
        unsafe
        {
            fixed (byte* to = pixels) image.ReadPixels(info.WithAlphaType(SKAlphaType.Unpremul), (nint)to);
        }
        return pixels;
    }
}

/// <summary>A picture of pixels. They may be replaced while it is on the screen; who shows it then paints again.</summary>
public sealed class ImagePicture(SKImage image) : Picture
{
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    public SKImage Image { get; set; } = image;
    public override Vector2 Size => new(Image.Width, Image.Height);

    public override void Draw(SKCanvas canvas, SKRect target, Colour tint)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White.WithAlpha(tint.ToSkia().Alpha) };
        if (tint.WithAlpha(1) != Colour.White)
            paint.ColorFilter = SKColorFilter.CreateBlendMode(tint.WithAlpha(1).ToSkia(), SKBlendMode.Modulate);
        canvas.DrawImage(Image, target, Smooth, paint);
    }
}
