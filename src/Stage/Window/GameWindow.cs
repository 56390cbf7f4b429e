namespace Hexmarch;

using Hexmarch.Rendering;
using Raylib_cs;

/// <summary>
/// The program's window: one at a time, opened, turned and closed on one thread. Each turn reads the devices, steps the
/// game and shows its picture. It goes on turning while it is minimised or covered.
/// </summary>
public static class GameWindow
{
    private static Vector2Int _size;

    public static bool IsOpen { get; private set; }
    /// <summary>The player wants to leave, or the game does. <see cref="Run"/> ends with this turn.</summary>
    public static bool IsClosing { get; set; }

    /// <summary>
    /// Pixels of the picture. A minimised window has none: the last real size stays, so that nothing has to be laid out
    /// for a window of no size.
    /// </summary>
    public static Vector2Int Size => _size;

    /// <summary>False when this machine has no screen; the log then says why.</summary>
    public static bool Open(string title, int width = 1280, int height = 720)
    {
        if (IsOpen) throw new InvalidOperationException("the window is open already");
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | ConfigFlags.Msaa4xHint);
        Raylib.InitWindow(width, height, title);
        if (!Raylib.IsWindowReady()) return false;

        Raylib.SetExitKey(KeyboardKey.Null);
        IsOpen = true;
        IsClosing = false;
        _size = new(width, height);
        return true;
    }

    public static void Close()
    {
        if (!IsOpen) return;
        IsOpen = false;
        WindowPainter.Forget();
        Renderer.Forget();
        Raylib.CloseWindow();
    }

    /// <summary>
    /// The stage that has just begun takes the player's input from here and shows itself in this window.
    /// </summary>
    public static void ShowStage()
    {
        Stage.At(FrameStep.Input, Controls.Step, order: -100);
        Stage.At(FrameStep.Drawing, Renderer.Draw);
    }

    public static void Resize(int width, int height)
    {
        Raylib.SetWindowSize(width, height);
        Raylib.PollInputEvents();
        ReadSize();
    }

    /// <summary>Turns until the window is closed. <paramref name="step"/> gets the seconds since its last call.</summary>
    public static void Run(Action<float> step)
    {
        var last = Raylib.GetTime();
        while (!IsClosing)
        {
            var now = Raylib.GetTime();
            Turn(step, (float)(now - last));
            last = now;
        }
    }

    /// <summary>One turn that tells the game that so much time has passed, whatever the clock says.</summary>
    public static void Turn(Action<float> step, float seconds, bool readDevices = true)
    {
        ReadSize();
        if (readDevices) Devices.Read(_size.Y);
        Raylib.BeginDrawing();
        try { step(seconds); }
        finally { Raylib.EndDrawing(); }
        IsClosing |= Raylib.WindowShouldClose();
    }

    /// <summary>What this turn has drawn so far. Call it at the end of a step: once shown, a picture is gone.</summary>
    public static unsafe Picture ReadPicture()
    {
        Rlgl.DrawRenderBatchActive();
        var pixels = Rlgl.ReadScreenPixels(_size.X, _size.Y);
        try { return new(_size.X, _size.Y, new ReadOnlySpan<byte>(pixels, _size.X * _size.Y * 4).ToArray()); }
        finally { Raylib.MemFree(pixels); }
    }

    private static void ReadSize()
    {
        var size = new Vector2Int(Raylib.GetScreenWidth(), Raylib.GetScreenHeight());
        if (size is { X: > 0, Y: > 0 } && !Raylib.IsWindowMinimized()) _size = size;
    }
}
