namespace Hexmarch.Engine;

/// <summary>
/// What a shape is painted with: a colour and how it behaves. Template files name a paint of the palette
/// (<c>content/settings/PaintSettings.json</c>) or write a colour.
/// </summary>
public readonly record struct Paint(Colour Colour, VertexTraits Traits)
{
    public static readonly Paint White = new(Colour.White, default);

    /// <summary>The owner's colour, which comes from the material.</summary>
    public static readonly Paint Owner = new(Colour.White, new(Tint: 1));

    public static Paint Of(Colour colour) => new(colour, default);

    internal static Paint Read(string name)
    {
        if (Colour.TryParse(name, out var colour) && name.StartsWith('#'))
            return Of(colour);
        var palette = BuiltIn.Load<PaintSettings>("PaintSettings")?.Paints ?? [];
        return palette.TryGetValue(name, out var paint)
            ? paint.Mix()
            : throw new FormatException(
                $"there is no paint \"{name}\"{Spelling.Hint(name, palette.Keys)}: add it to PaintSettings or write \"#rrggbb\""
            );
    }
}

/// <summary>The palette of all models, so that they look like one world.</summary>
public sealed class PaintSettings
{
    public Dictionary<string, Entry> Paints = [];

    /// <summary>See <see cref="VertexTraits"/>.</summary>
    public sealed class Entry
    {
        public Colour Colour = Colour.White;
        public float Tint;
        public float Variety;
        public float Wind;
        public float Glow;
        public Surface Surface;

        internal Paint Mix() => new(Colour, new(Tint, Variety, Wind, Glow, Surface: Surface));
    }
}
