namespace Hexmarch.Engine.Rendering;

/// <summary>What surfaces must have in common to share a draw call; their colours may differ.</summary>
internal readonly record struct RenderState(
    int Order,
    string Shader,
    BlendMode Blend,
    Texture? Texture,
    ShaderUniforms? ShaderUniforms
)
{
    public static RenderState Of(Material material) =>
        new(material.Order, material.Shader, material.Blend, material.Texture, material.ForShader);
}

/// <summary>A material's float shader uniforms, compared by value.</summary>
internal sealed class ShaderUniforms(Dictionary<string, float> values) : IEquatable<ShaderUniforms>
{
    public Dictionary<string, float> Values => values;

    public bool Equals(ShaderUniforms? other)
    {
        if (ReferenceEquals(this, other))
            return true;
        if (other is null || other.Values.Count != values.Count)
            return false;
        foreach (var (name, value) in values)
        {
            if (!other.Values.TryGetValue(name, out var theirs) || theirs != value)
                return false;
        }

        return true;
    }

    public override bool Equals(object? other) => Equals(other as ShaderUniforms);

    public override int GetHashCode() => values.Count;
}
