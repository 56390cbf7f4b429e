namespace Hexmarch.Engine;

using System.Runtime.InteropServices;
using Hexmarch.Engine.Painting;
using SkiaSharp;

/// <summary>
/// An RGBA texture in main memory: four bytes a pixel (red, green, blue, alpha), rows from the top. Change it through
/// <see cref="Set"/>; whatever shows it then shows the new one.
/// </summary>
public sealed class Picture(int width, int height, byte[] pixels) : Texture
{
    /// <summary>
    /// A page of the workshop decodes a dozen at once, and a few bytes from a stranger can unpack to any size.
    /// </summary>
    private const int MostPixelsOfAFile = 1024 * 1024;

    private (int Version, SKImage Image)? _painted;

    public Picture(int width, int height)
        : this(width, height, new byte[width * height * 4]) { }

    public override int Width => width;
    public override int Height => height;
    public byte[] Pixels => pixels;

    private SKImageInfo Info => new(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul);

    public Colour this[int x, int y]
    {
        get
        {
            var at = (y * width + x) * 4;
            return Colour.FromBytes(pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3]);
        }
    }

    /// <summary>Reads PNG, JPG and the like; nothing when the bytes are no picture, or a huge one.</summary>
    public static new unsafe Picture? Read(byte[] file)
    {
        using var codec = Skia.OpenDecoder(file);
        if (codec is null || codec.Info.Width * codec.Info.Height > MostPixelsOfAFile)
            return null;
        var picture = new Picture(codec.Info.Width, codec.Info.Height);
        fixed (byte* to = picture.Pixels)
        {
            return codec.GetPixels(picture.Info, (nint)to) is SKCodecResult.Success or SKCodecResult.IncompleteInput
                ? picture
                : null;
        }
    }

    /// <summary>Paints a new picture of this size on a transparent background.</summary>
    internal static unsafe Picture Painted(int width, int height, Action<SKCanvas> paint)
    {
        using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        surface.Canvas.Clear(SKColors.Transparent);
        paint(surface.Canvas);
        using var image = surface.Snapshot();
        var picture = new Picture(image.Width, image.Height);
        fixed (byte* to = picture.Pixels)
            image.ReadPixels(picture.Info, (nint)to);
        return picture;
    }

    /// <summary>Replaces size and content.</summary>
    public void Set(int newWidth, int newHeight, byte[] newPixels)
    {
        width = newWidth;
        height = newHeight;
        pixels = newPixels;
        Changed();
    }

    /// <summary>Frees the cached Skia image. It is rebuilt when the picture is shown again.</summary>
    public void Release()
    {
        _painted?.Image.Dispose();
        _painted = null;
    }

    public byte[] ToPng() => Encode(SKEncodedImageFormat.Png, 100);

    /// <param name="quality">from 0 to 100</param>
    public byte[] ToJpg(int quality) => Encode(SKEncodedImageFormat.Jpeg, quality);

    private byte[] Encode(SKEncodedImageFormat format, int quality)
    {
        using var image = SKImage.FromPixelCopy(Info, pixels);
        using var data = image.Encode(format, quality);
        return data.ToArray();
    }

    public override float AlphaAt(System.Numerics.Vector2 part) =>
        this[
            Math.Clamp((int)(part.X * width), 0, width - 1),
            Math.Clamp((int)((1 - part.Y) * height), 0, height - 1)
        ].A;

    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        if (_painted?.Version != Version)
        {
            _painted?.Image.Dispose();
            _painted = (Version, ShareWithSkia());
        }
        using var paint = Skia.Tinted(tint);
        canvas.DrawImage(_painted.Value.Image, target, Skia.Smooth, paint);
    }

    /// <summary>Without a copy, which would double the memory of a page full of pictures.</summary>
    private SKImage ShareWithSkia()
    {
        var pinned = GCHandle.Alloc(pixels, GCHandleType.Pinned);
        using var pixmap = new SKPixmap(Info, pinned.AddrOfPinnedObject());
        return SKImage.FromPixels(pixmap, (_, _) => pinned.Free());
    }
}
