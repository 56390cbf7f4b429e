namespace Hexmarch.Engine;

public enum ScreenOrientation
{
    Unknown,
    Portrait,
    PortraitUpsideDown,
    LandscapeLeft,
    LandscapeRight,
}

/// <summary>
/// The display and the window's settings. They can be read and set without a window too, and take effect when one
/// opens.
/// </summary>
public static class Display
{
    /// <summary>Pixels of what is drawn: the window's.</summary>
    public static Vector2Int Size => GameWindow.Size;

    /// <summary>Pixels of the whole screen on which the window lies.</summary>
    public static Vector2Int Resolution
    {
        get => (GameWindow.IsOpen ? NativeWindow.DisplaySize : null) ?? field;
        set;
    } = new(1920, 1080);

    /// <summary>Pixels of the largest window that the desktop has room for, beside its title bar and a task bar.</summary>
    public static Vector2Int LargestWindow => (GameWindow.IsOpen ? NativeWindow.LargestSize : null) ?? Resolution;

    /// <summary>Pixels per inch; 0 when unknown.</summary>
    public static float Density
    {
        get => GameWindow.IsOpen ? NativeWindow.Dpi : field;
        set;
    } = 96;

    /// <summary>Pictures that the screen shows in a second; 0 when unknown.</summary>
    public static float RefreshRate => GameWindow.IsOpen ? NativeWindow.RefreshRate : 0;

    public static ScreenOrientation Orientation { get; set; } = ScreenOrientation.LandscapeLeft;

    public static bool IsFullScreen { get; private set; }

    public static bool IsMinimized => GameWindow.IsOpen && NativeWindow.IsMinimized;
    public static bool IsMaximized => GameWindow.IsOpen && NativeWindow.IsMaximized;

    /// <summary>0 has no shadows, 1 coarse ones, 2 fine ones.</summary>
    public static int Quality { get; set; } = 2;

    /// <summary>The frame rate cap.</summary>
    public static int FrameRate { get; set; } = 60;

    /// <summary>
    /// The render scale of the 3D world. Below 1 a slow machine gains speed while texts stay sharp; 2 supersamples.
    /// </summary>
    public static float RenderScale { get; set; } = 1;

    /// <summary>
    /// A window of this size; or full screen, which keeps the display's resolution and sets the render scale from the
    /// size.
    /// </summary>
    public static void SetSize(int width, int height, bool fullScreen)
    {
        var wasFull = IsFullScreen;
        IsFullScreen = fullScreen;
        RenderScale = fullScreen ? Math.Clamp((float)width / Math.Max(1, Resolution.X), 0.25f, 1) : 1;
        if (GameWindow.IsOpen && fullScreen != wasFull)
            NativeWindow.SetFullScreen(fullScreen);
        if (fullScreen)
            return;
        GameWindow.Resize(width, height);
        if (GameWindow.IsOpen)
            NativeWindow.Centre();
    }

    /// <summary>As large as the desktop allows. The next <see cref="SetSize"/> ends it.</summary>
    public static void Maximize()
    {
        if (GameWindow.IsOpen)
            NativeWindow.Maximize();
    }

    internal static void WhenOpened()
    {
        if (IsFullScreen)
            NativeWindow.SetFullScreen(true);
    }
}
