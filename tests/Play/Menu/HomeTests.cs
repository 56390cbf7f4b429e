namespace Hexmarch.Tests;

using static GameDriver;

public class HomeTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void PlayLeadsToTheHomeScreenWithTheCommanderAndTheGold(string language)
    {
        using var game = Start(language);
        game.PressPlay();
        game.WaitForScene("Main");

        game.Expect("9999");
        game.Expect(language == English ? "Marshal Aylin" : "元帅艾林");
        game.LookAtMenu("home");
        game.Click("main-single");
        game.LookAtMenu("campaign");
        game.Click("MAP_TYPE_CHALLENGE");
        game.Click("BTN_CONFIRM");
        game.LookAtMenu("endless");
        game.Click("back");
        game.Click("MENU_HANDBOOK");
        game.Click("卡牌");
        game.LookAtMenu("handbook");
        game.Click("close");
        game.Click("match-mode");
        game.LookAtMenu("modes");
        game.Click("MAP_MATCH_1");
        game.LookAtMenu("duel");
    }
}
