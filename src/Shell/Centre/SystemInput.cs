namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Which gestures the UI may make of the current press.</summary>
public enum RUITypte
{
    None,
    Click,
    Drag,
    All,
}

/// <summary>
/// Screen metrics, input thresholds and this frame's gestures. Points are in pixels from the bottom left.
/// </summary>
public static class SystemInput
{
    /// <summary>The size of the culling area relative to the visible ground.</summary>
    private const float AreaFactor = 1.5f;

    // ---- the screen, written by CanvasSize

    /// <summary>Pixels per canvas unit.</summary>
    public static float scale = 1;
    public static Vector2 screenSize,
        screenCenter;

    /// <summary>The corners of the screen inside its margins.</summary>
    public static Vector2 screenMin,
        screenMax;
    public static Vector2 canvasSize,
        canvasCenter;
    public static ScreenOrientation screenOrientation;

    /// <summary>The display's resolution in pixels.</summary>
    public static Vector2 resolution;
    public static bool full;
    public static float ppi = 1;

    /// <summary>Display pixels per window pixel.</summary>
    public static float dprX = 1,
        dprY = 1;

    // ---- what the map camera sees

    /// <summary>The camera's field of view.</summary>
    public static float view = 60;

    /// <summary>The camera's height above the ground.</summary>
    public static float y;

    /// <summary>How far the camera has zoomed out, from 0 on.</summary>
    public static float process;

    /// <summary>The ground's level of detail: 0 is the closest view.</summary>
    public static int level;

    /// <summary>The centre and the size of the visible ground.</summary>
    public static Vector3 center,
        size;

    /// <summary>The size of the culling area: objects inside it are shown.</summary>
    public static Vector3 area;

    /// <summary>That area's corners on the ground.</summary>
    public static Vector2 minArea,
        maxArea;

    // ---- thresholds

    /// <summary>Pixels that a pointer travels before it counts as moved.</summary>
    public static float moveDistance = 15;

    /// <summary>Seconds of the longest press that is a click.</summary>
    public static float clickTime = 0.3f;

    /// <summary>Seconds after which a press is a long press.</summary>
    public static float loopTime = 0.5f;

    /// <summary>Seconds that a click waits for a second one.</summary>
    public static float waitTime = 0.15f;

    // ---- this frame's input

    /// <summary>Where the pointer is.</summary>
    public static Vector2 cp;

    /// <summary>The left, the right and the screen stick are held.</summary>
    public static bool lo,
        ro,
        so;

    /// <summary>Their horizontal and vertical deflections.</summary>
    public static float lh,
        lv,
        rh,
        rv,
        sh,
        sv;

    /// <summary>The zoom by pinch or wheel.</summary>
    public static float si;

    /// <summary>The rotation in degrees.</summary>
    public static float sr;

    /// <summary>Whether the map is being panned, and the offset in pixels.</summary>
    public static bool sm;
    public static float sx,
        sy;

    /// <summary>The pointer is at the edge of the screen and scrolls the map, by this vector.</summary>
    public static bool sb;
    public static float bx,
        by;
    public static RUITypte rUI;

    /// <summary>A dialog is open: no input reaches the scene. Only the view root sets it.</summary>
    public static bool dialogOpen;

    /// <summary>A control of a view is being dragged: the map must not react.</summary>
    public static bool viewDragging;

    /// <summary>Textures by key, for <see cref="TextureHelper"/>.</summary>
    public static readonly Dictionary<string, Texture> image = [];

    public static void Init()
    {
        resolution = new(Display.Resolution.X, Display.Resolution.Y);
        PPI();
        DPR();
    }

    public static void PPI()
    {
        var inches = new Vector2(Display.Size.X, Display.Size.Y).Length() / Display.Density;
        if (inches > 0 && float.IsFinite(inches))
            ppi = new Vector2(Display.Resolution.X, Display.Resolution.Y).Length() / inches;
    }

    public static void DPR()
    {
        dprX = (float)Display.Resolution.X / Math.Max(1, Display.Size.X);
        dprY = (float)Display.Resolution.Y / Math.Max(1, Display.Size.Y);
    }

    public static void Add(string key, Texture texture) => image[key] = texture;

    /// <summary>Called by the map camera with the centre and the size of the visible ground.</summary>
    public static void SetArea(Vector3 middle, Vector3 seen)
    {
        center = middle;
        size = seen;
        area = seen * AreaFactor;
        minArea = MathTools.ToVector2(middle - area / 2);
        maxArea = MathTools.ToVector2(middle + area / 2);
    }

    public static bool CheckInArea(Vector3 position) => IsBetween(MathTools.ToVector2(position), minArea, maxArea);

    public static bool CheckInScreen(Vector2 point) => IsBetween(point, screenMin, screenMax);

    private static bool IsBetween(Vector2 point, Vector2 min, Vector2 max) =>
        point.X > min.X && point.X < max.X && point.Y > min.Y && point.Y < max.Y;
}
