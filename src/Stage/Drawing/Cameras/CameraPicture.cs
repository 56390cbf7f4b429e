namespace Hexmarch;

using Hexmarch.Painting;
using Hexmarch.Rendering;
using SkiaSharp;

/// <summary>A picture that a camera paints anew in every frame: a minimap, a portrait, a magnifier.</summary>
public sealed class CameraPicture(int width, int height) : Texture
{
    private const uint Texture2D = 0x0DE1, Rgba8 = 0x8058;

    public override int Width => width;
    public override int Height => height;

    /// <summary>Takes another size with the next frame.</summary>
    public void Resize(int newWidth, int newHeight) => (width, height) = (Math.Max(1, newWidth), Math.Max(1, newHeight));

    /// <summary>What the camera saw last, to be kept or saved; empty without a window.</summary>
    public Picture Read() => GameWindow.IsOpen ? Renderer.Read(this) : new(width, height);

    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        if (WindowPainter.Context is not { } context) return;
        using var texture = new GRBackendTexture(width, height, false, new GRGlTextureInfo(Texture2D, Renderer.IdOf(this), Rgba8));
        using var image = SKImage.FromTexture(context, texture, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var paint = new SKPaint { Color = SKColors.White.WithAlpha(tint.ToSkia().Alpha) };
        canvas.DrawImage(image, target, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }
}
