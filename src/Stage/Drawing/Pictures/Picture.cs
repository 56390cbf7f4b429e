namespace Hexmarch;

using SkiaSharp;

/// <summary>
/// A picture in memory: four bytes a pixel (red, green, blue, alpha), rows from the top. Change it through
/// <see cref="Set"/>; whatever shows it then shows the new one.
/// </summary>
public sealed class Picture(int width, int height, byte[] pixels) : Texture
{
    public Picture(int width, int height) : this(width, height, new byte[width * height * 4]) { }

    public override int Width => width;
    public override int Height => height;
    public byte[] Pixels => pixels;

    public Colour this[int x, int y]
    {
        get
        {
            var at = (y * width + x) * 4;
            return Colour.FromBytes(pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3]);
        }
    }

    /// <summary>Reads PNG, JPG and the like; nothing when the bytes are no picture.</summary>
    public static Picture? Read(byte[] file)
    {
        using var bitmap = SKBitmap.Decode(file, new SKImageInfo(0, 0, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        return bitmap is null ? null : new(bitmap.Width, bitmap.Height, bitmap.Bytes);
    }

    /// <summary>Replaces size and content.</summary>
    public void Set(int newWidth, int newHeight, byte[] newPixels)
    {
        (width, height, pixels) = (newWidth, newHeight, newPixels);
        Changed();
    }

    public byte[] ToPng()
    {
        using var image = SKImage.FromPixelCopy(
            new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul), pixels);
        using var data = image.Encode(SKEncodedImageFormat.Png, 100);
        return data.ToArray();
    }
}
