namespace Hexmarch.Engine;

using Hexmarch.Engine.Painting;
using Hexmarch.Engine.Rendering;
using SkiaSharp;

/// <summary>A render texture that a camera draws into in every frame: a minimap, a portrait, a magnifier.</summary>
public sealed class CameraPicture(int width, int height) : Texture
{
    private int _emptyVersion;

    public override int Width => width;
    public override int Height => height;

    /// <summary>Nothing has been drawn into it yet, or since it lost its GPU memory.</summary>
    public bool IsEmpty => Version == _emptyVersion;

    /// <summary>Resizes it with the next frame.</summary>
    public void Resize(int newWidth, int newHeight)
    {
        width = Math.Max(1, newWidth);
        height = Math.Max(1, newHeight);
    }

    /// <summary>Blits another texture into this one through the material's shader, for example a blur.</summary>
    public void Copy(Texture from, Material? through = null)
    {
        if (!GameWindow.IsOpen)
            return;
        Renderer.Copy(from, this, through);
        Changed();
    }

    /// <summary>
    /// Fills it with a shader that needs no input texture, only the material's uniforms and the time.
    /// </summary>
    public void Fill(Material material)
    {
        if (!GameWindow.IsOpen)
            return;
        Renderer.Fill(this, material);
        Changed();
    }

    /// <summary>Frees its GPU memory now, and not after seconds without use. Used again, it starts empty.</summary>
    public void Release()
    {
        if (GameWindow.IsOpen)
            Renderer.Release(this);
    }

    /// <summary>New GPU memory holds nothing of what was drawn before.</summary>
    internal GpuTarget MakeTarget()
    {
        _emptyVersion = Version;
        return new(width, height);
    }

    /// <summary>Reads the pixels back from the GPU; empty without a window.</summary>
    public Picture Read() => GameWindow.IsOpen ? Renderer.Read(this) : new(width, height);

    /// <summary>Shows in interfaces what the camera saw last.</summary>
    public override void Paint(SKCanvas canvas, SKRect target, Colour tint)
    {
        const uint Texture2D = 0x0DE1;
        const uint Rgba8 = 0x8058;
        if (WindowPainter.Context is not { } context)
            return;
        using var seen = new GRBackendTexture(
            width,
            height,
            false,
            new GRGlTextureInfo(Texture2D, Renderer.IdOf(this), Rgba8)
        );
        using var image = SKImage.FromTexture(context, seen, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        if (image is null)
            return;
        using var paint = Skia.Tinted(tint);
        canvas.DrawImage(image, target, new SKSamplingOptions(SKFilterMode.Linear), paint);
    }
}
