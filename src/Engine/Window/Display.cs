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
/// The player's screen and how much of it we use. Everything may be asked and set without a window too; then it is only
/// remembered, and takes effect when one opens.
/// </summary>
public static class Display
{
    private static Vector2Int _resolution = new(1920, 1080);
    private static float _density = 96;

    /// <summary>Pixels of what is drawn: the window's.</summary>
    public static Vector2Int Size => GameWindow.Size;

    /// <summary>Pixels of the whole screen on which the window lies.</summary>
    public static Vector2Int Resolution
    {
        get => (GameWindow.IsOpen ? NativeWindow.DisplaySize : null) ?? _resolution;
        set => _resolution = value;
    }

    /// <summary>Pixels an inch; 0 when the screen does not tell.</summary>
    public static float Density
    {
        get => GameWindow.IsOpen ? NativeWindow.Dpi : _density;
        set => _density = value;
    }

    public static ScreenOrientation Orientation { get; set; } = ScreenOrientation.LandscapeLeft;

    public static bool IsFullScreen { get; private set; }

    /// <summary>0 has no shadows, 1 coarse ones, 2 fine ones.</summary>
    public static int Quality { get; set; } = 2;

    /// <summary>Most frames a second.</summary>
    public static int FrameRate { get; set; } = 60;

    /// <summary>
    /// The part of the window's width and height that the 3D world is drawn with before it is stretched: below 1 a slow
    /// machine gains speed, while texts stay sharp. At 2 the edges of everything are smoothest.
    /// </summary>
    public static float RenderScale { get; set; } = 1;

    /// <summary>
    /// A window of this size; or the full screen, which always keeps its own pixels: then the world is drawn as finely
    /// as the size says.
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

    internal static void WhenOpened()
    {
        if (IsFullScreen)
            NativeWindow.SetFullScreen(true);
    }
}
