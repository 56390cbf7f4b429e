namespace Game.Scripts.Panel;

using System.Numerics;

/// <summary>The rectangle that a plate takes, in canvas units. The default is empty and overlaps nothing.</summary>
public readonly record struct PlateBounds(Vector2 Min, Vector2 Max)
{
    public Vector2 Size => Max - Min;
    public Vector2 Middle => (Min + Max) / 2;

    /// <param name="headroom">what a caption adds at the top</param>
    public static PlateBounds Around(Vector2 middle, Vector2 size, float headroom) =>
        new(middle - size / 2, middle + size / 2 + new Vector2(0, headroom));

    /// <summary>Edges may touch, also with a rounding error.</summary>
    public bool Overlaps(in PlateBounds other)
    {
        var shared = Vector2.Min(Max, other.Max) - Vector2.Max(Min, other.Min);
        return shared.X > 0.5f && shared.Y > 0.5f;
    }

    /// <summary>Without so much of each side.</summary>
    public PlateBounds Shrunk(float rim) => new(Min + new Vector2(rim), Max - new Vector2(rim));

    public PlateBounds Above(in PlateBounds other) => Raised(other.Max.Y - Min.Y);

    public PlateBounds Below(in PlateBounds other) => Raised(other.Min.Y - Max.Y);

    private PlateBounds Raised(float height) => new(Min + new Vector2(0, height), Max + new Vector2(0, height));
}
