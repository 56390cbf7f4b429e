namespace Hexmarch.Engine.Painting;

/// <summary>
/// How a picture fills its box: stretched to it, whole inside it, or covering it with what sticks out cut off.
/// </summary>
public enum PictureFit
{
    Stretch,
    Contain,
    Cover,
}

/// <summary>Four widths around a box.</summary>
public readonly record struct Sides(float Left, float Top, float Right, float Bottom);

/// <summary>
/// A colour that changes into another one along a direction: 0 upwards, 90 to the right, 180 downwards.
/// </summary>
public sealed record Gradient(float Degrees, Colour From, Colour To);

public sealed record Shadow(float X, float Y, float Blur, Colour Colour);

/// <summary>What a box looks like: shadow below, then colour or gradient, then a picture, then the border.</summary>
public struct BoxLook
{
    public Colour Fill;
    public Gradient? Gradient;
    public Texture? Picture;
    public PictureFit Fit;
    public Colour Tint;
    public Sides Border;
    public Colour BorderColour;

    /// <summary>Radii of the corners: top left, top right, bottom right, bottom left.</summary>
    public System.Numerics.Vector4 Radii;
    public Shadow? Shadow;

    public readonly bool IsEmpty =>
        Fill.A <= 0 && Gradient is null && Picture is null && Shadow is null && Border == default;
}
