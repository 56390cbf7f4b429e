namespace Game.Elements;

using Kiv;

/// <summary>How large the dot on the map is that stands for troops.</summary>
internal static class ArmySize
{
    /// <summary>From here on they look no larger.</summary>
    private const float ManyTroops = 150;

    /// <summary>What a player takes troops for that he may not count.</summary>
    public const int Unknown = 15;

    /// <summary>The area grows with the number, between that of the smallest and of the largest army.</summary>
    public static float Between(float smallest, float largest, int troops) =>
        MathTools.Lerp(smallest, largest, MathF.Sqrt(Math.Clamp(troops / ManyTroops, 0, 1)));
}
