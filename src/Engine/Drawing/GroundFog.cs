namespace Hexmarch.Engine;

using System.Numerics;
using Hexmarch.Engine.Rendering;

/// <summary>
/// Fog of war. The red channel of a small texture says how hidden each place is; it is projected onto a rectangle of
/// the ground.
/// </summary>
public static class GroundFog
{
    public static bool IsOn { get; set; }
    public static Texture? Picture { get; set; }

    /// <summary>The middle of the rectangle, as x and z.</summary>
    public static Vector2 Centre { get; set; }
    public static Vector2 Size { get; set; } = Vector2.One;

    /// <summary>What hidden places fade into; its alpha is how far.</summary>
    public static Colour Colour { get; set; } = new(0.16f, 0.18f, 0.24f, 0.85f);

    internal static bool IsSeenBy(Camera? camera) => IsOn && Picture is not null && camera is { SeesFog: true };

    internal static void Tell(ShaderProgram program)
    {
        program.Set("unseenColour", Colour.ToVector());
        var corner = Centre - Size / 2;
        program.Set("unseenArea", new Vector4(corner.X, corner.Y, 1 / Size.X, 1 / Size.Y));
        program.Set("unseen", 2, Renderer.IdOf(Picture!));
    }
}
