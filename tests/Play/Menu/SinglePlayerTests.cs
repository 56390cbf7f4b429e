/*
 * Plays the campaign and challenge lists of the main menu, and checks what a win, a defeat or a
 * lock changes in them. MenuSteps.InMenu opens the menu, where needed after a preparation that
 * records earlier wins. The tests then choose a map by its name, start it and wait for the scene
 * "Single", after which Profile tells which map, mode and difficulty were really taken over. Back
 * in "Main", the texts on the screen show which map is chosen and what the last battle has left
 * behind.
 */
namespace Hexmarch.Tests;

using global::Core.Defines;
using global::Game.Defines;
using global::Game.Managers;
using Kiv;
using static GameDriver;

public sealed class SinglePlayerTests
{
    private static GameSingleManager Profile => GameSingleManager.single;

    [Theory]
    [InlineData(English, "Borders", "The Ford")]
    [InlineData(Chinese, "边境", "渡口")]
    public void ANewPlayerHasOnlyTheFirstMapOnNormalAndLearnsWhy(string language, string first, string second)
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Expect(Local("MENU_MAP_NUMBER", 1, first));
        game.Expect($"{Prices.Victory(mapId: 1)}");
        game.LookAtMenu("campaign-new");

        game.Click("困难");
        game.ExpectToast("需要通关普通难度");
        game.Click(second);
        game.Expect(Local("MENU_OPENED_BY", first));
        game.Click("GAME_START");
        // Gives a scene change time to happen. Checking at once would pass even if the locked map
        // did start.
        game.Run(2);
        Assert.Equal("Main", game.Scene);
        game.LookAtMenu("campaign-locked");

        game.Click(first);
        game.Click("GAME_START");
        game.WaitForScene("Single");
        // The difficulty that the toast calls normal is "easy" in the profile, and campaign maps
        // have the type "challenge".
        Assert.Equal(
            ("challenge", 1, "easy"),
            (Profile.GetMapType(), Profile.GetSelectChallengeMapId(), Profile.GetMapMode())
        );
    }

    [Fact]
    public void AfterAWinTheListShowsItsTimeTheNextMapAndTheReplayListHoldsIt()
    {
        using var game = MenuSteps.InMenu();
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.SetTroops(game.OwnCapital, 900);
        game.Conquer();
        // Taken before the battle is left, while the game's clock still belongs to it. The list
        // must show this very time.
        var time = DateTools.GetEasyFormatTime(global::Game.Global.gameTime / 1000);
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");

        // No map has been clicked since the win, so the list itself has moved on to the map that
        // was opened.
        game.Expect("2. The Ford");
        game.Expect(time);
        game.Click("Borders");
        game.Expect("1. Borders");
        game.Expect("MENU_REWARD_TAKEN");
        game.Click("The Ford");
        Assert.False(game.Shows(Local("MENU_OPENED_BY", "Borders")));
        game.Click("back");
        // 9999 is the gold from before the win, and the reward has been added once.
        game.Expect($"{9999 + Prices.Victory(mapId: 1)}");
        game.Expect("2. The Ford");

        game.Click("回放");
        game.Click("Borders");
        game.Click("BTN_WATCH_REPLAY");
        game.WaitForScene("Record");
        game.JumpTo("Main");
        // The menu must come back to the list of replays from which the recording was started, not
        // to its first page.
        game.Expect("BTN_WATCH_REPLAY");
        Assert.False(game.Shows("MENU_SINGLE"));
    }

    [Fact]
    public void AfterADefeatTheLostMapStaysChosenAlsoIfItWasTheLastOneWon()
    {
        using var game = MenuSteps.InMenu(prepare: () => MenuSteps.WinCampaignMap(1, seconds: 95));
        Profile.TakeOpenedMap();
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("Borders");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        game.WaitForStart();
        game.GiveUp();
        game.Click("BATTLE_LEAVE");
        game.WaitForScene("Main");
        // The win in the preparation has opened map 2, but the defeat came later, so the list has
        // to stand on map 1.
        game.Expect("1. Borders");
    }

    [Fact]
    public void EachWinOpensTheNextMapAndTheNextDifficulty()
    {
        using var game = MenuSteps.InMenu(prepare: () =>
        {
            // Map 1 is won on two difficulties and map 2 on one. That opens map 3 but not the one
            // after it, and the hardest mode on map 1 but not on map 2.
            MenuSteps.WinCampaignMap(1, seconds: 95);
            MenuSteps.WinCampaignMap(1, seconds: 200, AiMode.Hard);
            MenuSteps.WinCampaignMap(2, seconds: 61);
        });
        game.Expect("3. Two Bridges");
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("Uprising");
        game.Expect(Local("MENU_OPENED_BY", "Two Bridges"));

        game.Click("The Ford");
        game.Click("噩梦");
        game.ExpectToast("需要通关困难难度");
        game.Click("Borders");
        // 200 seconds are 3 minutes and 20: the time of the win on hard, not the 95 seconds of the
        // first win.
        game.Expect("03:20");
        game.Click("噩梦");
        game.Run(2);
        game.LookAtMenu("campaign-won");
        game.Click("GAME_START");
        game.WaitForScene("Single");
        Assert.Equal((1, "hell"), (Profile.GetSelectChallengeMapId(), Profile.GetMapMode()));
    }

    [Theory]
    [InlineData(English, "The Hunt")]
    [InlineData(Chinese, "狩猎")]
    public void AChallengeIsExplainedUntilConfirmedStartsWithItsHandicapAndIsShownAgainAfterwards(
        string language,
        string name
    )
    {
        using var game = MenuSteps.InMenu(language);
        game.Click("MAP_TYPE_CHALLENGE");
        game.LookAtMenu("challenge-hint");
        // Escape closes the explanation without confirming it, so it must be there again at the
        // next visit for BTN_CONFIRM to be found. After that it stays away.
        game.Press(Hexmarch.Engine.Key.Escape);
        game.Settle();
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("MAP_TYPE_CHALLENGE");
        game.Click("BTN_CONFIRM");
        game.Click("MAP_TYPE_CAMPAIGN");
        game.Click("MAP_TYPE_CHALLENGE");
        Assert.False(game.Shows("挑战提示描述"));

        game.Click("handicap");
        game.Click("handicap-switch");
        game.Expect("+1");
        game.LookAtMenu("handicap");
        game.Click("BTN_DONE");
        game.Click(name);
        game.Click("GAME_START");
        game.WaitForScene("Single");
        Assert.Equal(
            ("endless", 2, 1),
            (Profile.GetMapType(), Profile.GetSelectEndlessMapId(), Profile.GetDifficulty())
        );

        // Ends the challenge through the profile instead of playing it out, so the score is known.
        // The map has to be the one just started, or the list would show 137 elsewhere.
        Profile.End(GameCoreManager.single.GetEndlessMap(2)!, score: 137);
        game.JumpTo("Main");
        game.Expect("MENU_BEST_SCORE");
        game.Expect("137");
        game.LookAtMenu("challenge");
        game.Click("back");
        game.Expect("MENU_BATTLE");
    }
}
