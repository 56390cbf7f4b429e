namespace Hexmarch.Tests;

using Hexmarch.Engine;
using project.game.page;

/// <summary>Pages lie on one another: whatever opens one, Back leads to where the player was.</summary>
public sealed class MenuPagesTests
{
    [Fact]
    public void APageThatOpensOverAnotherLeadsBackToIt()
    {
        using var game = MenuSteps.InMenu();
        var menu = ((MainPage)game.Page.rootPage!).Menu;
        game.Click("main-character");
        game.Click("Marshal Aylin");

        // As an invitation may, in the middle of anything.
        menu.Open<BuildingPage>();
        game.Expect("BUILDINGS_TOWERS");
        game.ExpectGone("COMMANDER_ALL");
        game.Settle();

        game.Press(Key.Escape);
        game.Expect("COMMANDER_ALL");
        game.LookAtMenu("commander-again");
        game.Press(Key.Escape);
        game.Expect("Druid Vera");
        game.Press(Key.Escape);
        game.Expect("MENU_BATTLE");
    }

    [Theory]
    [InlineData("unitListPage", "Druid Vera")]
    [InlineData("unitPage", "COMMANDER_ALL")]
    [InlineData("heroListPage", "HERO_HINT")]
    [InlineData("heroPage", "COLLECTION_VALUES")]
    [InlineData("buildPage", "BUILDINGS_TOWERS")]
    [InlineData("singlePage", "GAME_START")]
    [InlineData("workShopPage", "WORKSHOP_DRAFTS")]
    public void APageOpensByItsFlagWithoutTheWayThere(string flag, string shown)
    {
        using var game = MenuSteps.InMenu();

        Assert.True(((MainPage)game.Page.rootPage!).Menu.Open(flag));

        game.Expect(shown);
    }
}
