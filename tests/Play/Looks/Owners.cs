namespace Hexmarch.Tests;

using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>Gives things to players, as the game does: 1 to 8 are players, 0 is nobody, rebels have 99.</summary>
internal static class Owners
{
    public static Colour ColourOf(int player) => Of(player).Colour;

    public static void Give(SceneObject thing, int player)
    {
        foreach (var part in thing.FindAll<MeshRenderer>())
            part.Materials = [Of(player)];
        foreach (var marker in thing.FindAll<SpriteRenderer>())
            marker.Colour = ColourOf(player);
    }

    private static Material Of(int player) => MaterialTools.Get("Build", $"{(Identity)player}")!;
}
