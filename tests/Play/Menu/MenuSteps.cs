namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>What the tests of the main menu's pages share.</summary>
public static class MenuSteps
{
    /// <summary>A screenshot, once the pictures of the maps are there and nothing moves under the pointer.</summary>
    public static Seen LookAtMenu(this GameDriver game, string name)
    {
        game.MoveTo(new(2, 2));
        game.RunUntil(() => !Scenes.Find<MapPictures>()!.IsLoading, "the pictures of the maps");
        game.Settle();
        return game.Screenshot($"menu-{name}", fine: true);
    }
}
