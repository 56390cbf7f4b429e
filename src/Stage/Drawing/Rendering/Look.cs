namespace Hexmarch.Rendering;

/// <summary>What surfaces must have in common to be drawn in one call; their colours may differ.</summary>
internal readonly record struct Look(int Order, string Shader, BlendMode Blend, Texture? Texture, Material? Special)
{
    public static Look Of(Material material) => new(material.Order, material.Shader, material.Blend, material.Texture,
        material.Numbers.Count > 0 ? material : null);
}
