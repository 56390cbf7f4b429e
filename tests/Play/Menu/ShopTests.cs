/*
 * Plays diamond purchases and the buying of a skin from the first click to the final balance,
 * driving the game by the names and texts of its controls. The first test has no servers; the
 * others start TestServers with an account and then hold, abort or restore answers. A test sets up
 * the disturbance before the click that meets it, waits for the notice, lets the line recover, and
 * reads from Profile what was delivered and paid. The numbers hang together: one pack brings 20
 * diamonds, and the skin with the id 51 costs 20.
 */
namespace Hexmarch.Tests.Progress;

using Kiv.Network.IpRouting;
using project.game.page;
using static GameDriver;
using static MenuSteps;
using static ProgressSteps;

/// <summary>How a player gets diamonds, and what happens when too few are left.</summary>
public sealed class ShopTests : IDisposable
{
    /// <summary>
    /// Field initializers run before the constructor's body, so this holds the retry settings from
    /// before the constructor shortens them.
    /// </summary>
    private readonly (int Count, int Delay) _usualRetries = IpRouterManager.Default.GetRetryConfig();

    /// <summary>No request of a broken line may outlive its test.</summary>
    public ShopTests() => IpRouterManager.Default.SetRetryConfig(maxRetries: 2, retryDelayMs: 1);

    /// <summary>
    /// The manager is shared by the whole process, so without this the tests that run afterwards
    /// would keep the short retries.
    /// </summary>
    public void Dispose() => IpRouterManager.Default.SetRetryConfig(_usualRetries.Count, _usualRetries.Delay);

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WithoutAnAccountDiamondsAreEarnedWhereThePageSays(string language)
    {
        using var game = InMenu(language);
        for (var win = 0; win < 5; win++)
            WinCampaignMap(1, 60);
        // Two devices have spent one more than there was.
        Profile.ApplyOrderBook(diamonds: -1, strengthens: []);

        // The balance is -1 from here on. The page must not show that number, and without an
        // account it must not offer the test store either.
        game.Click("diamonds");
        game.Expect("DIAMOND_EARN");
        Assert.DoesNotContain("-1", game.Texts);
        Assert.False(game.Shows("SHOP_TEST_STORE"));
        game.LookAtMenu("diamonds-offline");

        game.Click("REWARD_CLAIM");
        game.Click("REWARD_CLAIM", ^1);
        game.Click("BTN_CONFIRM");
        game.Click("back");
        // From -1 to 1: the two claims have brought 2 diamonds together, and the debt was taken
        // off them.
        Assert.Equal(1, Profile.GetUserAttr("crystal"));
        game.LookAtMenu("diamonds-earned");
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void ATestPackPaysForASkinThatWasTooDear(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.OpenMenuWithAccount(game, "Rowan");

        game.ClickAll("main-character", NameOf("character", "marshal"), NameOf("strengthen", "golden"));
        game.Click("COLLECTION_BUY");
        game.Expect("DIAMOND_INSUFFICIENT");
        game.Look("skin-too-dear");
        game.Click("DIAMOND_GET");
        game.Expect("SHOP_TEST_STORE");
        game.Look("diamonds-packs");

        // The double click must order one pack. A second one would leave 20 diamonds at the end
        // instead of 0, since the skin uses up just one pack.
        game.DoubleClick("SHOP_FREE", 0);
        game.Expect("DIALOG_REWARD");
        game.Look("diamonds-delivered");
        game.Click("BTN_CONFIRM");
        game.Click("close-btn");
        game.Look("skin-price-again");
        game.DoubleClick("confirm-btn");
        game.ExpectToast("购买成功");

        Assert.Equal(51, Profile.CurrentCharacterSkin());
        Assert.Equal(0, Profile.GetUserAttr("crystal"));
    }

    /// <summary>First the line breaks after the payment, and comes back. Then it breaks again, and the game is ended.</summary>
    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void APaidPackArrivesWhenTheLineIsBackAndAfterARestart(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.OpenMenuWithAccount(game, "Rowan");
        BreakAfterPayment();

        game.ClickAll("BTN_CONFIRM", "close-btn");
        // The notice and the shop are closed before the line comes back, so the delivery has to
        // open its dialog without another click from the player.
        servers.AnswerNormally();
        game.RunUntil(() => game.Shows("DIALOG_REWARD"), "the delivery", seconds: 20);
        Assert.Equal(20, Profile.GetUserAttr("crystal"));
        game.Click("BTN_CONFIRM");

        BreakAfterPayment();
        // The line stays broken until the restart is done. If it were restored earlier, the old
        // run could fetch the pack and the restart would prove nothing.
        game.Restart();
        servers.AnswerNormally();
        game.WaitForScene("Login");
        game.RunUntil(Profile.IsLogin, "the silent login", seconds: 0);
        game.JumpTo("Main");
        game.Expect("DIALOG_REWARD");
        // 20 from the first pack and 20 from the second. A first pack that was delivered again
        // after the restart would make it more than 40.
        Assert.Equal(40, Profile.GetUserAttr("crystal"));

        void BreakAfterPayment()
        {
            game.Click("diamonds");
            game.Expect("SHOP_TEST_STORE");
            // The broken requests log errors, so these are declared as expected before the click
            // that causes them.
            Errors.Allow("/pay/");
            Errors.Allow("attempts failed");
            // Just the last request of the purchase is cut off. The payment before it goes
            // through, which is why the game can say no more than that the outcome is unknown.
            servers.Answer("/pay/finish", http => Task.Run(http.Abort));
            game.Click("SHOP_FREE", 0);
            game.RunUntil(() => game.Shows("SHOP_UNKNOWN_TITLE"), "the notice", seconds: 20);
            game.Look("diamonds-waiting");
        }
    }

    [Theory]
    [InlineData(English)]
    [InlineData(Chinese)]
    public void WhileTheShopHangsThePlayerGoesOnAndGetsThePackOnce(string language)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.OpenMenuWithAccount(game, "Rowan");
        game.Click("diamonds");
        game.Expect("SHOP_TEST_STORE");
        var isBack = new TaskCompletionSource();
        var coverEnds = new TaskCompletionSource();
        // The test decides when the cover ends, not a clock. The waiting text can thus be seen for
        // certain before the slow notice takes its place.
        DiamondShop.LongestCover = () => coverEnds.Task;
        servers.Hold("/pay/test_store", isBack.Task);

        game.Click("SHOP_FREE", 0);
        game.Expect("SHOP_WAITING");
        coverEnds.SetResult();
        game.Expect("SHOP_SLOW");
        game.Look("diamonds-slow");
        game.Click("BTN_CONFIRM");
        // The first order is still held, so this click must end in a toast and not in a second
        // order.
        game.Click("SHOP_FREE", 0);
        game.ExpectToast("SHOP_STILL_BUYING");
        // The player leaves the shop before the answer is let through, so the result has to reach
        // the campaign list too.
        game.ClickAll("close-btn", "MAP_TYPE_CAMPAIGN");
        isBack.SetResult();

        game.ExpectToast("购买成功");
        // Goes on after the toast, so that a second delivery would have time to show in the
        // balance: 40 instead of 20.
        game.Run(30);
        Assert.Equal(20, Profile.GetUserAttr("crystal"));
    }

    /// <summary>The servers die before the order, or between the payment and the delivery.</summary>
    [Theory]
    [InlineData(English, "/pay/", "SHOP_FAILED")]
    [InlineData(Chinese, "/pay/", "SHOP_FAILED")]
    [InlineData(English, "/pay/finish", "SHOP_UNKNOWN")]
    public void WhoeverStillReadsThatTheShopIsSlowReadsWhatBecomesOfThePurchase(
        string language,
        string broken,
        string result
    )
    {
        using var servers = new TestServers();
        using var game = new GameDriver(language, servers.Address);
        servers.OpenMenuWithAccount(game, "Rowan");
        game.Click("diamonds");
        game.Expect("SHOP_TEST_STORE");
        var dies = new TaskCompletionSource();
        var coverEnds = new TaskCompletionSource();
        DiamondShop.LongestCover = () => coverEnds.Task;
        Errors.Allow("/pay/");
        Errors.Allow("attempts failed");
        servers.Answer(
            broken,
            async http =>
            {
                // The request hangs until the test completes the task, and then fails. Failing at
                // once would skip the slow notice that this test is about.
                await dies.Task;
                http.Abort();
            }
        );

        game.Click("SHOP_FREE", 0);
        game.Expect("SHOP_WAITING");
        coverEnds.SetResult();
        game.Expect("SHOP_SLOW");
        dies.SetResult();

        game.RunUntil(() => game.Shows(result), "the result", seconds: 20);
        // The result must take the place of the slow notice, not lie above or below it.
        Assert.False(game.Shows("SHOP_SLOW"));
        game.Look($"diamonds-late-{result}");
        game.Click("BTN_CONFIRM");
        game.Expect("SHOP_TEST_STORE");
    }

    /// <summary>Either the purchase arrives without its answer, or it never reaches the servers.</summary>
    [Theory]
    [InlineData("/pay/purse", "购买成功", 0)]
    [InlineData("/pay/purse /shop/buy", "SHOP_NOTHING", 20)]
    public void ASkinWhoseAnswerIsLostIsSettledWhenTheLineIsBack(string broken, string result, int diamonds)
    {
        using var servers = new TestServers();
        using var game = new GameDriver(English, servers.Address);
        servers.StartWithAccount(game, "Rowan");
        SkipHints();
        GiveDiamonds(20);
        game.JumpTo("Main");
        game.ClickAll("main-character", "Marshal Aylin", "Golden Marshal", "COLLECTION_BUY");
        Errors.Allow("/api/");
        Errors.Allow("[Api]");
        Errors.Allow("attempts failed");
        servers.Intercept(
            "/api/",
            (http, next) =>
            {
                // The paths are parted by a space and compared with the end of the request's path.
                // A request that ends in /shop/buy therefore reaches the servers in the first case
                // and is aborted in the second.
                if (!broken.Split(' ').Any(path => http.Request.Path.Value!.EndsWith(path)))
                    return next(http);
                http.Abort();
                return Task.CompletedTask;
            }
        );

        game.Click("confirm-btn");
        game.RunUntil(() => game.Shows("SHOP_UNKNOWN_TITLE"), "the notice", seconds: 20);
        game.Click("BTN_CONFIRM");
        servers.AnswerNormally();

        game.RunUntil(() => game.Toasts.Contains(Local(result)), "the result", seconds: 20);
        Assert.Equal(diamonds, Profile.GetUserAttr("crystal"));
        // Where the first purchase has arrived, the skin is owned and this click is enough to wear
        // it. Where 20 diamonds are left, nothing was bought, so the click opens the purchase
        // again and it needs confirming.
        game.ClickAll("COLLECTION_BUY");
        if (diamonds > 0)
            game.Click("confirm-btn");
        game.RunUntil(() => Profile.CurrentCharacterSkin() == 51, "the skin");
        // Both cases end at 0: the skin was paid for once, whether at the first or the second
        // attempt.
        Assert.Equal(0, Profile.GetUserAttr("crystal"));
    }
}
