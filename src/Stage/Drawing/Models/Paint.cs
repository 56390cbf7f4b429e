namespace Hexmarch;

/// <summary>What a shape is painted with: a colour and how it behaves. Files name it, see <c>content/settings/paints</c>.</summary>
public readonly record struct Paint(Colour Colour, CornerTraits Traits)
{
    public static readonly Paint White = new(Colour.White, default);
    /// <summary>The colour of whoever owns the thing: its material's.</summary>
    public static readonly Paint Owner = new(Colour.White, new(Tint: 1));

    public static Paint Of(Colour colour) => new(colour, default);
}
