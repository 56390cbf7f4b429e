namespace Hexmarch.Engine;

using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;
using Rlgl = Raylib_cs.Rlgl;

/// <summary>
/// The SDL window with its OpenGL context. All sizes here are pixels: on a high-density display SDL counts windows and
/// the mouse in points, which are <see cref="PixelDensity"/> pixels wide.
/// </summary>
internal static unsafe class NativeWindow
{
    private const uint GlRenderer = 0x1F01;
    private const uint GlVersion = 0x1F02;
    private const int MostSamples = 4;
    private const float ReferenceDpi = 96;

    /// <summary>The window is made small and grows before it is shown: software GL would fill 30 MB for the first try.</summary>
    private const int FirstSize = 64;

    private const int LikelyTitleBar = 40;

    private static SDL_GLContextState* _context;

    public static SDL_Window* Handle { get; private set; }

    /// <summary>True when the machine has no GPU and OpenGL runs on the processor.</summary>
    public static bool IsSoftwareGl { get; private set; }

    /// <summary>The samples of each pixel, which make edges smooth; 0 without multisampling.</summary>
    public static int Samples { get; private set; }

    /// <summary>The graphics driver's own words for itself; empty before a window has opened.</summary>
    public static string Driver { get; private set; } = "";

    public static bool FoundDisplay { get; private set; }
    public static bool IsFocused => Has(SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS);
    public static bool IsMinimized => Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED);
    public static bool IsMaximized => Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED);

    /// <summary>Swapping the buffers waits until the screen has shown the last picture.</summary>
    public static bool FollowsScreen { get; private set; }

    public static float PixelDensity => SDL_GetWindowPixelDensity(Handle) is > 0 and var density ? density : 1;
    public static float Dpi => SDL_GetWindowDisplayScale(Handle) * ReferenceDpi;

    /// <summary>Pictures a second of the display that the window is on; 0 when unknown.</summary>
    public static float RefreshRate
    {
        get
        {
            var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(Handle));
            return mode is null ? 0 : mode->refresh_rate;
        }
    }

    public static Vector2Int Size
    {
        get
        {
            int width;
            int height;
            SDL_GetWindowSizeInPixels(Handle, &width, &height);
            return new(width, height);
        }
    }

    /// <summary>The size of the display that the window is on; null when SDL cannot tell.</summary>
    public static Vector2Int? DisplaySize
    {
        get
        {
            var mode = SDL_GetDesktopDisplayMode(SDL_GetDisplayForWindow(Handle));
            return mode is null
                ? null
                : new((int)(mode->w * mode->pixel_density), (int)(mode->h * mode->pixel_density));
        }
    }

    /// <summary>The size of the largest window that the desktop has room for; null when SDL cannot tell.</summary>
    public static Vector2Int? LargestSize =>
        Room is { } room ? new((int)(room.w * PixelDensity), (int)(room.h * PixelDensity)) : null;

    /// <summary>Where a window may lie so that its title bar and edges are seen too, and no task bar covers it; in points.</summary>
    private static SDL_Rect? Room
    {
        get
        {
            SDL_Rect room;
            if (!SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(Handle), &room))
                return null;
            int top;
            int left;
            int bottom;
            int right;
            if (SDL_GetWindowBordersSize(Handle, &top, &left, &bottom, &right))
            {
                // On X11 a window has no borders before it is shown.
                if (Has(SDL_WindowFlags.SDL_WINDOW_HIDDEN))
                    top = Math.Max(top, LikelyTitleBar);
                room.x += left;
                room.y += top;
                room.w -= left + right;
                room.h -= top + bottom;
            }
            return room;
        }
    }

    /// <summary>False, with the reason in the log, when there is no display or no OpenGL 3.3.</summary>
    public static bool Open(string title, int width, int height)
    {
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
        FoundDisplay = OpenVideo();
        if (!FoundDisplay || !(Create(title, MostSamples) || Create(title, samples: 0)))
            return GiveUp();

        // Software OpenGL pays as much for multisampling as for everything else together.
        if (IsSoftwareGl)
        {
            Memory.ReturnLargeBlocks();
            Destroy();
            if (!Create(title, samples: 0))
                return GiveUp();
        }

        Resize(width, height);
        Centre();
        // The back buffer takes a new size only with a swap.
        SwapBuffers();
        SDL_ShowWindow(Handle);
        SDL_GL_SetSwapInterval(0);
        FollowsScreen = false;
        Raylib_cs.Raylib.SetTraceLogLevel(Raylib_cs.TraceLogLevel.Warning);
        Rlgl.LoadExtensions((delegate* unmanaged<byte*, nint>)&FindGlFunction);
        Rlgl.GlInit(width, height);
        return true;
    }

    public static void Close()
    {
        Rlgl.GlClose();
        Destroy();
        SDL_Quit();
    }

    /// <summary>As far as the desktop has room for it.</summary>
    public static void Resize(int width, int height)
    {
        if (IsMaximized)
        {
            SDL_RestoreWindow(Handle);
            SDL_SyncWindow(Handle);
        }
        if (LargestSize is { } largest)
        {
            width = Math.Min(width, largest.X);
            height = Math.Min(height, largest.Y);
        }
        var density = PixelDensity;
        SDL_SetWindowSize(Handle, (int)MathF.Round(width / density), (int)MathF.Round(height / density));
        SDL_SyncWindow(Handle);
    }

    public static void Maximize()
    {
        SDL_MaximizeWindow(Handle);
        SDL_SyncWindow(Handle);
    }

    public static void Centre()
    {
        if (Room is not { } room)
            return;
        int width;
        int height;
        SDL_GetWindowSize(Handle, &width, &height);
        SDL_SetWindowPosition(Handle, room.x + (room.w - width) / 2, room.y + (room.h - height) / 2);
    }

    public static void SetFullScreen(bool isOn)
    {
        SDL_SetWindowFullscreen(Handle, isOn);
        SDL_SyncWindow(Handle);
        // On a bare X server there is no window manager that would do it.
        if (isOn && SDL_GetCurrentVideoDriver() == "x11" && DisplaySize is { } display && Size != display)
        {
            SDL_SetWindowFullscreen(Handle, false);
            SDL_SetWindowPosition(Handle, 0, 0);
            Resize(display.X, display.Y);
        }
    }

    public static void SwapBuffers()
    {
        FollowScreen();
        SDL_GL_SwapWindow(Handle);
    }

    /// <summary>
    /// In full screen nothing else keeps a picture from being torn. Behind other windows there may be no next picture to
    /// wait for, but a battle has to go on.
    /// </summary>
    private static void FollowScreen()
    {
        const SDL_WindowFlags Unseen =
            SDL_WindowFlags.SDL_WINDOW_HIDDEN
            | SDL_WindowFlags.SDL_WINDOW_MINIMIZED
            | SDL_WindowFlags.SDL_WINDOW_OCCLUDED;
        var follows = !IsSoftwareGl && Has(SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) && !Has(Unseen);
        if (follows == FollowsScreen)
            return;
        FollowsScreen = follows;
        SDL_GL_SetSwapInterval(follows ? 1 : 0);
    }

    /// <summary>For Skia, which crashes on the EGL functions that GLX claims to have.</summary>
    public static nint GlFunction(string name) =>
        name.StartsWith("egl", StringComparison.Ordinal) ? 0 : SDL_GL_GetProcAddress(name);

    private static bool OpenVideo()
    {
        // Without a display SDL would fall back on a driver that shows nothing.
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO) || SDL_GetCurrentVideoDriver() is "offscreen" or "dummy")
            return false;
        if (SDL_GetCurrentVideoDriver() == "x11")
            XErrors.Survive();
        return true;
    }

    private static bool Create(string title, int samples)
    {
        const int ForwardCompatible = 2;
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_FLAGS, OperatingSystem.IsMacOS() ? ForwardCompatible : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_STENCIL_SIZE, 8);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLEBUFFERS, samples > 0 ? 1 : 0);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_MULTISAMPLESAMPLES, samples);
        const SDL_WindowFlags Flags =
            SDL_WindowFlags.SDL_WINDOW_OPENGL
            | SDL_WindowFlags.SDL_WINDOW_RESIZABLE
            | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY
            | SDL_WindowFlags.SDL_WINDOW_HIDDEN;
        Handle = SDL_CreateWindow(title, FirstSize, FirstSize, Flags);
        if (Handle is null)
            return false;
        _context = SDL_GL_CreateContext(Handle);
        if (_context is null)
        {
            Destroy();
            return false;
        }
        Driver = $"{GlText(GlRenderer)}, OpenGL {GlText(GlVersion)}";
        IsSoftwareGl = Driver.Contains("llvmpipe");
        Samples = samples;
        if (IsSoftwareGl)
            FencePatch.Apply();
        return true;
    }

    private static void Destroy()
    {
        if (_context is not null)
            SDL_GL_DestroyContext(_context);
        SDL_DestroyWindow(Handle);
        _context = null;
        Handle = null;
    }

    private static bool GiveUp()
    {
        PlatformLog.Warning($"no window could be opened: {SDL_GetError()}");
        SDL_Quit();
        return false;
    }

    private static string GlText(uint name)
    {
        var getString = (delegate* unmanaged<uint, nint>)SDL_GL_GetProcAddress("glGetString");
        return Marshal.PtrToStringUTF8(getString(name)) ?? "";
    }

    private static bool Has(SDL_WindowFlags flag) => (SDL_GetWindowFlags(Handle) & flag) != 0;

    [UnmanagedCallersOnly]
    private static nint FindGlFunction(byte* name) => SDL_GL_GetProcAddress(name);
}
