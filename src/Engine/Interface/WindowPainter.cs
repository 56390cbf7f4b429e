namespace Hexmarch.Engine;

using Hexmarch.Engine.Rendering;
using Raylib_cs;
using SkiaSharp;

/// <summary>
/// Lets Skia paint into the window over the 3D scene. Skia and rlgl share one OpenGL context and each caches its state:
/// Skia's cache is reset before painting, and rlgl's state is restored afterwards.
/// </summary>
internal static class WindowPainter
{
    private const uint Rgba8 = 0x8058;

    /// <summary>
    /// Software GL keeps almost 1 MB for each shader program. The menu's pages use so many; those of a battle or the editor
    /// make room for them.
    /// </summary>
    private const int ProgramsOfAMenu = 48,
        UsualPrograms = 256;

    private static GRBackendRenderTarget? _target;
    private static SKSurface? _screen;

    /// <summary>Skia's GPU context; null before the first painting.</summary>
    public static GRContext? Context { get; private set; }

    public static void Paint(Action<SKCanvas, Func<SKSizeI, SKSurface>> paint)
    {
        Rlgl.DrawRenderBatchActive();
        Context ??= GRContext.CreateGl(
            GRGlInterface.Create(NativeWindow.GlFunction),
            new() { RuntimeProgramCacheSize = NativeWindow.IsSoftwareGl ? ProgramsOfAMenu : UsualPrograms }
        );
        Context.ResetContext();
        var size = GameWindow.Size;
        if (_screen is null || (_target!.Width, _target.Height) != (size.X, size.Y))
        {
            _screen?.Dispose();
            _target?.Dispose();
            _target = new(size.X, size.Y, 0, 8, new GRGlFramebufferInfo(0, Rgba8));
            _screen = SKSurface.Create(Context, _target, GRSurfaceOrigin.BottomLeft, SKColorType.Rgba8888);
        }
        try
        {
            paint(_screen.Canvas, MakeSurface);
        }
        finally
        {
            _screen.Flush();
            Context.Flush();
            GlState.Restore();
        }
    }

    /// <summary>Whether it covers a quarter of the window.</summary>
    public static bool IsLarge(SKSizeI size) => size.Width * size.Height * 4 >= GameWindow.Size.X * GameWindow.Size.Y;

    /// <summary>
    /// It may be larger than asked for. All large ones have one size, so that a page takes over the memory of those before
    /// it, and a dialog that grows that of its last frame: software GL needs milliseconds for each new megabyte.
    /// </summary>
    private static SKSurface MakeSurface(SKSizeI size)
    {
        // A cached picture has a margin of one pixel.
        if (IsLarge(size))
            size = new(Math.Max(size.Width, GameWindow.Size.X + 2), Math.Max(size.Height, GameWindow.Size.Y + 2));
        return SKSurface.Create(
            Context,
            budgeted: false,
            new SKImageInfo(size.Width, size.Height, SKColorType.Rgba8888, SKAlphaType.Premul)
        );
    }

    /// <summary>Frees Skia's GPU resources before the window closes.</summary>
    public static void Forget()
    {
        if (Context is null)
            return;
        Overlays.DropPictures();
        _screen?.Dispose();
        _target?.Dispose();
        Context.Dispose();
        _screen = null;
        _target = null;
        Context = null;
    }
}
