namespace Hexmarch.Engine;

/// <summary>The 32 layers of scene objects, and masks of several of them: bit n stands for layer n.</summary>
public static class Layers
{
    public const int World = 0;

    /// <summary>Interface that keeps the pointer from the map below it.</summary>
    public const int Interface = 5;
    public const uint All = uint.MaxValue;

    public static uint Mask(params ReadOnlySpan<int> layers)
    {
        var mask = 0u;
        foreach (var layer in layers)
            mask |= 1u << layer;
        return mask;
    }
}
