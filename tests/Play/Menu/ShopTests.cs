namespace Hexmarch.Tests.Progress;

using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

/// <summary>How a player gets diamonds, and what happens when too few are left.</summary>
public sealed class ShopTests
{
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WithoutAnAccountDiamondsAreEarnedWhereThePageSays(string language)
    {
        using var game = InMenu(language);
        for (var win = 0; win < 5; win++)
            WinCampaignMap(1, 60);

        game.Click("diamonds");
        game.Expect("DIAMOND_EARN");
        Assert.False(game.Shows("SHOP_TEST_STORE"));
        game.LookAtMenu("diamonds-offline");

        game.Click("REWARD_CLAIM");
        game.Click("REWARD_CLAIM", ^1);
        game.Click("BTN_CONFIRM");
        game.Click("back");
        Assert.Equal(2, Profile.GetUserAttr("crystal"));
        game.LookAtMenu("diamonds-earned");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ATestPackPaysForASkinThatWasTooDear(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.StartWithAccount(game, "Rowan");
        SkipHints();
        game.JumpTo("Main");

        game.ClickAll("main-character", NameOf("character", "marshal"), NameOf("strengthen", "golden"));
        game.Click("COLLECTION_BUY");
        game.Expect("DIAMOND_INSUFFICIENT");
        game.Look("skin-too-dear");
        game.Click("DIAMOND_GET");
        game.Expect("SHOP_TEST_STORE");
        game.Look("diamonds-packs");

        game.Click("SHOP_FREE", 0);
        game.Expect("DIALOG_REWARD");
        game.Look("diamonds-delivered");
        game.Click("BTN_CONFIRM");
        game.Click("close-btn");
        game.Look("skin-price-again");
        game.Click("confirm-btn");
        game.ExpectToast("购买成功");

        Assert.Equal(51, Profile.CurrentCharacterSkin());
        Assert.Equal(0, Profile.GetUserAttr("crystal"));
    }
}
