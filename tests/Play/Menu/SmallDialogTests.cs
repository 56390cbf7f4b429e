/*
 * Opens two dialogs directly through MenuView, one for buying maps and one for the settings of a
 * room. Their callbacks fill a list, so a test can tell what was confirmed, how often, and whether
 * a click was refused.
 */
namespace Hexmarch.Tests.Progress;

using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

public class SmallDialogTests
{
    [Theory]
    [InlineData(English, 1600, 3)]
    [InlineData(Chinese, 9999, 10)]
    [InlineData(English, 499, null)]
    public void TheCountStopsAtTenOrAtWhatThePlayerCanPay(string language, int gold, int? bought)
    {
        using var game = InMenu(language, () => Profile.SetUserAttr("gold", gold));
        List<int> confirmed = [];
        MenuView.ShowBuyMap(confirmed.Add);
        game.Settle();

        // The minus comes first, since the count must not fall below 1. Eleven pluses would then
        // lead to 12, but 1600 gold pays for 3 at 500 each, 9999 stops at 10, and 499 leaves the
        // price of one on show with nothing confirmed.
        game.ClickAll(["minus-btn", .. Enumerable.Repeat("plus-btn", 11)]);
        game.Expect($"{500 * (bought ?? 1)}");
        game.Look($"buy-{gold}");
        game.Click("COLLECTION_BUY");
        Assert.Equal(bought is { } count ? [count] : [], confirmed);

        MenuView.ShowBuyMap(confirmed.Add);
        game.Expect("500");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ARoomNeedsANameAndGetsANewPasswordWhenItIsClosed(string language)
    {
        using var game = InMenu(language);
        List<(string Name, string Password, bool IsAnonymous)> confirmed = [];

        Open("", "", isAnonymous: false);
        game.Click("BTN_CONFIRM");
        Assert.Empty(confirmed);
        Assert.False(game.Shows("ROOM_SETTING_PASSWORD"));
        game.TypeInto("name-field", " Friday ");
        game.ClickAll("public-toggle", "anonymous-toggle");
        var drawn = Assert.Single(game.Texts, text => text.Length == 6 && text.All(char.IsDigit));
        game.Look("room-setting");
        game.Click("BTN_CONFIRM");

        Open("Ours", "123456", isAnonymous: true);
        game.Click("BTN_CONFIRM");
        Open("Ours", "123456", isAnonymous: false);
        game.ClickAll("public-toggle", "BTN_CONFIRM");

        // The name loses its outer spaces, an untouched password is kept, and making the room
        // public empties it.
        Assert.Equal([("Friday", drawn, true), ("Ours", "123456", true), ("Ours", "", false)], confirmed);

        void Open(string name, string password, bool isAnonymous)
        {
            MenuView.ShowRoomSetting(name, password, isAnonymous, (a, b, c) => confirmed.Add((a, b, c)));
            game.Settle();
        }
    }
}
