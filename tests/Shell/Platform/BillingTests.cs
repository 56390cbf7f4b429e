namespace Hexmarch.Tests;

using Kiv;
using Kiv.Ashwyrm;
using Kiv.Pay;

public sealed class BillingTests : PlatformTest
{
    private const string Receiver = "PayGoogleCallbackReceiver";

    private readonly List<string> _heard = [];

    [Theory]
    [InlineData("1\ta\tb\tc", "gems True a|b|c")]
    [InlineData("1\ta", "gems True a||")]
    [InlineData("0", "gems False ||")]
    public void APurchaseKeepsItsAnswerWhenASecondOneIsTried(string message, string expected)
    {
        Buy("gems");
        Buy("gold");
        AnswerPurchase(message);
        AnswerPurchase(message);
        Run(2, PayGoogleBridge.PurchaseTimeoutSeconds);

        Assert.Equal(["gold False ||", expected], _heard);
        Assert.Equal(
            [$"GoogleBillingHelper.startPurchase(activity, gems, {Receiver}, OnGooglePurchaseResult)"],
            Phone.Calls
        );
    }

    [Fact]
    public void OnlyAPurchaseThatIsNeverAnsweredTimesOut()
    {
        const float MostOfTheTime = PayGoogleBridge.PurchaseTimeoutSeconds - 10;
        Buy("gems");
        Run(seconds: MostOfTheTime);
        AnswerPurchase("1");
        Buy("gold");
        Run(seconds: MostOfTheTime);
        Assert.Equal(["gems True ||"], _heard);

        Run(seconds: 20);
        Buy("silver");
        AnswerPurchase("1");
        Assert.Equal(["gems True ||", "gold False ||", "silver True ||"], _heard);
    }

    [Fact]
    public void ADesktopAndABrokenPlugInRefuseAtOnce()
    {
        Phone.Results["startPurchase"] = new InvalidOperationException("no billing");
        Buy("gems");
        Plugins.Host = null;
        Buy("gold");
        PayGoogleBridge.GetProductPrices(["gems"], (ok, _) => _heard.Add($"prices {ok}"));

        Assert.Equal(["gems False ||", "gold False ||", "prices False"], _heard);
        Errors.Expect("no billing");
    }

    [Theory]
    [InlineData("a\t1500000\t$1.50\tUSD\tmore\nshort\t1\nb\tx\tfree\tEUR\n", "True a 1.5 $1.50 USD,b 0 free EUR")]
    [InlineData("0", "False ")]
    [InlineData("short\t1", "False ")]
    public void PricesAreReadLineByLine(string payload, string expected)
    {
        PayGoogleBridge.GetProductPrices(["a", "b"], Hear);
        PayGoogleBridge.GetProductPrices(["c"], Hear);
        Plugins.SendMessage(Receiver, "OnGoogleProductDetails", payload);
        Run();

        Assert.Equal(["False ", expected], _heard);

        void Hear(bool ok, List<ProductPriceInfo>? prices)
        {
            var lines = (prices ?? []).Select(p =>
                $"{p.ProductId} {p.Price} {p.LocalizedPriceString} {p.CurrencyCode}"
            );
            _heard.Add($"{ok} {string.Join(',', lines)}");
        }
    }

    [Fact]
    public void ACompletedPurchaseIsReportedOnlyWithAllItsFacts()
    {
        var bodies = new List<string>();
        using var backend = new LocalServer(async call =>
        {
            using var body = new System.IO.StreamReader(call.Request.InputStream);
            bodies.Add($"{call.Request.Url!.AbsolutePath} {await body.ReadToEndAsync()}");
            call.Response.Close("""{"status":200,"result":{"gold":5}}"""u8.ToArray(), willBlock: true);
        });
        Backend.ServerAddress.Use(new Uri(backend.Address).Authority);
        var refused = PayGoogleBridge.ReportPaymentCompleted("t", "", "gems");
        var reported = PayGoogleBridge.ReportPaymentCompleted("t", "our.game", "gems");
        try
        {
            Frames.Until(() => reported.IsCompleted);
        }
        finally
        {
            Backend.ServerAddress.Clear();
        }

        Assert.Contains("不能为空", ResultOf(refused).Error);
        Assert.Equal(5, ResultOf(reported).Value!["gold"].Int);
        Assert.Equal(
            """/api/pay/finish {"channel":"google_game_play","token":"t","package_name":"our.game","product_id":"gems","purchase_token":"t"}""",
            Assert.Single(bodies)
        );
    }

    private static T ResultOf<T>(Task<T> finished) => finished.Result;

    private void Buy(string product) =>
        PayGoogleBridge.StartPurchase(product, (ok, a, b, c) => _heard.Add($"{product} {ok} {a}|{b}|{c}"));

    private static void AnswerPurchase(string message)
    {
        Plugins.SendMessage(Receiver, "OnGooglePurchaseResult", message);
        Run();
    }
}
