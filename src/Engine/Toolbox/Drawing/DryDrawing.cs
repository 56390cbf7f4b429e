namespace Hexmarch.Engine;

using Hexmarch.Engine.Rendering;
using SkiaSharp;

/// <summary>Does the main thread's share of drawing a frame, without a call to the GL driver. For measuring.</summary>
public sealed class DryDrawing : IDisposable
{
    private readonly SKNoDrawCanvas _screen = new(GameWindow.Size.X, GameWindow.Size.Y);

    /// <summary>Of the scene in the last frame, dry or real, over all cameras and the shadow map.</summary>
    public static int DrawCalls => Renderer.DrawList.Calls.Count;
    public static int Triangles =>
        Renderer.DrawList.Calls.Sum(call => call.Count * (call.Mesh?.Triangles.Count ?? 1)) / 3;

    public void Draw()
    {
        Renderer.BuildDrawList();
        // Cameras that draw once, or now and then, wait for this.
        foreach (var pass in Renderer.DrawList.Passes)
            pass.Camera?.Target?.Changed();
        Overlays.Paint(_screen, static size => SKSurface.Create(new SKImageInfo(size.Width, size.Height)));
    }

    public void Dispose()
    {
        Overlays.DropPictures();
        _screen.Dispose();
    }
}
