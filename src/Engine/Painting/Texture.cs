namespace Hexmarch.Engine;

using System.Numerics;
using SkiaSharp;

/// <summary>
/// What can be laid on a surface or shown in an interface: a <see cref="Picture"/> of pixels, an <see cref="Icon"/> of
/// outlines, or what a camera sees.
/// </summary>
public abstract class Texture : IShared
{
    public abstract int Width { get; }
    public abstract int Height { get; }

    /// <summary>Another number after every change of the content.</summary>
    public int Version { get; private set; }

    public void Changed() => Version++;

    /// <summary>Paints all of it into the target, every colour multiplied by the tint.</summary>
    public virtual void Paint(SKCanvas canvas, SKRect target, Colour tint) { }

    /// <summary>How opaque it is at a part of it, from 0, 0 at the lower left to 1, 1.</summary>
    public virtual float AlphaAt(Vector2 part) => 1;

    /// <summary>Reads PNG, JPG or SVG, told apart by their first bytes; none when it is no picture.</summary>
    public static Texture? Read(byte[] file)
    {
        var start = file.AsSpan().TrimStart(" \r\n\t\uFEFF"u8);
        return start.StartsWith("<"u8) ? Icon.Read(System.Text.Encoding.UTF8.GetString(start)) : Picture.Read(file);
    }

    /// <summary>The same as pixels, for example an icon on a flag of the 3D world.</summary>
    public Picture ToPicture(int width, int height) =>
        Picture.Painted(width, height, canvas => Paint(canvas, SKRect.Create(width, height), Colour.White));
}
