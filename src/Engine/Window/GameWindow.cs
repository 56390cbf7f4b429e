namespace Hexmarch.Engine;

using Hexmarch.Engine.Rendering;
using Raylib_cs;

/// <summary>
/// The program's window: one at a time, opened, turned and closed on one thread. Each turn reads the devices, steps the
/// game and shows its picture. It goes on turning while it is minimised or covered.
/// </summary>
public static class GameWindow
{
    /// <summary>No frame is told to be longer: after a hitch, things go on from where they were.</summary>
    private const double LongestFrame = 0.25;

    /// <summary>A frame that took this long means that the machine slept.</summary>
    private const double StandstillSeconds = 5;

    public static bool IsOpen { get; private set; }

    /// <summary>
    /// Pixels of the picture. A minimised window has none: the last real size stays, so that nothing has to be laid out
    /// for a window of no size. Without a window it is the size that one would have.
    /// </summary>
    public static Vector2Int Size { get; private set; } = new(1280, 720);

    /// <summary>False when this machine has no screen.</summary>
    public static bool Open(string title, int width = 1280, int height = 720)
    {
        if (IsOpen)
            throw new InvalidOperationException("the window is open already");
        Raylib.SetTraceLogLevel(TraceLogLevel.Warning);
        Raylib.SetConfigFlags(ConfigFlags.ResizableWindow | ConfigFlags.AlwaysRunWindow | ConfigFlags.Msaa4xHint);
        if (!Screens.Open(() => Raylib.InitWindow(width, height, title)) || !Raylib.IsWindowReady())
            return false;

        Raylib.SetExitKey(KeyboardKey.Null);
        IsOpen = true;
        Size = new(width, height);
        if (Screens.EaseWithoutCard())
            Display.Quality = 0;
        Display.WhenOpened();
        return true;
    }

    public static void Close()
    {
        if (!IsOpen)
            return;
        IsOpen = false;
        AudioDevice.Close();
        WindowPainter.Forget();
        Renderer.Forget();
        Raylib.CloseWindow();
    }

    /// <summary>The stage that has just begun takes the player's input from here and shows itself in this window.</summary>
    public static void ShowStage()
    {
        Stage.At(FrameStep.Input, Controls.Step, order: -100);
        Stage.At(FrameStep.Input, static () => App.Step(Raylib.IsWindowFocused()), order: -90);
        Stage.At(FrameStep.Drawing, Renderer.Draw);
        Stage.At(FrameStep.Layout, AudioDevice.Step, order: 1000);
    }

    public static void Resize(int width, int height)
    {
        if (IsOpen)
        {
            Raylib.SetWindowSize(width, height);
            Raylib.PollInputEvents();
            ReadSize();
        }
        else if (width > 0 && height > 0)
        {
            Size = new(width, height);
        }
    }

    /// <summary>
    /// Turns until the player closes the window or the game quits. <paramref name="step"/> gets the seconds since its last call.
    /// </summary>
    public static void Run(Action<float> step)
    {
        var last = Raylib.GetTime();
        while (App.ExitCode is null)
        {
            var now = Raylib.GetTime();
            var seconds = now - last;
            last = now;
            if (seconds > StandstillSeconds)
                App.StoodStill();
            Devices.Read(Size.Y);
            Turn(step, (float)Math.Min(seconds, LongestFrame));
            if (Raylib.WindowShouldClose())
                App.Quit();
        }
    }

    /// <summary>One turn that tells the game that so much time has passed, whatever the clock and the devices say.</summary>
    public static void Turn(Action<float> step, float seconds)
    {
        ReadSize();
        Stage.IsSeen = !Raylib.IsWindowMinimized();
        Raylib.BeginDrawing();
        try
        {
            step(seconds);
        }
        finally
        {
            Raylib.EndDrawing();
        }
    }

    /// <summary>What this turn has drawn so far. Call it at the end of a step: once shown, a picture is gone.</summary>
    public static unsafe Picture ReadPicture()
    {
        Rlgl.DrawRenderBatchActive();
        var pixels = Rlgl.ReadScreenPixels(Size.X, Size.Y);
        try
        {
            return new(Size.X, Size.Y, new ReadOnlySpan<byte>(pixels, Size.X * Size.Y * 4).ToArray());
        }
        finally
        {
            Raylib.MemFree(pixels);
        }
    }

    private static void ReadSize()
    {
        var size = new Vector2Int(Raylib.GetScreenWidth(), Raylib.GetScreenHeight());
        if (size is { X: > 0, Y: > 0 } && !Raylib.IsWindowMinimized())
            Size = size;
    }
}
