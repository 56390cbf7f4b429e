namespace Hexmarch.Tests.Profile;

using Kiv;
using Kiv.Ashwyrm;
using Kiv.Network.IpRouting;
using Microsoft.AspNetCore.Http;
using project.game.page;

/// <summary>A test pack and a skin, bought from the development servers.</summary>
public sealed class AccountShopTests : AccountTest
{
    private const int DiamondId = 2;
    private const int Earned = 7;
    private const int PackDiamonds = 20;
    private const int GoldenMarshal = 51;
    private const int GoldenMarshalPrice = 20;
    private const int Emerald = 52;

    private const string ProfileUpload = "auth/updateUserData";

    private static readonly string[] Purchases =
    [
        "pay/order/create",
        "pay/test_store",
        "pay/purse",
        "pay/finish",
        "pay/purse",
        ProfileUpload,
        "shop/buy",
        "pay/purse",
    ];

    private readonly (int Count, int Delay) _usualRetries = IpRouterManager.Default.GetRetryConfig();
    private readonly List<string> _requests = [];
    private int _brokenRequest = int.MaxValue;
    private Break _break;

    /// <summary>Uploads of the profile are answered when it has ended.</summary>
    private TaskCompletionSource? _uploadDelay;

    public AccountShopTests() => IpRouterManager.Default.SetRetryConfig(maxRetries: 2, retryDelayMs: 1);

    public enum Break
    {
        BeforeTheServers,
        BeforeTheAnswer,

        /// <summary>The second attempt gets through.</summary>
        OnceBeforeTheAnswer,
    }

    private static int Diamonds => Profile.GetUserAttr(DiamondId);

    public override void Dispose()
    {
        IpRouterManager.Default.SetRetryConfig(_usualRetries.Count, _usualRetries.Delay);
        base.Dispose();
    }

    /// <summary>
    /// A pack and a skin are bought, and the line breaks at each request in turn. Then the game starts again, and the player
    /// buys what is still missing.
    /// </summary>
    [Theory]
    [InlineData(Break.BeforeTheServers)]
    [InlineData(Break.BeforeTheAnswer)]
    [InlineData(Break.OnceBeforeTheAnswer)]
    public void WhereverTheLineBreaksOnePackAndOneSkinArriveAndArePaidOnce(Break kind)
    {
        Errors.Allow("[Api]");
        Errors.Allow("attempts failed");
        _break = kind;
        for (var request = 0; request <= Purchases.Length; request++)
        {
            var device = $"device {request}";
            Machine.DeviceId = $"{Guid.NewGuid():N}";
            LogInOn(device, token: null);
            Assert.Equal("", Profile.BuyHero(2));
            Profile.SetUserAttr(DiamondId, Earned);

            _requests.Clear();
            _brokenRequest = request;
            BuyWhatIsMissing();
            _brokenRequest = int.MaxValue;
            if (request == Purchases.Length)
                Assert.Equal(Purchases.Where(IsOfShop), _requests.Select(id => id.Split(' ')[0]).Where(IsOfShop));

            LogInOn(device, Auth.SessionToken);
            Assert.NotNull(Run(AccountShop.Settle()));
            BuyWhatIsMissing();
            AssertBoughtOnce(device);

            LogInOn($"second {device}", Auth.SessionToken);
            Assert.NotNull(Run(AccountShop.Settle()));
            AssertBoughtOnce($"second {device}");
        }
    }

    /// <summary>The line breaks when the code is sent or when its rewards are reported. Then the game starts again.</summary>
    [Theory]
    [InlineData(Break.BeforeTheServers)]
    [InlineData(Break.BeforeTheAnswer)]
    public void AGiftCodePaysOnceHoweverManyAnswersAreLost(Break kind)
    {
        Errors.Allow("[Api]");
        Errors.Allow("attempts failed");
        _break = kind;
        for (var request = 0; request <= 1; request++)
        {
            Machine.DeviceId = $"{Guid.NewGuid():N}";
            LogInOn($"device {request}", token: null);
            Assert.True(Succeeds(Account.SyncUserDataNow));
            var gold = Gold;

            _requests.Clear();
            _brokenRequest = request;
            Assert.Equal(request == 1, Succeeds(RedeemWelcome));
            Succeeds(Account.SyncUserDataNow);
            _brokenRequest = int.MaxValue;
            LogInOn($"device {request}", Auth.SessionToken);
            Succeeds(RedeemWelcome);
            Assert.Equal(gold + 1000, Gold);

            Assert.True(Succeeds(Account.SyncUserDataNow));
            LogInOn($"second device {request}", Auth.SessionToken);
            Assert.False(Succeeds(RedeemWelcome));
            Assert.Equal(gold + 1000, Gold);
        }

        static void RedeemWelcome(Action<bool> done) =>
            Account.ValidRedemptionCode("WELCOME", (worked, _) => done(worked));
    }

    /// <summary>The profile is also uploaded by itself, every few seconds.</summary>
    private static bool IsOfShop(string path) => path != ProfileUpload;

    private void AssertBoughtOnce(string device)
    {
        var deliveries = Server.Database.Number(
            $"SELECT COUNT(*) FROM orders WHERE account = {Auth.UserId} AND delivered = 1"
        );
        Assert.Equal(
            (device, 1, true, Earned + PackDiamonds - GoldenMarshalPrice),
            (device, deliveries, Profile.IsStrengthenBuy(GoldenMarshal), Diamonds)
        );
    }

    /// <summary>Both devices have logged in before either of them buys, and do not hear of each other.</summary>
    [Fact]
    public void TwoDevicesCannotSpendTheSameDiamonds()
    {
        Profile.SetUserAttr(DiamondId, Earned);
        Assert.Equal(Purchase.Done, Run(AccountShop.BuyPack(FirstPack)));
        Assert.True(Succeeds(Account.SyncUserDataNow));
        LogInOn("second device", Auth.SessionToken);
        Run(AccountShop.Settle());
        Assert.Equal(Purchase.Done, Run(AccountShop.BuySkin(GoldenMarshal)));

        ReturnTo("first device");
        Assert.Equal(Earned + PackDiamonds, Diamonds);
        Assert.Equal(Purchase.TooFewDiamonds, Run(AccountShop.BuySkin(Emerald)));
        Assert.Equal((7, false), (Diamonds, Profile.IsStrengthenBuy(Emerald)));

        ReturnTo("second device");
        Assert.Equal(Purchase.OwnedAlready, Run(AccountShop.BuySkin(GoldenMarshal)));
        Assert.Equal(7, Diamonds);
    }

    /// <summary>The player is thrown out in the middle of a purchase, and somebody else logs in.</summary>
    [Fact]
    public void NobodyPaysForThePlayerBefore()
    {
        Assert.True(Succeeds(Account.SyncUserDataNow));
        Profile.SetUserAttr(DiamondId, GoldenMarshalPrice);
        _uploadDelay = new();
        var purchase = AccountShop.BuySkin(GoldenMarshal);
        Machine.DeviceId = $"{Guid.NewGuid():N}";
        LogInOn("second device", token: null);
        Assert.Equal(Purchase.Done, Run(AccountShop.BuyPack(FirstPack)));

        _uploadDelay.SetResult();
        Assert.Equal(Purchase.Failed, Run(purchase));
        Assert.Equal(0, Server.Database.Number($"SELECT COUNT(*) FROM purchases"));
    }

    /// <summary>Without a login: the game has been running on the device all the time.</summary>
    private void ReturnTo(string device)
    {
        Machine.DataFolder = Folder.At(device);
        CacheTools.LoadPlayer(Auth.UserId);
        Profile.InitData();
    }

    private static void BuyWhatIsMissing()
    {
        if (Profile.IsStrengthenBuy(GoldenMarshal))
            return;
        if (Diamonds < GoldenMarshalPrice)
            Run(AccountShop.BuyPack(FirstPack));
        if (Diamonds >= GoldenMarshalPrice)
            Run(AccountShop.BuySkin(GoldenMarshal));
    }

    private static PayProductItem FirstPack =>
        PayProductItem.FromJSON(Tree("{'channel':'test_store','channel_product_id':'diamonds20'}"))!;

    private static T Run<T>(Task<T> task)
    {
        Frames.Until(() => task.IsCompleted);
        return task.Result;
    }

    protected override async Task Serve(HttpContext http, RequestDelegate servers)
    {
        // The attempts of a change share one id, and a request that is read has none.
        var path = http.Request.Path.Value!.Split("/api/")[^1];
        if (_uploadDelay is { } delay && path == ProfileUpload)
            await delay.Task;
        var id = $"{path} {http.Request.Headers[Api.RequestIdHeader]}";
        bool isRepeated;
        int number;
        lock (_requests)
        {
            isRepeated = _requests.LastOrDefault() == id;
            if (!isRepeated)
                _requests.Add(id);
            number = _requests.Count - 1;
        }

        var isBroken =
            _break == Break.OnceBeforeTheAnswer ? number == _brokenRequest && !isRepeated : number >= _brokenRequest;
        if (!isBroken)
        {
            await servers(http);
            return;
        }
        if (number == _brokenRequest && _break != Break.BeforeTheServers)
        {
            http.Response.Body = new MemoryStream();
            await servers(http);
        }
        http.Abort();
    }
}
