namespace Hexmarch.Engine;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// A texture for surfaces and the UI: a <see cref="Picture"/> of pixels, a <see cref="Photo"/> from a file, a vector
/// <see cref="Icon"/>, or a camera's render texture.
/// </summary>
public abstract class Texture : IShared
{
    public abstract int Width { get; }
    public abstract int Height { get; }

    /// <summary>A version counter of the content.</summary>
    public int Version { get; private set; }

    public void Changed() => Version++;

    /// <summary>Paints all of it into the target, every colour multiplied by the tint.</summary>
    public virtual void Paint(SKCanvas canvas, SKRect target, Colour tint) { }

    /// <summary>The alpha at a normalised point; 0, 0 is the lower left.</summary>
    public virtual float AlphaAt(Vector2 part) => 1;

    /// <summary>Reads PNG, JPG or SVG, told apart by their first bytes; none when it is no picture.</summary>
    public static Texture? Read(byte[] file)
    {
        var start = file.AsSpan().TrimStart(" \r\n\t\uFEFF"u8);
        return start.StartsWith("<"u8) ? Icon.Read(System.Text.Encoding.UTF8.GetString(start)) : Photo.Read(file);
    }

    /// <summary>Rasterises it, for example an icon for a flag in the 3D world.</summary>
    public Picture ToPicture(int width, int height) =>
        Picture.Painted(width, height, canvas => Paint(canvas, SKRect.Create(width, height), Colour.White));
}
