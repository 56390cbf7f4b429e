namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>The display settings. Every choice is applied and saved at once.</summary>
public sealed partial class GameCenter
{
    public int GetQuality() => CacheTools.GetVal(CacheKey.QUALITY, Display.Quality, player: false);

    public int GetFull() => CacheTools.GetVal(CacheKey.FULL, Display.IsFullScreen ? 1 : 0, player: false);

    public int GetResolution() => CacheTools.GetVal(CacheKey.RESOLUTION, 75, player: false);

    public string GetSize() =>
        CacheTools.GetVal(CacheKey.SIZE, ScreenTools.GetName(ScreenTools.Type.Size, 0), player: false);

    public int GetFrameRate() => CacheTools.GetVal(CacheKey.FRAME_RATE, 60, player: false);

    public void UpdateQuality(int i)
    {
        LogTools.Info("UpdateQuality: {0}", [i]);
        Display.Quality = i;
        CacheTools.SetVal(CacheKey.QUALITY, i, player: false);
    }

    public void UpdateFrameRate(int i)
    {
        LogTools.Info("UpdateFrameRate: {0}", [i]);
        Display.FrameRate = i;
        CacheTools.SetVal(CacheKey.FRAME_RATE, i, player: false);
    }

    /// <summary>Full screen for a value above 0, windowed otherwise.</summary>
    public void UpdateFull(int i)
    {
        SystemInput.full = i > 0;
        SystemInput.resolution = new(Display.Resolution.X, Display.Resolution.Y);
        LogTools.Info("UpdateFull: {0} {1}", [i, SystemInput.full]);
        CacheTools.SetVal(CacheKey.FULL, i, player: false);
        if (i > 0 || !DataCache.HasKey(CacheKey.SIZE))
        {
            UpdateResolution(GetResolution());
        }
        else if (ParseSize(GetSize()) is { } size)
        {
            Display.SetSize(size.X, size.Y, fullScreen: false);
            if (CacheTools.GetVal(CacheKey.MAXIMIZED, false, player: false))
                Display.Maximize();
        }
    }

    /// <summary>Sets the resolution as a percentage of the display's width and height.</summary>
    public void UpdateResolution(int i)
    {
        LogTools.Info("UpdateResolution: {0}", [i]);
        var width = Display.Resolution.X;
        var height = Display.Resolution.Y;
        Display.SetSize((int)(i / 100f * width), (int)(i / 100f * height), GetFull() > 0);
        CacheTools.SetVal(CacheKey.RESOLUTION, i, player: false);
    }

    /// <summary>Sets the window size from a text such as "1280x720". Any other format is ignored.</summary>
    public void UpdateSize(string value)
    {
        LogTools.Info("UpdateSize: {0}", [value]);
        if (ParseSize(value) is not { } size)
            return;
        Display.SetSize(size.X, size.Y, GetFull() > 0);
        CacheTools.SetVal(CacheKey.SIZE, value, player: false);
        CacheTools.SetVal(CacheKey.MAXIMIZED, false, player: false);
    }

    /// <summary>The player may have dragged the window's edge: it opens again as it is now.</summary>
    public void KeepWindowSize()
    {
        if (!GameWindow.IsOpen || Display.IsFullScreen || Display.IsMinimized)
            return;
        CacheTools.SetVal(CacheKey.MAXIMIZED, Display.IsMaximized, player: false);
        // A maximised window keeps the size that it goes back to.
        if (!Display.IsMaximized)
            CacheTools.SetVal(CacheKey.SIZE, $"{Display.Size.X}x{Display.Size.Y}", player: false);
    }

    /// <summary>The render scale of the 3D world, in tenths.</summary>
    public void UpdateScale(int i) => Display.RenderScale = i / 10f;

    /// <summary>Sets the time scale: 0 pauses the game, 2 doubles its speed.</summary>
    public void ChangeSpeed(float value) => Stage.Clock.Scale = value;

    public void RecoverySpeed() => ChangeSpeed(1);

    /// <summary>A new player gets the system's language, and the largest listed window that leaves room on the screen.</summary>
    internal void ApplyFirstStartSettings()
    {
        if (!DataCache.HasKey(CacheKey.LANGUAGE))
            CacheTools.SetVal(CacheKey.LANGUAGE, Localization.GetLanguageString(), player: false);
        Localization.Instance.Refresh(GetLanguage());
        if (DataCache.HasKey(CacheKey.SIZE))
            return;
        // With a graphics card, full screen is as sharp as a window.
        if (Display.Quality > 0)
            CacheTools.SetVal(CacheKey.RESOLUTION, 100, player: false);
        UpdateSize(Sizes.FindLast(LeavesRoom) ?? Sizes[0]);

        static bool LeavesRoom(string size) =>
            ParseSize(size) is { } window && window.X < Display.LargestWindow.X && window.Y < Display.LargestWindow.Y;
    }

    private static List<string> Sizes => ScreenTools.LoadSettings().SizeItems.ConvertAll(item => item.name);

    /// <summary>How many of the listed window sizes the desktop has room for; the smallest is always offered.</summary>
    public static int CountFittingSizes() => Math.Max(1, Sizes.Count(size => !IsTooLarge(size)));

    private static bool IsTooLarge(string size) =>
        ParseSize(size) is { } window && (window.X > Display.LargestWindow.X || window.Y > Display.LargestWindow.Y);

    private static Vector2Int? ParseSize(string size) =>
        size.Split('x') is [var first, var second]
        && int.TryParse(first, out var width)
        && int.TryParse(second, out var height)
            ? new(width, height)
            : null;

    private void InitScreen()
    {
        UpdateQuality(GetQuality());
        UpdateFrameRate(GetFrameRate());
        UpdateFull(GetFull());
    }
}
