namespace Hexmarch.Tests;

using global::Core.Defines;
using global::Game.Defines;
using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;

/// <summary>What the tests of the main menu's pages share.</summary>
public static class MenuSteps
{
    /// <summary>A local player at the home screen, who has seen the hints of the first visit.</summary>
    public static GameDriver InMenu(string language = GameDriver.English, Action? prepare = null) =>
        GameDriver.InScene("Main", language, prepare);

    public static void SkipHints()
    {
        GameSingleManager.single.SetGuideDone("new-tip");
        GameSingleManager.single.SetGuideDone("first-tip");
        GameSingleManager.single.SetGuideDone("first-battle");
        foreach (var note in project.game.view.FirstMatch.Keys)
            GameSingleManager.single.SetGuideDone(note);
    }

    /// <summary>Records a win in the profile and pays for it, as the end of a battle does.</summary>
    public static void WinCampaignMap(int id, float seconds, AiMode mode = AiMode.Easy)
    {
        var map = GameCoreManager.single.GetChallengeMap(id)!;
        map.AiMode = mode;
        var result = GameSingleManager.single.Win(map, seconds);
        GameSingleManager.single.HandleResultTrack((object?[]?)result[1]);
    }

    /// <summary>From the home screen and back to it.</summary>
    public static void ChooseMode(this GameDriver game, string mode)
    {
        game.Click("match-mode");
        game.Click(mode);
        game.Click("MAP_LIST_CHOOSE");
        game.ExpectGone("MAP_SELECT_TITLE");
    }

    /// <summary>From the home screen and back to it, where the new name must show.</summary>
    public static void Rename(this GameDriver game, string name)
    {
        game.Click("player");
        game.Click("PROFILE_RENAME");
        game.Type(name);
        game.Click("BTN_CONFIRM");
        game.ExpectGone("BTN_CANCEL");
        game.Click("close");
        game.Expect(name);
    }

    /// <summary>A screenshot, once the pictures of the maps are there and nothing moves under the pointer.</summary>
    public static Seen LookAtMenu(this GameDriver game, string name)
    {
        game.MoveTo(new(2, 2));
        game.Frames(2);
        game.RunUntil(() => !Scenes.Find<MapPictures>()!.IsLoading, "the pictures of the maps");
        game.Settle();
        return game.Screenshot($"menu-{name}", fine: true);
    }
}
