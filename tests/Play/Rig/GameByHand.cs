namespace Hexmarch.Tests;

using global::Game.Managers;
using Hexmarch.Engine;
using Kiv;
using project.game.page;

/// <summary>
/// Opens a screen of the real game for a person, as a player sees it who has played for a while. F5 shows changed
/// templates, styles and texts.
/// </summary>
public static class GameByHand
{
    private const string FirstMap = "challenge/1";

    /// <param name="detail">a page of the menu or the map of the battle; empty for the usual one</param>
    public static int Open(string screen, string detail)
    {
        // The log reads its settings from there with its first line.
        Resources.AddFolder(Machine.ContentFolder);
        if (!GameWindow.Open("Hexmarch"))
        {
            Console.Error.WriteLine("There is no screen to open a window on.");
            return 1;
        }
        var language = Machine.Language.StartsWith("zh") ? GameDriver.Chinese : GameDriver.English;
        using var game =
            screen == "menu"
                ? MenuSteps.InMenu(language, FillProfile)
                : GameDriver.InBattle(detail == "" ? FirstMap : detail, language, FillProfile);
        if (screen == "hud")
            FillPurse(game);
        else if (!OpenPage(game, detail))
            return 2;
        GameWindow.Run(ClientProgram.Step);
        return 0;
    }

    /// <param name="page">the flag of a page, or the event key of anything else that a click opens</param>
    private static bool OpenPage(GameDriver game, string page)
    {
        var menu = ((MainPage)game.Page.rootPage!).Menu;
        if (page == "" || menu.Open(page))
            return true;
        if (game.Page.HandlesClick<Action>(page))
        {
            game.Page.Click(page);
            return true;
        }
        var clicks = game.Page.HandledActions.Select(handled => handled.EventKey).Where(key => key.StartsWith("show"));
        Console.Error.WriteLine($"Pages: {string.Join(' ', menu.Pages.Select(known => known.Flag))}");
        Console.Error.WriteLine(
            $"Dialogs: {string.Join(' ', clicks.Distinct().Where(game.Page.HandlesClick<Action>))}"
        );
        return false;
    }

    /// <summary>A few wins, a second commander and hero, gold and diamonds.</summary>
    private static void FillProfile()
    {
        var profile = GameSingleManager.single;
        for (var map = 1; map <= 4; map++)
            MenuSteps.WinCampaignMap(map, seconds: 60 + 10 * map);
        profile.SaveUserName("Robin", callback: null);
        profile.BuyCharacter(1);
        profile.UpgradeCharacter(0);
        profile.BuyHero(2);
        profile.SetUserAttr("gold", 20000);
        profile.SetUserAttr(ProfileAttr.Diamonds, 60);
    }

    private static void FillPurse(GameDriver game)
    {
        var match = game.Match.GameModule;
        var player = PlayerService.single.GetCurrentPlayer()!;
        match.FrameModule.WithoutFrames(() =>
        {
            match.GameLogicModule.AddGold(player.id, 2000);
            for (var goal = player.level + 3; player.level < goal; )
                match.GameLogicModule.AddExp(player.id, 1, default);
        });
    }
}
