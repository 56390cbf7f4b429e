namespace Game.Scripts.Panel;

using System.Numerics;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>The rectangle that a plate takes, in canvas units. The default is empty and overlaps nothing.</summary>
public readonly record struct PlateBounds(Vector2 Min, Vector2 Max)
{
    public Vector2 Size => Max - Min;
    public Vector2 Middle => (Min + Max) / 2;

    /// <param name="headroom">what a caption adds at the top</param>
    public static PlateBounds Around(Vector2 middle, Vector2 size, float headroom) =>
        new(middle - size / 2, middle + size / 2 + new Vector2(0, headroom));

    public static PlateBounds Of(RectNode rect) =>
        FromPixels(rect.WorldPoint(Vector2.Zero), rect.WorldPoint(Vector2.One));

    public static PlateBounds FromPixels(Vector2 min, Vector2 max) =>
        new(OverlayService.single.ToCanvas(min), OverlayService.single.ToCanvas(max));

    /// <summary>Edges may touch, also with a rounding error.</summary>
    public bool Overlaps(in PlateBounds other)
    {
        var shared = Vector2.Min(Max, other.Max) - Vector2.Max(Min, other.Min);
        return shared.X > 0.5f && shared.Y > 0.5f;
    }

    public bool Contains(Vector2 place) => Vector2.Clamp(place, Min, Max) == place;

    /// <summary>Without so much of each side.</summary>
    public PlateBounds Shrunk(float rim) => new(Min + new Vector2(rim), Max - new Vector2(rim));

    /// <summary>Moved in this direction until it touches the other one from behind.</summary>
    /// <param name="way">to one of the four sides, of length 1</param>
    public PlateBounds Beyond(in PlateBounds other, Vector2 way)
    {
        var forward = other.Max - Min;
        var back = other.Min - Max;
        return Moved(Vector2.Max(way, Vector2.Zero) * forward - Vector2.Min(way, Vector2.Zero) * back);
    }

    public PlateBounds Moved(Vector2 step) => new(Min + step, Max + step);
}
