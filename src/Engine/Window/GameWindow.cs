namespace Hexmarch.Engine;

using System.Diagnostics;
using Hexmarch.Engine.Rendering;
using Raylib_cs;

/// <summary>
/// The program's window: one at a time, opened, run and closed on one thread. Each frame reads the devices, steps the
/// game and swaps the buffers. Frames go on while it is minimised or covered.
/// </summary>
public static class GameWindow
{
    /// <summary>The cap on a frame's delta time: after a hitch, things go on from where they were.</summary>
    private const double LongestFrame = 0.25;

    /// <summary>A frame that took this long means that the machine slept.</summary>
    private const double SuspensionSeconds = 5;

    public static bool IsOpen { get; private set; }

    /// <summary>After a failed <see cref="Open"/>: true when there is a display, so that OpenGL was what failed.</summary>
    public static bool FoundDisplay => NativeWindow.FoundDisplay;

    /// <summary>The graphics driver with its version, for the log; empty before a window has opened.</summary>
    public static string Driver => NativeWindow.Driver;

    /// <summary>
    /// Pixels of the picture. A minimised window has none: the last real size stays, so that nothing has to be laid out
    /// for a window of no size. Without a window it is the size that one would have.
    /// </summary>
    public static Vector2Int Size { get; private set; } = new(1280, 720);

    /// <summary>False when this machine has no display or no OpenGL 3.3.</summary>
    public static bool Open(string title, int width = 1280, int height = 720)
    {
        if (IsOpen)
            throw new InvalidOperationException("the window is open already");
        if (!NativeWindow.Open(title, width, height))
            return false;

        IsOpen = true;
        Devices.Listen();
        ReadSize();
        if (NativeWindow.IsSoftwareGl)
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
        Renderer.ReleaseAll();
        Devices.Forget();
        NativeWindow.Close();
    }

    /// <summary>Connects a newly begun stage to this window: input, rendering and audio.</summary>
    public static void ShowStage()
    {
        Stage.At(FrameStep.Input, Controls.Step, order: -100);
        Stage.At(FrameStep.Input, static () => App.Step(NativeWindow.IsFocused), order: -90);
        Stage.At(FrameStep.Drawing, Renderer.Draw);
        Stage.At(FrameStep.Layout, AudioDevice.Step, order: 1000);
    }

    public static void Resize(int width, int height)
    {
        if (IsOpen)
        {
            NativeWindow.Resize(width, height);
            ReadSize();
        }
        else if (width > 0 && height > 0)
        {
            Size = new(width, height);
        }
    }

    /// <summary>
    /// Runs frames until the player closes the window or the game quits. <paramref name="step"/> gets the seconds since
    /// its last call.
    /// </summary>
    /// <param name="until">Another reason to stop, asked before every frame.</param>
    public static void Run(Action<float> step, Func<bool>? until = null)
    {
        var last = Stopwatch.GetTimestamp();
        while (App.ExitCode is null && until?.Invoke() != true)
        {
            var start = Stopwatch.GetTimestamp();
            Devices.Read(drawMeanwhile: DrawNext);
            DrawNext();
            WaitForNextFrame(start);
        }

        void DrawNext()
        {
            var now = Stopwatch.GetTimestamp();
            var seconds = Stopwatch.GetElapsedTime(last, now).TotalSeconds;
            last = now;
            if (seconds > SuspensionSeconds)
                App.NoteSuspension();
            DrawFrame(step, (float)Math.Min(seconds, LongestFrame));
        }
    }

    /// <summary>One frame in which exactly so much time passes. The real mouse and keyboard are ignored.</summary>
    public static void Turn(Action<float> step, float seconds)
    {
        Devices.Ignore();
        DrawFrame(step, seconds);
    }

    /// <summary>
    /// Reads back what this frame has drawn so far. Call it at the end of a step: the buffer swap discards it.
    /// </summary>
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

    private static void DrawFrame(Action<float> step, float seconds)
    {
        ReadSize();
        Stage.IsSeen = !NativeWindow.IsMinimized;
        Rlgl.Viewport(0, 0, Size.X, Size.Y);
        Rlgl.SetMatrixProjection(Raymath.MatrixOrtho(0, Size.X, Size.Y, 0, 0, 1));
        try
        {
            step(seconds);
        }
        finally
        {
            Rlgl.DrawRenderBatchActive();
            NativeWindow.SwapBuffers();
        }
    }

    private static void WaitForNextFrame(long frameStart)
    {
        if (Display.FrameRate <= 0)
            return;
        // The next swap waits for the screen anyway. A longer wait here would miss every other picture of 75 a second.
        var share = NativeWindow.FollowsScreen ? 0.75 : 1;
        var left = TimeSpan.FromSeconds(share / Display.FrameRate) - Stopwatch.GetElapsedTime(frameStart);
        if (left > TimeSpan.Zero)
            SDL.SDL3.SDL_DelayPrecise((ulong)left.TotalNanoseconds);
    }

    private static void ReadSize()
    {
        var size = NativeWindow.Size;
        if (size is { X: > 0, Y: > 0 } && !NativeWindow.IsMinimized)
            Size = size;
    }
}
